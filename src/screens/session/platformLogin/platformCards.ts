import type { AccountLine } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  platformLoginStandingsOf,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  NO_REPORTED_PLATFORM_LOGINS,
  type ReportedPlatformLogins,
} from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  type DeclaredPlatform,
  platformNameOf,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  settingTextOf,
  UNKNOWN_SETTING_VALUE_TEXT,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import { parseExactDecimal, powerOfTen } from '#shared/priceChange/exactDecimal.ts';

/** A marketplace that the seller uses, or still has accounts on. */
export type PlatformCard = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly isSelected: boolean;
  /** Null while Selvio offers everything there. */
  readonly stateText: string | null;
  readonly accountLines: readonly PlatformAccountLine[];
  /** Null when it isn't selected. */
  readonly loginStanding: StandingOfPlatform | null;
};

export type PlatformAccountLine = AccountLine;

/** The selected marketplaces in the seller's order, then the others with accounts. */
export function describePlatformCards(
  selectedPlatforms: readonly SelectedPlatformInSettings[],
  platformAccounts: readonly PlatformAccount[],
  declaredPlatforms: readonly DeclaredPlatform[] = [],
  reportedLoginByPlatformCode: ReportedPlatformLogins = NO_REPORTED_PLATFORM_LOGINS,
  loginWaitingAccountIds: ReadonlySet<number> = new Set(),
): readonly PlatformCard[] {
  const selectedPlatformCodes = selectedPlatforms.map((platform) => platform.platformCode);
  const loginStandings = platformLoginStandingsOf({
    selectedPlatformCodes,
    platformAccounts,
    reportedLoginByPlatformCode,
    loginWaitingAccountIds,
  });
  const accountLinesOf = (platformCode: string) =>
    platformAccounts
      .filter((account) => account.platformCode === platformCode)
      .map(platformAccountLineOf);
  const otherPlatformCodes = new Set(
    platformAccounts
      .map((account) => account.platformCode)
      .filter((platformCode) => !selectedPlatformCodes.includes(platformCode)),
  );
  return [
    ...platformsInSellerOrder(selectedPlatforms).map(
      ({ platformCode, platformName, platformState }) => ({
        platformCode,
        platformName,
        isSelected: true,
        stateText:
          platformState === PlatformState.LAUNCHED
            ? null
            : settingTextOf(PLATFORM_STATE_TEXTS, platformState),
        accountLines: accountLinesOf(platformCode),
        loginStanding: loginStandings.get(platformCode) ?? null,
      }),
    ),
    ...[...otherPlatformCodes].map((platformCode) => ({
      platformCode,
      platformName: platformNameOf(platformCode, [], declaredPlatforms),
      isSelected: false,
      stateText: null,
      accountLines: accountLinesOf(platformCode),
      loginStanding: null,
    })),
  ];
}

/** A rate of 0.125 reads 12.5%. */
export function feeRateTextOf(feeRateForEstimate: string | null): string {
  if (feeRateForEstimate === null) return '未設定';
  const rate = parseExactDecimal(feeRateForEstimate);
  if (!rate) return UNKNOWN_SETTING_VALUE_TEXT;
  const magnitude = rate.coefficient < 0n ? -rate.coefficient : rate.coefficient;
  const onePercent = powerOfTen(rate.scale);
  const wholePercent = (magnitude * 100n) / onePercent;
  const fractionDigits = String((magnitude * 100n) % onePercent)
    .padStart(rate.scale, '0')
    .replace(/0+$/, '');
  return `${wholePercent}${fractionDigits && `.${fractionDigits}`}%`;
}

const PLATFORM_STATE_TEXTS = {
  [PlatformState.NOT_LAUNCHED]: '提供前',
  [PlatformState.SELLING_HALTED]: '出品の受付を止めています',
  [PlatformState.HALTED]: '停止中',
};

function platformAccountLineOf(account: PlatformAccount): PlatformAccountLine {
  return {
    platformAccountId: account.platformAccountId,
    accountText: account.displayName ?? account.externalAccountId ?? 'ログイン待ち',
    isInUse: account.accountState === PlatformAccountState.IN_USE,
  };
}
