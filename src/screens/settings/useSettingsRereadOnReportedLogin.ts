import { useEffect } from 'react';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { readReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { isSettingsRereadNeededForReportedLogins } from './pages/reportedLoginReread.ts';

/** An account that the executor has seen logged in is read as such at once. */
export function useSettingsRereadOnReportedLogin(
  loggedInAccountPort: ScreenHost['loginReportedAccountQuestions'] | null | undefined,
  reading: RecordReading<SellerSettings>,
): void {
  useEffect(
    () =>
      loggedInAccountPort?.listenForAccountQuestionChange(() => {
        const { record } = reading.latest();
        const reportedLogins = readReportedPlatformLogins(loggedInAccountPort);
        if (record && isSettingsRereadNeededForReportedLogins(record, reportedLogins)) {
          void reading.reread();
        }
      }),
    [loggedInAccountPort, reading],
  );
}
