import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { type ErrorNumberEntry, fillErrorText } from '#shared/errors/numberedError.ts';
import { PlatformLoginOpeningKind, type PlatformLoginPort } from './platformLoginOutcomes.ts';

export type PlatformLoginOpening = Awaited<ReturnType<PlatformLoginPort['openPlatformLogin']>>;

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

function noticeOf(entry: ErrorNumberEntry, platformName = ''): CustomerNotice {
  return {
    text: fillErrorText(entry.customerGuide, { platformName }),
    errorNumber: entry.number,
  };
}
