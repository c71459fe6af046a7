import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  PlatformLoginStanding,
  platformLoginStandingsOf,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';

/** The executor has seen a login that the settings don't show yet. */
export function isSettingsRereadNeededForReportedLogins(
  { selectedPlatforms, platformAccounts }: SellerSettings,
  reportedLoginByPlatformCode: ReportedPlatformLogins,
): boolean {
  const standings = platformLoginStandingsOf({
    selectedPlatformCodes: selectedPlatforms.map(({ platformCode }) => platformCode),
    platformAccounts,
    reportedLoginByPlatformCode,
    loginWaitingAccountIds: new Set(),
  });
  return [...standings].some(
    ([platformCode, { standing }]) =>
      standing === PlatformLoginStanding.LOGIN_NEEDED &&
      reportedLoginByPlatformCode.get(platformCode)?.loginStatus === LoginStatus.LOGGED_IN,
  );
}
