import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { PlatformSetupOffer } from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import {
  PlatformLoginStanding,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { SETUP_OFFER_LABELS } from '#screens/catalogue/product/productScreenWords.ts';

/** What has become of an account since the seller was told that Selvio doesn't have it. */
export enum UnaddedAccountLineState {
  OFFERED = 'OFFERED',
  ADDED = 'ADDED',
  DECLINED = 'DECLINED',
  /** The seller logged out, or in with another account. */
  CHANGED = 'CHANGED',
}

/** A marketplace account that the seller is logged in with. What sells on it stays unseen. */
export type UnaddedAccount = {
  readonly platformCode: string;
  readonly externalAccountId: string;
  readonly displayName: string;
};

export type UnaddedAccountLine = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly externalAccountId: string;
  readonly accountDisplayName: string;
  readonly lineState: UnaddedAccountLineState;
  /** Null when there is nothing to answer any more. */
  readonly question: PlatformAccountQuestion | null;
};

type UnaddedAccountNotice = {
  readonly shouldOpenWindow: boolean;
  readonly accountsToAnnounce: readonly UnaddedAccount[];
  readonly lines: readonly UnaddedAccountLine[];
};

/** An account opens the window once. Later ones join it while it is open, or open it again. */
export function unaddedAccountNoticeOf({
  loginStandings,
  declaredPlatforms,
  announcedAccounts,
  isWindowOpen,
  isHeldBack,
}: {
  readonly loginStandings: ReadonlyMap<string, StandingOfPlatform>;
  readonly declaredPlatforms: readonly DeclaredPlatform[];
  readonly announcedAccounts: readonly UnaddedAccount[];
  readonly isWindowOpen: boolean;
  readonly isHeldBack: boolean;
}): UnaddedAccountNotice {
  const candidates = [...loginStandings].flatMap(([platformCode, { unaddedAccount }]) => {
    if (!unaddedAccount || unaddedAccount.isAdditionDeclined) return [];
    const { displayName, externalAccountId } = unaddedAccount;
    const isAnnounced = announcedAccounts.some(
      (account) =>
        account.platformCode === platformCode && account.externalAccountId === externalAccountId,
    );
    return isAnnounced ? [] : { platformCode, externalAccountId, displayName };
  });
  const shouldOpenWindow = !isWindowOpen && !isHeldBack && candidates.length > 0;
  const accountsToAnnounce = isWindowOpen || shouldOpenWindow ? candidates : [];
  const accounts = [...announcedAccounts, ...accountsToAnnounce];
  const lines = declaredPlatforms.flatMap((platform) => {
    const ownAccounts = accounts.filter((one) => one.platformCode === platform.platformCode);
    return lineOf(platform, ownAccounts, loginStandings.get(platform.platformCode)) ?? [];
  });
  return { shouldOpenWindow, accountsToAnnounce, lines };
}

export function unaddedAccountNoticeWordsOf(lines: readonly UnaddedAccountLine[]) {
  const offeredLines = lines.filter(
    ({ lineState }) => lineState === UnaddedAccountLineState.OFFERED,
  );
  const isAnyOffered = offeredLines.length > 0;
  const linesToName = isAnyOffered ? offeredLines : lines;
  const [line, ...otherLines] = linesToName;
  return {
    ...(line && otherLines.length === 0 ? wordsOfOneLine(line) : wordsOfLines(linesToName.length)),
    closingLabel: isAnyOffered ? 'あとで' : '閉じる',
    laterGuide: isAnyOffered
      ? '「あとで」を選ぶと、次に Selvio を開いたときにもう一度お知らせします。設定の「フリマとアカウント」からも追加できます。'
      : null,
  };
}

type UnaddedAccountLineWords = {
  readonly accountText: string;
  readonly stateText: string | null;
  readonly additionLabel: string | null;
  readonly hasDecline: boolean;
};

export function unaddedAccountLineWordsOf({
  accountDisplayName,
  lineState,
  question,
}: UnaddedAccountLine): UnaddedAccountLineWords {
  const accountText = `アカウント「${accountDisplayName}」`;
  if (lineState !== UnaddedAccountLineState.OFFERED) {
    const stateText = TEXT_OF_SETTLED_STATE[lineState];
    return { accountText, stateText, additionLabel: null, hasDecline: false };
  }
  return question === PlatformAccountQuestion.TAKEOVER
    ? {
        accountText,
        stateText:
          'このアカウントは、ほかの Selvio アカウントで使われています。こちらで使うには引き継ぎが必要です。',
        additionLabel: SETUP_OFFER_LABELS[PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT],
        hasDecline: false,
      }
    : {
        accountText,
        stateText: null,
        additionLabel: SETUP_OFFER_LABELS[PlatformSetupOffer.ADD_PLATFORM_ACCOUNT],
        hasDecline: true,
      };
}

const TEXT_OF_SETTLED_STATE: Readonly<
  Record<Exclude<UnaddedAccountLineState, UnaddedAccountLineState.OFFERED>, string>
> = {
  [UnaddedAccountLineState.ADDED]: '✓ 追加しました',
  [UnaddedAccountLineState.DECLINED]:
    '追加していません。設定の「フリマとアカウント」からいつでも追加できます。',
  [UnaddedAccountLineState.CHANGED]:
    'ログインの状態が変わりました。設定の「フリマとアカウント」でご確認ください。',
};

/** One line for each marketplace: its present account, else the one announced last. */
function lineOf(
  { platformCode, platformName }: DeclaredPlatform,
  accounts: readonly UnaddedAccount[],
  standing: StandingOfPlatform | undefined,
): UnaddedAccountLine | null {
  const present = standing?.unaddedAccount;
  const presentAccount = accounts.find(
    ({ externalAccountId }) => externalAccountId === present?.externalAccountId,
  );
  const account = presentAccount ?? accounts.at(-1);
  if (!account) return null;
  const line = {
    platformCode,
    platformName,
    externalAccountId: account.externalAccountId,
    accountDisplayName: account.displayName,
  };
  if (present && presentAccount) {
    return present.isAdditionDeclined
      ? { ...line, lineState: UnaddedAccountLineState.DECLINED, question: null }
      : { ...line, lineState: UnaddedAccountLineState.OFFERED, question: present.question };
  }
  const isAdded = standing?.standing === PlatformLoginStanding.LOGGED_IN;
  return {
    ...line,
    lineState: isAdded ? UnaddedAccountLineState.ADDED : UnaddedAccountLineState.CHANGED,
    question: null,
  };
}

function wordsOfOneLine({ platformName, question }: UnaddedAccountLine) {
  const isTakeover = question === PlatformAccountQuestion.TAKEOVER;
  return {
    title: `${platformName}のアカウントを${isTakeover ? '引き継いで' : '追加して'}ください`,
    description: `${platformName}へのログインはできています。アカウントが Selvio に追加されていないため、${platformName}で売れても Selvio に反映されず、二重に購入されるおそれがあります。`,
  };
}

function wordsOfLines(lineCount: number) {
  return {
    title: `${lineCount} つのフリマのアカウントを追加してください`,
    description:
      '次のフリマへのログインはできています。アカウントが Selvio に追加されていないため、そのフリマで売れても Selvio に反映されず、二重に購入されるおそれがあります。',
  };
}
