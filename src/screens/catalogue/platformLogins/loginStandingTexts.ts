import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { PlatformLoginStanding, type StandingOfPlatform } from './platformLoginStanding.ts';

export const LOGIN_NEEDED_STATE_TEXT = 'ログインが必要です';
export const LOGIN_BEING_CHECKED_STATE_TEXT = 'ログインを確かめています';

/** Shown whenever the main PC is stopped. */
export const MAIN_PC_STOPPED_CONSEQUENCE_TEXT =
  'この間に売れても、ほかのフリマは取り下げられません。';

/** Shown only when the stopped main PC is this one. */
export const THIS_PC_STOPPED_NEXT_ACTION_TEXT = 'Selvio を終了して、再度開いてください。';

/** One of the seller's accounts on a marketplace's card. */
export type AccountLine = {
  readonly platformAccountId: number;
  readonly accountText: string;
  readonly isInUse: boolean;
};

export type AccountLineWords = {
  readonly accountText: string;
  readonly stateText: string | null;
  /** The state text comes first, stressed, with the account text under it. */
  readonly isStateTextLeading: boolean;
};

export function loginStandingStateTextOf(standingOfPlatform: StandingOfPlatform): string | null {
  switch (standingOfPlatform.standing) {
    case PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED:
      return isTakeover(standingOfPlatform)
        ? 'アカウントの引き継ぎが必要です'
        : 'アカウントの追加が必要です';
    case PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT:
      return OTHER_ACCOUNT_STATE_TEXT;
    case PlatformLoginStanding.LOGIN_NEEDED:
      return LOGIN_NEEDED_STATE_TEXT;
    case PlatformLoginStanding.LOGIN_BEING_CHECKED:
      return LOGIN_BEING_CHECKED_STATE_TEXT;
    case PlatformLoginStanding.LOGGED_IN:
      return null;
  }
}

/** One line for all marketplaces on which the seller has to act; null when there is none. */
export function platformsLoginSummaryTextOf(
  lines: readonly {
    readonly platformName: string;
    readonly standingOfPlatform: StandingOfPlatform;
  }[],
): string | null {
  const linesToAct = lines.filter(({ standingOfPlatform }) =>
    COUNT_TEXT_ENDING_BY_STANDING.has(standingOfPlatform.standing),
  );
  const [line, ...furtherLines] = linesToAct;
  if (!line) return null;
  const { standing } = line.standingOfPlatform;
  if (furtherLines.length === 0) {
    const particle = standing === PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED ? 'の' : 'に';
    return `${line.platformName}${particle}${loginStandingStateTextOf(line.standingOfPlatform)}`;
  }
  const isSameForAll = furtherLines.every(
    ({ standingOfPlatform }) => standingOfPlatform.standing === standing,
  );
  const ending = isSameForAll ? COUNT_TEXT_ENDING_BY_STANDING.get(standing) : 'で対応が必要です';
  return `${linesToAct.length} つのフリマ${ending}`;
}

export function accountLineWordsOf(
  line: AccountLine,
  isPlatformSelected: boolean,
  standingOfPlatform: StandingOfPlatform | null,
): AccountLineWords {
  const { accountText } = line;
  if (!isPlatformSelected || !standingOfPlatform) {
    return { accountText, stateText: null, isStateTextLeading: false };
  }
  if (line.isInUse) {
    const stateText = stateTextInUseOf(standingOfPlatform);
    const isStateTextLeading = stateText === LOGIN_NEEDED_STATE_TEXT;
    return { accountText, stateText, isStateTextLeading };
  }
  return {
    accountText: standingOfPlatform.unaddedAccount?.displayName ?? accountText,
    stateText:
      standingOfPlatform.standing === PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED
        ? '追加されていません'
        : LOGIN_NEEDED_STATE_TEXT,
    isStateTextLeading: false,
  };
}

export function loginWaitingAttentionTextOf(
  platformName: string,
  standingOfPlatform: StandingOfPlatform | null | undefined,
): string {
  switch (standingOfPlatform?.standing) {
    case PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT:
      return `${platformName}に使用中のアカウントで再ログインしてください`;
    case PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED:
      return isTakeover(standingOfPlatform)
        ? `${platformName}のアカウントを引き継いでください`
        : `${platformName}のアカウントを追加してください`;
    default:
      return `${platformName}にログインしてください`;
  }
}

export function destinationLoginTextOf(
  standingOfPlatform: StandingOfPlatform | null | undefined,
): string {
  if (standingOfPlatform?.standing !== PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED) {
    return 'ログインが必要';
  }
  return isTakeover(standingOfPlatform) ? 'アカウントの引き継ぎが必要' : 'アカウントの追加が必要';
}

const OTHER_ACCOUNT_STATE_TEXT = '別のアカウントでログイン中です';

/** Holds the standings on which the seller has to act. */
const COUNT_TEXT_ENDING_BY_STANDING: ReadonlyMap<PlatformLoginStanding, string> = new Map([
  [PlatformLoginStanding.LOGIN_NEEDED, 'にログインが必要です'],
  [PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED, 'でアカウントの追加が必要です'],
  [PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT, 'に別のアカウントでログイン中です'],
]);

function stateTextInUseOf({
  standing,
  isAssumed,
  isLoggedOutReported,
}: StandingOfPlatform): string | null {
  if (isAssumed) return null;
  if (isLoggedOutReported) return LOGIN_NEEDED_STATE_TEXT;
  if (standing === PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT) {
    return OTHER_ACCOUNT_STATE_TEXT;
  }
  return standing === PlatformLoginStanding.LOGIN_BEING_CHECKED
    ? LOGIN_BEING_CHECKED_STATE_TEXT
    : 'ログイン済み';
}

function isTakeover(standingOfPlatform: StandingOfPlatform): boolean {
  return standingOfPlatform.unaddedAccount?.question === PlatformAccountQuestion.TAKEOVER;
}
