import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { SettingToggleLine } from '../SettingToggleLine.tsx';
import {
  describeIndependentListingToggle,
  type IndependentListingSetting,
  independentListingSettingOf,
} from './independentListing.ts';
import {
  type IndependentListingPort,
  useIndependentListingEdit,
} from './useIndependentListingEdit.ts';

type IndependentListingToggleInputs = {
  readonly serverPort: IndependentListingPort;
  readonly platform: SelectedPlatformInSettings;
  readonly selectedPlatforms: readonly SelectedPlatformInSettings[];
  readonly shownPreference: ShownSettings<SellerPlatformPreference>;
};

/** For a marketplace whose listings also appear on another one. */
export function IndependentListingToggle(inputs: IndependentListingToggleInputs) {
  const { platform, selectedPlatforms, shownPreference } = inputs;
  const setting = independentListingSettingOf(
    { ...platform, sellerPlatformPreference: shownPreference.settings },
    selectedPlatforms,
  );
  return setting && <ToggleOfSetting {...inputs} setting={setting} />;
}

function ToggleOfSetting({
  serverPort,
  platform,
  setting,
  shownPreference,
}: IndependentListingToggleInputs & { readonly setting: IndependentListingSetting }) {
  const { notice, requestChange } = useIndependentListingEdit(
    serverPort,
    platform,
    setting,
    shownPreference,
  );
  const { label, description } = describeIndependentListingToggle(setting);
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel={label} frame={SummaryListFrame.PANEL}>
        <SettingToggleLine
          label={label}
          description={description}
          isOn={setting.shouldListIndependentlyOnCrossListingTarget}
          isSending={shownPreference.isSending}
          onToggle={requestChange}
        />
      </SummaryLineList>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
