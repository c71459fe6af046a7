import { useEffect, useMemo } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  platformLoginStandingsOf,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { useFrameReading } from '../notices/frameReading.ts';
import type { AccountSettingsPort } from './usePlatformAccountMarks.ts';

/** How the seller is logged in to each marketplace; empty before the settings were read. */
export function useUnaddedAccountNoticeReading(
  settingsPort: AccountSettingsPort,
  loggedInAccountPort: ScreenHost['loginReportedAccountQuestions'],
): {
  readonly loginStandings: ReadonlyMap<string, StandingOfPlatform>;
  readonly rereadAfterAddition: () => Promise<void>;
} {
  const reportedLoginByPlatformCode = useReportedPlatformLogins(loggedInAccountPort);
  const reading = useMemo(
    () =>
      newServerReading(() => settingsPort.readSellerSettings(ScreenOperation.OPEN_PRODUCT_LIST)),
    [settingsPort],
  );
  const { record, reread } = useFrameReading(reading);
  useEffect(() => {
    const logins = [...reportedLoginByPlatformCode.values()];
    if (logins.some((login) => login.accountQuestion)) void reread();
  }, [reportedLoginByPlatformCode, reread]);
  const loginStandings = useMemo(
    () =>
      platformLoginStandingsOf({
        selectedPlatformCodes: record?.selectedPlatforms.map((one) => one.platformCode) ?? [],
        platformAccounts: record?.platformAccounts ?? [],
        reportedLoginByPlatformCode,
        loginWaitingAccountIds: new Set(),
      }),
    [record, reportedLoginByPlatformCode],
  );
  return { loginStandings, rereadAfterAddition: reread };
}
