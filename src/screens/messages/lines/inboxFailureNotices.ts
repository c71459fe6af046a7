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
  /** Null where no login would help. */
  readonly awaitedLogin: AwaitedLogin | null;
};

type AwaitedLogin = {
  readonly platformName: string;
  /** Nothing is wrong yet, and the screen reads again by itself. */
  readonly isBeingChecked: boolean;
};

export const INBOX_FAILURE_SETTINGS_LABEL = '設定を開く';

/** One notice for all logins that are being checked, one for all that are due, and one for each other inbox. */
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
                  awaitedLogin: null,
                }),
          },
        ],
  );
  return [
    ...inOneNotice(notices.filter(({ awaitedLogin }) => awaitedLogin?.isBeingChecked === true)),
    ...inOneNotice(notices.filter(({ awaitedLogin }) => awaitedLogin?.isBeingChecked === false)),
    ...notices.filter(({ awaitedLogin }) => awaitedLogin === null),
  ];
}

/** Joins the notices, so that the messages that could be read stay in view. The settings offer each login. */
function inOneNotice(notices: readonly InboxFailureNotice[]): readonly InboxFailureNotice[] {
  const [first] = notices;
  const names = new Set(notices.map(({ awaitedLogin }) => awaitedLogin?.platformName));
  if (!first?.awaitedLogin || names.size === 1) return notices.slice(0, 1);
  return [
    {
      ...first,
      text: loginTextOf({ ...first.awaitedLogin, platformName: [...names].join('・') }),
      loginPlatformCode: null,
      settingsScreenPath: PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME,
    },
  ];
}

function loginTextOf({ isBeingChecked, platformName }: AwaitedLogin): string {
  return isBeingChecked
    ? `${platformName}のログインを確かめています`
    : `${platformName}にログインしてください`;
}

const LATER_TEXT = '時間をおいてから、読み直してください。';

function loginWordsOf(
  platformCode: string,
  platformName: string,
  reportedLogins: ReportedPlatformLogins,
): Pick<InboxFailureNotice, 'text' | 'supplement' | 'loginPlatformCode' | 'awaitedLogin'> {
  const standing = loginWaitingPlatformStandingsOf([platformCode], reportedLogins).get(
    platformCode,
  );
  const isBeingChecked = standing?.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED;
  const awaitedLogin = { platformName, isBeingChecked };
  return {
    text: loginTextOf(awaitedLogin),
    supplement: isBeingChecked ? LATER_TEXT : 'ログインしてから、読み直してください。',
    loginPlatformCode: !isBeingChecked && standing?.isLoggedOutReported ? platformCode : null,
    awaitedLogin,
  };
}
