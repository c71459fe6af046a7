import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import {
  PlatformLogoutKind,
  type PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import type { PlatformOperationButton } from '#screens/session/platformLogin/platformLogin.ts';

export type LoggedOutPlatform = {
  readonly platformName: string;
  /** Other marketplaces of the seller that share this login. */
  readonly platformNamesLoggedOutTogether: readonly string[];
  readonly hasAccountInUse: boolean;
  readonly isLoggedIn: boolean;
};

export type PlatformLogoutNotice =
  | { readonly doneText: string; readonly failureNotice: null }
  | { readonly doneText: null; readonly failureNotice: CustomerNotice };

const LOGGED_IN_STANDINGS = [
  PlatformLoginStanding.LOGGED_IN,
  PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED,
  PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT,
];

export function platformLogoutButtonOf(isLoggingOut: boolean): PlatformOperationButton {
  return {
    label: isLoggingOut ? 'ログアウトしています…' : 'フリマからログアウト',
    isDisabled: isLoggingOut,
  };
}

export function loggedOutPlatformOf(
  logoutPort: PlatformLogoutPort | null | undefined,
  { platformCode, platformName, accountLines, loginStanding }: PlatformCard,
  selectedPlatformNames: ReadonlyMap<string, string>,
): LoggedOutPlatform {
  return {
    platformName,
    platformNamesLoggedOutTogether: (
      logoutPort?.platformCodesLoggedOutTogether(platformCode) ?? []
    ).flatMap((code) => selectedPlatformNames.get(code) ?? []),
    hasAccountInUse: accountLines.some((line) => line.isInUse),
    isLoggedIn: loginStanding !== null && LOGGED_IN_STANDINGS.includes(loginStanding.standing),
  };
}

export function logoutConfirmationOf({
  platformName,
  platformNamesLoggedOutTogether,
  hasAccountInUse,
}: LoggedOutPlatform): Confirmation {
  const lines = [
    'この PC の Selvio から、ログインの情報を消します。再ログインするまで、Selvio はこのフリマを操作できません（売れたかの確かめも止まります）。',
    ...(platformNamesLoggedOutTogether.length > 0
      ? [
          `${platformNamesLoggedOutTogether.join('・')}も同じログインを使っているので、一緒にログアウトします。`,
        ]
      : []),
    ...(hasAccountInUse
      ? [
          '別のアカウントに切り替えるときは、先に「このアカウントを解除する」で今のアカウントを解除してください。解除せずに別のアカウントでログインしても替わりません。',
        ]
      : []),
  ];
  return {
    title: `${platformName}からログアウトしますか？`,
    description: lines.join('\n'),
    sections: [],
    confirmLabel: 'ログアウト',
  };
}

export function noticeOfPlatformLogout(
  logout: Awaited<ReturnType<PlatformLogoutPort['logOutOfPlatform']>>,
): PlatformLogoutNotice {
  switch (logout.kind) {
    case PlatformLogoutKind.LOGGED_OUT:
      return { doneText: 'ログアウトしました。', failureNotice: null };
    case PlatformLogoutKind.BRIDGE_ABSENT: {
      const { customerGuide, number } = SettingsScreenErrorNumber.PLATFORM_LOGOUT_BRIDGE_ABSENT;
      return { doneText: null, failureNotice: { text: customerGuide, errorNumber: number } };
    }
    case PlatformLogoutKind.CLEARING_FAILED: {
      const { customerGuide, number } = SettingsScreenErrorNumber.PLATFORM_LOGOUT_CLEARING_FAILED;
      const text = logout.failureGuide ?? customerGuide;
      return { doneText: null, failureNotice: { text, errorNumber: number } };
    }
  }
}
