import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import { shippingMethodNameOf } from '#screens/catalogue/listingFieldChoices/shippingMethods.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { payerFollowingShippingMethodTextOf } from '#screens/catalogue/product/payerChangeNotices.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { SettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { describePlatformShippingEditing } from './platformShippingDefaults.ts';
import {
  type PlatformShippingPort,
  useSellerPlatformShippingEdit,
} from './useSellerPlatformShippingEdit.ts';
import {
  type ShippingMethodOptionsPort,
  useShippingMethodOptionsAnswer,
} from './useShippingMethodOptionsAnswer.ts';

export type PlatformShippingPorts = {
  readonly serverPort: PlatformShippingPort;
  readonly listingFieldOptionsPort?: ShippingMethodOptionsPort;
};

export function PlatformShippingDefaultsEditor({
  ports: { serverPort, listingFieldOptionsPort },
  platform,
  shownPreference,
}: {
  readonly ports: PlatformShippingPorts;
  readonly platform: SelectedPlatformInSettings;
  readonly shownPreference: ShownSettings<SellerPlatformPreference>;
}) {
  const { platformName, defaultShippingPayerFollowingShippingMethod: followingPayer } = platform;
  const { notice, shippingMethodClearedText, requestChange } = useSellerPlatformShippingEdit(
    serverPort,
    platform,
    shownPreference,
  );
  const { shippingPayer, shippingDuration, shippingOrigin, notAcceptedNotes } =
    describePlatformShippingEditing(shownPreference.settings, {
      platformName,
      bySellerCommonDefault: platform.shippingSettingsBySellerCommonDefault,
    });
  const isDisabled = shownPreference.isSending;
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel={`${platformName}の送料の既定`} frame={SummaryListFrame.PANEL}>
        <ChoiceSelectField
          label="送料の負担"
          accessibleName={`${platformName}の送料の負担`}
          field={shippingPayer}
          isDisabled={isDisabled}
          note={noteOf(notAcceptedNotes.payer)}
          onChoose={(defaultShippingPayer) => requestChange({ defaultShippingPayer })}
        />
        <ChoiceSelectField
          label="発送までの日数"
          accessibleName={`${platformName}の発送までの日数`}
          field={shippingDuration}
          isDisabled={isDisabled}
          note={noteOf(notAcceptedNotes.duration)}
          onChoose={(defaultShippingDuration) => requestChange({ defaultShippingDuration })}
        />
        <ChoiceSelectField
          label="発送元の地域"
          accessibleName={`${platformName}の発送元の地域`}
          field={shippingOrigin}
          isDisabled={isDisabled}
          note={noteOf(notAcceptedNotes.originPrefecture)}
          onChoose={(defaultShippingOriginPrefecture) =>
            requestChange({ defaultShippingOriginPrefecture })
          }
        />
      </SummaryLineList>
      {followingPayer && (
        <FollowingPayerLine
          platformCode={platform.platformCode}
          optionsPort={listingFieldOptionsPort}
          defaultListingFields={shownPreference.settings.defaultListingFields}
          followingPayer={followingPayer}
        />
      )}
      {shippingMethodClearedText && (
        <p role="status" className="text-xs text-ink-soft">
          {shippingMethodClearedText}
        </p>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

/** The default shipping method leaves no choice of the payer. */
function FollowingPayerLine({
  platformCode,
  optionsPort,
  defaultListingFields,
  followingPayer,
}: {
  readonly platformCode: string;
  readonly optionsPort: ShippingMethodOptionsPort | undefined;
  readonly defaultListingFields: SellerPlatformPreference['defaultListingFields'];
  readonly followingPayer: string;
}) {
  const answer = useShippingMethodOptionsAnswer(platformCode, optionsPort);
  const options = answer?.kind === ServerAnswerKind.DONE ? answer.doneBody : [];
  const methodName = shippingMethodNameOf(defaultListingFields, options);
  return (
    <p className="text-xs text-ink-faint">
      {payerFollowingShippingMethodTextOf(methodName, followingPayer)}
    </p>
  );
}

function noteOf(parts: readonly SettingValueTextPart[] | null) {
  return (
    parts && (
      <p>
        <SettingValueText parts={parts} />
      </p>
    )
  );
}
