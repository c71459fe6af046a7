import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import {
  type AccountLineWords,
  accountLineWordsOf,
} from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  type LoginBandContext,
  type PlatformLoginBandWords,
  platformLoginBandWordsOf,
} from '#screens/catalogue/platformLogins/platformLoginBandWords.ts';
import {
  PlatformLoginOpeningKind,
  type PlatformLoginPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { type ErrorNumberEntry, fillErrorText } from '#shared/errors/numberedError.ts';
import type { PlatformAccountLine, PlatformCard } from './platformCards.ts';

export type PlatformOperationButton = { readonly label: string; readonly isDisabled: boolean };

export type PlatformLoginOpening = Awaited<ReturnType<PlatformLoginPort['openPlatformLogin']>>;

export function platformLoginButtonOf(isOpening: boolean): PlatformOperationButton {
  return { label: isOpening ? 'ログインを開いています…' : 'ログイン', isDisabled: isOpening };
}

export function noticeOfPlatformLoginOpening(opening: PlatformLoginOpening): CustomerNotice | null {
  switch (opening.kind) {
    case PlatformLoginOpeningKind.OPENED:
      return null;
    case PlatformLoginOpeningKind.BRIDGE_ABSENT:
      return noticeOf(SettingsScreenErrorNumber.PLATFORM_LOGIN_BRIDGE_ABSENT);
    case PlatformLoginOpeningKind.OPENING_FAILED: {
      const { text, errorNumber } = noticeOf(
        SettingsScreenErrorNumber.PLATFORM_LOGIN_OPENING_FAILED,
      );
      return { text: `${text}${opening.failureGuide ?? ''}`, errorNumber };
    }
  }
}

export function staleLoginNotClearedNoticeOf(platformName: string): CustomerNotice {
  return noticeOf(SettingsScreenErrorNumber.STALE_LOGIN_NOT_CLEARED, platformName);
}

export function loginNotConfirmedInVisibleChromeNoticeOf(platformName: string): CustomerNotice {
  return noticeOf(SettingsScreenErrorNumber.LOGIN_NOT_CONFIRMED_IN_VISIBLE_CHROME, platformName);
}

/** A notice with an id takes the place of the one before; null for one that stacks. */
export function nonStackingLoginFailureNoticeIdOf({ errorNumber }: CustomerNotice): string | null {
  return errorNumber === SettingsScreenErrorNumber.LOGIN_NOT_CONFIRMED_IN_VISIBLE_CHROME.number
    ? `login-failure-notice:${errorNumber}`
    : null;
}

/** Null when the marketplace needs no band. */
export function platformLoginBandOf(
  { platformName, loginStanding }: PlatformCard,
  context: LoginBandContext,
  platformFailureGuideOf: (errorNumber: string, platformName: string) => string | null,
): PlatformLoginBandWords | null {
  return (
    loginStanding &&
    platformLoginBandWordsOf(platformName, loginStanding, context, platformFailureGuideOf)
  );
}

export function accountLineTextsOf(
  line: PlatformAccountLine,
  { isSelected, loginStanding }: PlatformCard,
): AccountLineWords {
  return accountLineWordsOf(line, isSelected, loginStanding);
}

function noticeOf(entry: ErrorNumberEntry, platformName = ''): CustomerNotice {
  return {
    text: fillErrorText(entry.customerGuide, { platformName }),
    errorNumber: entry.number,
  };
}
