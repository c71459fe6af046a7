import { PlatformMessagesNotReadReason } from '#executor/jobs/screenServices/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import {
  loginWaitingPlatformStandingsOf,
  PlatformLoginStanding,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  NO_REPORTED_PLATFORM_LOGINS,
  type ReportedPlatformLogins,
} from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  type DeclaredPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

export type InboxFailureNotice = {
  readonly platformAccountId: number;
  readonly text: string;
  readonly supplement: string;
  readonly errorNumber: string;
  readonly settingsScreenPath: string;
  /** Where the seller has to log in; null where only the settings can help. */
  readonly loginPlatformCode: string | null;
};

export const INBOX_FAILURE_SETTINGS_LABEL = '設定を開く';

/** One notice for each inbox that could not be read. */
export function inboxFailureNoticesOf(
  inboxes: readonly Pick<RelayedInbox, 'platformAccountId' | 'platformCode' | 'inboxViewReading'>[],
  platforms: readonly DeclaredPlatform[],
  reportedLogins: ReportedPlatformLogins = NO_REPORTED_PLATFORM_LOGINS,
): readonly InboxFailureNotice[] {
  return inboxes.flatMap(({ platformAccountId, platformCode, inboxViewReading }) =>
    inboxViewReading.isRead
      ? []
      : [
          {
            platformAccountId,
            errorNumber: inboxViewReading.errorNumber,
            settingsScreenPath: settingsScreenPathOf(platformCode),
            ...(inboxViewReading.notReadReason === PlatformMessagesNotReadReason.LOGIN_REQUIRED
              ? loginWordsOf(platformCode, platformNameOf(platformCode, platforms), reportedLogins)
              : {
                  text: `${platformNameOf(platformCode, platforms)}のメッセージを読み込めませんでした`,
                  supplement: `${LATER_TEXT}解決しない場合は、フリマの画面でご確認ください。`,
                  loginPlatformCode: null,
                }),
          },
        ],
  );
}

const LATER_TEXT = '時間をおいてから、読み直してください。';

function loginWordsOf(
  platformCode: string,
  platformName: string,
  reportedLogins: ReportedPlatformLogins,
): Pick<InboxFailureNotice, 'text' | 'supplement' | 'loginPlatformCode'> {
  const standing = loginWaitingPlatformStandingsOf([platformCode], reportedLogins).get(
    platformCode,
  );
  if (standing?.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED) {
    return {
      text: `${platformName}のログインを確かめています`,
      supplement: LATER_TEXT,
      loginPlatformCode: null,
    };
  }
  return {
    text: `${platformName}にログインしてください`,
    supplement: 'ログインしてから、読み直してください。',
    loginPlatformCode: standing?.isLoggedOutReported ? platformCode : null,
  };
}
