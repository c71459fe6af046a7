import { useEffect } from 'react';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  readReportedPlatformLogins,
  useRereadOnReportedLoginChange,
} from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { isSettingsRereadNeededForReportedLogins } from './pages/reportedLoginReread.ts';

/** An account that the executor has seen logged in is read as such at once. */
export function useSettingsRereadOnReportedLogin(
  loggedInAccountPort: ScreenHost['loginReportedAccountQuestions'] | null | undefined,
  reading: RecordReading<SellerSettings>,
): void {
  // The executor takes its reports back when another PC has become the main one.
  useRereadOnReportedLoginChange(loggedInAccountPort, reading.reread);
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
