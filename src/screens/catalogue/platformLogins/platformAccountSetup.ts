import {
  type LoginReportForScreen,
  LoginReportOutcomeKind,
} from '#executor/jobs/login/loginReportsForScreen.ts';
import type { SessionAccount } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { AccountQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import type { ReloginRequest } from './reportedPlatformLogins.ts';

export enum PlatformSetupOffer {
  ADD_PLATFORM_ACCOUNT = 'ADD_PLATFORM_ACCOUNT',
  TAKE_OVER_PLATFORM_ACCOUNT = 'TAKE_OVER_PLATFORM_ACCOUNT',
}

export enum ReloginActionKind {
  OPEN_LOGIN_WINDOW = 'OPEN_LOGIN_WINDOW',
  OPEN_SETTINGS_SCREEN = 'OPEN_SETTINGS_SCREEN',
}

export function listPlatformSetupOffers({
  canAddPlatformAccount,
  askedAccountQuestion,
  addedExternalAccountId,
}: {
  readonly canAddPlatformAccount: boolean;
  readonly askedAccountQuestion: AccountQuestion | null;
  readonly addedExternalAccountId: string | null;
}): readonly PlatformSetupOffer[] {
  if (!canAddPlatformAccount || askedAccountQuestion === null) return [];
  // The question stays open until the next login report, after the account was added too.
  if (askedAccountQuestion.askedAccount.externalAccountId === addedExternalAccountId) return [];
  switch (askedAccountQuestion.question) {
    case PlatformAccountQuestion.ADDITION:
      return [PlatformSetupOffer.ADD_PLATFORM_ACCOUNT];
    case PlatformAccountQuestion.TAKEOVER:
      return [PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT];
  }
}

/** The login window closes by itself while any account is logged in; the settings offer the logout. */
export function reloginActionOf({
  canOpenLoginWindow,
  isLogoutNeededFirst,
}: {
  readonly canOpenLoginWindow: boolean;
  readonly isLogoutNeededFirst: boolean;
}): ReloginActionKind {
  return canOpenLoginWindow && !isLogoutNeededFirst
    ? ReloginActionKind.OPEN_LOGIN_WINDOW
    : ReloginActionKind.OPEN_SETTINGS_SCREEN;
}

export function reloginNoticeTextOf(request: ReloginRequest): string {
  const name = request.inUseDisplayName?.trim();
  return `登録していないアカウントです。${name ? `（${name}）` : '使用中のアカウント'}で再ログインしてください。`;
}

export function accountQuestionOfLoginReport(
  loggedInAccount: SessionAccount,
  outcomeKind: LoginReportOutcomeKind,
): AccountQuestion | null {
  switch (outcomeKind) {
    case LoginReportOutcomeKind.ADDABLE:
      return { askedAccount: loggedInAccount, question: PlatformAccountQuestion.ADDITION };
    case LoginReportOutcomeKind.IN_USE_BY_OTHER_SELLER:
      return { askedAccount: loggedInAccount, question: PlatformAccountQuestion.TAKEOVER };
    case LoginReportOutcomeKind.REGISTERED:
    case LoginReportOutcomeKind.OTHER_ACCOUNT_IN_USE:
    case LoginReportOutcomeKind.PLATFORM_NOT_SELECTED:
      return null;
  }
}

export function reloginRequestOfLoginReport(report: LoginReportForScreen): ReloginRequest | null {
  return report.outcomeKind === LoginReportOutcomeKind.OTHER_ACCOUNT_IN_USE
    ? { inUseDisplayName: report.inUseDisplayName }
    : null;
}
