import type { SettingChoiceField } from '#screens/catalogue/choices/settingChoiceField.ts';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { platformsLoginSummaryTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { platformLoginStandingsOf } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { taxSettingSummaryOf } from '#screens/catalogue/settings/taxSetting.ts';
import {
  describePlatformOperatingDevice,
  OperatingDeviceStanding,
} from '../mainPc/platformOperatingDevice.ts';
import { describeSellerCommonSettingsEditing } from '../sellerDefaults.ts';
import { SettingsPage } from './settingsPages.ts';

type SummarizedFacts = {
  readonly settings: SellerSettings;
  /** Null in a browser. */
  readonly thisDeviceId: string | null;
  readonly now: Date;
  readonly reportedLoginByPlatformCode: ReportedPlatformLogins;
  readonly loginWaitingAccountIds: ReadonlySet<number>;
};

export type SettingsLineSummary = { readonly text: string | null; readonly tone: SummaryTone };

/** What a page of the settings is set to now. */
export function settingsLineSummaryOf(
  page: SettingsPage,
  facts: SummarizedFacts,
): SettingsLineSummary {
  return SUMMARY_BY_PAGE[page](facts);
}

const SUMMARY_BY_PAGE: Readonly<
  Record<SettingsPage, (facts: SummarizedFacts) => SettingsLineSummary>
> = {
  [SettingsPage.PLATFORMS]: ({ settings, reportedLoginByPlatformCode, loginWaitingAccountIds }) => {
    const platforms = platformsInSellerOrder(settings.selectedPlatforms);
    if (platforms.length === 0) return attention('利用するフリマが選ばれていません');
    const standings = platformLoginStandingsOf({
      selectedPlatformCodes: platforms.map(({ platformCode }) => platformCode),
      platformAccounts: settings.platformAccounts,
      reportedLoginByPlatformCode,
      loginWaitingAccountIds,
    });
    const loginText = platformsLoginSummaryTextOf(
      platforms.flatMap(({ platformCode, platformName }) => {
        const standingOfPlatform = standings.get(platformCode);
        return standingOfPlatform ? [{ platformName, standingOfPlatform }] : [];
      }),
    );
    return loginText === null
      ? plain(`${platforms.length} つのフリマを利用中`)
      : attention(loginText);
  },
  [SettingsPage.MAIN_PC]: ({ settings: { platformOperatingDevice }, thisDeviceId, now }) => {
    const { standing, deviceName, isStopped } = describePlatformOperatingDevice({
      platformOperatingDevice,
      thisDeviceId,
      now,
    });
    if (standing === OperatingDeviceStanding.UNDECIDED) return attention(deviceName);
    return isStopped
      ? attention(`${deviceName}・止まっています`)
      : plain(`${deviceName}・動いています`);
  },
  [SettingsPage.LISTING_DEFAULTS]: ({ settings }) => {
    const { shippingPayer, shippingDuration, shippingOrigin } = describeSellerCommonSettingsEditing(
      settings.sellerCommonSettings,
      settings.shippingSettingsByPlatformFixedValues,
    );
    return plain([shippingPayer, shippingDuration, shippingOrigin].map(chosenLabelOf).join('・'));
  },
  [SettingsPage.PRICE]: ({ settings: { isPlatformPriceEnabled, sellerCommonSettings } }) => {
    const { priceRounding } = describeSellerCommonSettingsEditing(sellerCommonSettings);
    const useText = isPlatformPriceEnabled ? 'フリマ別価格を使う' : 'フリマ別価格を使わない';
    return plain(`${useText}・丸め ${chosenLabelOf(priceRounding)}`);
  },
  [SettingsPage.CONTENT_TEMPLATES]: () => ({ text: null, tone: SummaryTone.PLAIN }),
  [SettingsPage.TAX]: ({ settings }) => plain(taxSettingSummaryOf(settings)),
};

function chosenLabelOf({ selectedValue, choices }: SettingChoiceField): string {
  const choice = choices.find(({ settingValue }) => settingValue === selectedValue);
  return choice?.label ?? String(selectedValue);
}

function plain(text: string): SettingsLineSummary {
  return { text, tone: SummaryTone.PLAIN };
}

function attention(text: string): SettingsLineSummary {
  return { text, tone: SummaryTone.ATTENTION };
}
