import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import { fillErrorText, UNCONFIRMED_GUIDE_PREFIX } from '#shared/errors/numberedError.ts';
import { PlatformLoginStanding, type StandingOfPlatform } from './platformLoginStanding.ts';
import type { ReloginRequest, ReportedAccountQuestion } from './reportedPlatformLogins.ts';

/** What the window may offer. */
export type LoginBandContext = {
  readonly canOpenLogin: boolean;
  readonly canLogOut: boolean;
  /** Null when this PC is the main PC, or none is chosen. */
  readonly otherOperatingDeviceName: string | null;
};

export enum PlatformLoginBandOperationKind {
  LOG_IN = 'LOG_IN',
  ADD_ACCOUNT = 'ADD_ACCOUNT',
  TAKE_OVER_ACCOUNT = 'TAKE_OVER_ACCOUNT',
  LOG_OUT = 'LOG_OUT',
  OPEN_MAIN_PC_SETTINGS = 'OPEN_MAIN_PC_SETTINGS',
}

export type PlatformLoginBandWords = {
  readonly text: string;
  readonly supplement: string;
  readonly operation: {
    readonly kind: PlatformLoginBandOperationKind;
    readonly label: string;
  } | null;
};

export const SWITCH_TO_THIS_PC_GUIDE_TEXT =
  'この PC で使うときは、設定の『メイン PC』で切り替えてください。';
export const MAIN_PC_SETTINGS_LINK_LABEL = 'メイン PC の設定を開く';

/** Null when the marketplace needs no band. */
export function platformLoginBandWordsOf(
  platformName: string,
  standingOfPlatform: StandingOfPlatform,
  context: LoginBandContext,
  guideOf: (errorNumber: string, platformName: string) => string | null,
): PlatformLoginBandWords | null {
  const { standing, unaddedAccount, reloginRequest } = standingOfPlatform;
  const logOut =
    context.canLogOut && context.otherOperatingDeviceName === null
      ? { kind: PlatformLoginBandOperationKind.LOG_OUT, label: 'フリマからログアウト' }
      : null;
  switch (standing) {
    case PlatformLoginStanding.LOGGED_IN:
    case PlatformLoginStanding.LOGIN_BEING_CHECKED:
      return null;
    case PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED:
      return unaddedAccount && unaddedAccountWordsOf(platformName, unaddedAccount);
    case PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT:
      return {
        text: `${platformName}に、登録していないアカウントでログインしています`,
        supplement: `${reloginTextOf(reloginRequest)}このままでは、このフリマへの出品と、売れた商品の確認が止まります。`,
        operation: logOut,
      };
    case PlatformLoginStanding.LOGIN_NEEDED: {
      const text = `${platformName}にログインしてください`;
      const refusalNumber = standingOfPlatform.writingRefusalErrorNumber;
      if (refusalNumber && logOut) {
        const supplement =
          guideOf(refusalNumber, platformName) ?? refusalGuideOf(refusalNumber, platformName);
        return { text, supplement, operation: logOut };
      }
      return { text, ...loginWordsOf(context) };
    }
  }
}

/** The seller is logged in already: the account is added or taken over without a login window. */
function unaddedAccountWordsOf(
  platformName: string,
  { displayName, question }: ReportedAccountQuestion,
): PlatformLoginBandWords {
  switch (question) {
    case PlatformAccountQuestion.TAKEOVER:
      return {
        text: `${platformName}のアカウント「${displayName}」は、ほかの Selvio アカウントで使われています`,
        supplement: `${platformName}へのログインはできています。こちらで使うには引き継ぎが必要です。引き継ぐまで、このフリマへの出品と売れた商品の確認が止まります。`,
        operation: {
          kind: PlatformLoginBandOperationKind.TAKE_OVER_ACCOUNT,
          label: 'こちらに引き継ぐ',
        },
      };
    case PlatformAccountQuestion.ADDITION:
      return {
        text: `${platformName}のアカウント「${displayName}」を Selvio に追加してください`,
        supplement: fillErrorText(
          SettingsScreenErrorNumber.UNADDED_LOGGED_IN_ACCOUNT_WARNING.customerGuide.replace(
            UNCONFIRMED_GUIDE_PREFIX,
            '',
          ),
          { platformName },
        ),
        operation: {
          kind: PlatformLoginBandOperationKind.ADD_ACCOUNT,
          label: `このアカウントを追加（${displayName}）`,
        },
      };
  }
}

function reloginTextOf(reloginRequest: ReloginRequest | null): string {
  const accountName = reloginRequest?.inUseDisplayName?.trim();
  return accountName
    ? `「${accountName}」で再ログインしてください。`
    : '使用中のアカウントで再ログインしてください。';
}

function refusalGuideOf(errorNumber: string, platformName: string): string {
  return [
    `設定の${platformName}で［フリマからログアウト］を押してから、再ログインしてください。`,
    platformFailureInquiryLineOf(errorNumber),
  ].join('\n');
}

function loginWordsOf({
  canOpenLogin,
  otherOperatingDeviceName,
}: LoginBandContext): Omit<PlatformLoginBandWords, 'text'> {
  if (otherOperatingDeviceName !== null) {
    return {
      supplement: `メイン PC『${otherOperatingDeviceName}』でログインしてください。${SWITCH_TO_THIS_PC_GUIDE_TEXT}`,
      operation: {
        kind: PlatformLoginBandOperationKind.OPEN_MAIN_PC_SETTINGS,
        label: MAIN_PC_SETTINGS_LINK_LABEL,
      },
    };
  }
  return canOpenLogin
    ? {
        supplement: 'ログインするまで、このフリマへの出品と、売れた商品の確認が止まります。',
        operation: { kind: PlatformLoginBandOperationKind.LOG_IN, label: 'ログイン' },
      }
    : {
        supplement: 'メイン PC の Selvio で、ログインとアカウントの追加を行ってください。',
        operation: null,
      };
}
