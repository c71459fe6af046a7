import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import {
  AUTO_RELIST_DEFAULT_HINT_TEXT,
  AUTO_RELIST_DEFAULT_SCOPE_TEXT,
  describeAutoRelistDefaultEditing,
} from './autoRelistDefault.ts';
import {
  type PlatformAutoRelistPort,
  useSellerPlatformAutoRelistEdit,
} from './useSellerPlatformAutoRelistEdit.ts';

const LABEL = '自動再出品';

export function PlatformAutoRelistDefaultEditor({
  serverPort,
  platform,
  shownPreference,
}: {
  readonly serverPort: PlatformAutoRelistPort;
  readonly platform: SelectedPlatformInSettings;
  readonly shownPreference: ShownSettings<SellerPlatformPreference>;
}) {
  const { notice, requestChange } = useSellerPlatformAutoRelistEdit(
    serverPort,
    platform,
    shownPreference,
  );
  const accessibleName = `${platform.platformName}の${LABEL}`;
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel={accessibleName} frame={SummaryListFrame.PANEL}>
        <ChoiceSelectField
          label={LABEL}
          accessibleName={accessibleName}
          field={describeAutoRelistDefaultEditing(shownPreference.settings.defaultAutoRelist)}
          isDisabled={shownPreference.isSending}
          onChoose={requestChange}
        />
      </SummaryLineList>
      <p className="flex items-center gap-1 text-xs text-ink-faint">
        {AUTO_RELIST_DEFAULT_SCOPE_TEXT}
        <InfoHint label={`${accessibleName}の既定`}>{AUTO_RELIST_DEFAULT_HINT_TEXT}</InfoHint>
      </p>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
