import { PlatformMessagesNotReadReason } from '#executor/jobs/shared/platformMessagePolicy.ts';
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
import {
  PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME,
  settingsScreenPathOf,
} from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

export type InboxFailureNotice = {
  readonly platformAccountId: number;
  readonly text: string;
  readonly supplement: string;
  readonly errorNumber: string;
  readonly settingsScreenPath: string;
  /** Where the seller has to log in; null where only the settings can help. */
  readonly loginPlatformCode: string | null;
  /** While its login is being checked: nothing is wrong yet, and the screen reads again by itself. */
  readonly checkedPlatformName: string | null;
};

export const INBOX_FAILURE_SETTINGS_LABEL = '設定を開く';

/** One notice for each inbox that could not be read, and one for all whose login is being checked. */
export function inboxFailureNoticesOf(
  inboxes: readonly Pick<RelayedInbox, 'platformAccountId' | 'platformCode' | 'inboxViewReading'>[],
  platforms: readonly DeclaredPlatform[],
  reportedLogins: ReportedPlatformLogins = NO_REPORTED_PLATFORM_LOGINS,
): readonly InboxFailureNotice[] {
  const notices = inboxes.flatMap(({ platformAccountId, platformCode, inboxViewReading }) =>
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
                  checkedPlatformName: null,
                }),
          },
        ],
  );
  const checked = notices.filter(({ checkedPlatformName }) => checkedPlatformName !== null);
  const [first] = checked;
  if (!first) return notices;
  const names = new Set(checked.map(({ checkedPlatformName }) => checkedPlatformName));
  return [
    names.size === 1
      ? first
      : {
          ...first,
          text: loginCheckTextOf([...names].join('・')),
          settingsScreenPath: PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME,
        },
    ...notices.filter((notice) => !checked.includes(notice)),
  ];
}

const loginCheckTextOf = (platformNames: string) => `${platformNames}のログインを確かめています`;

const LATER_TEXT = '時間をおいてから、読み直してください。';

function loginWordsOf(
  platformCode: string,
  platformName: string,
  reportedLogins: ReportedPlatformLogins,
): Pick<InboxFailureNotice, 'text' | 'supplement' | 'loginPlatformCode' | 'checkedPlatformName'> {
  const standing = loginWaitingPlatformStandingsOf([platformCode], reportedLogins).get(
    platformCode,
  );
  if (standing?.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED) {
    return {
      text: loginCheckTextOf(platformName),
      supplement: LATER_TEXT,
      loginPlatformCode: null,
      checkedPlatformName: platformName,
    };
  }
  return {
    text: `${platformName}にログインしてください`,
    supplement: 'ログインしてから、読み直してください。',
    loginPlatformCode: standing?.isLoggedOutReported ? platformCode : null,
    checkedPlatformName: null,
  };
}
