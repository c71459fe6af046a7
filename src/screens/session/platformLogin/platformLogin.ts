import {
  type AccountLineWords,
  accountLineWordsOf,
} from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  type LoginBandContext,
  type PlatformLoginBandWords,
  platformLoginBandWordsOf,
} from '#screens/catalogue/platformLogins/platformLoginBandWords.ts';
import type { PlatformAccountLine, PlatformCard } from './platformCards.ts';

export type PlatformOperationButton = { readonly label: string; readonly isDisabled: boolean };

export function platformLoginButtonOf(isOpening: boolean): PlatformOperationButton {
  return { label: isOpening ? 'ログインを開いています…' : 'ログイン', isDisabled: isOpening };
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
