import { AttentionKind } from '../attentions/attentionKinds.ts';
import { loginWaitingAttentionTextOf } from '../platformLogins/loginStandingTexts.ts';
import {
  isLogoutNeededFirst,
  loginWaitingPlatformStandingsOf,
  PlatformLoginStanding,
  type StandingOfPlatform,
} from '../platformLogins/platformLoginStanding.ts';
import {
  NO_REPORTED_PLATFORM_LOGINS,
  type ReportedPlatformLogins,
} from '../platformLogins/reportedPlatformLogins.ts';
import { PLATFORM_FALLBACK_NAME, platformNameOf } from '../platforms/platformNames.ts';
import {
  ATTENTION_GUIDES,
  AttentionDestinationKind,
  UNKNOWN_ATTENTION_GUIDE,
} from './attentionGuides.ts';
import type { Attention } from './productDetail.ts';

export type AttentionDestination =
  | {
      readonly kind:
        | AttentionDestinationKind.PLATFORM_SECTION
        | AttentionDestinationKind.MISMATCH_SECTION
        | AttentionDestinationKind.LOGIN_WINDOW;
      readonly platformCode: string;
    }
  | {
      readonly kind: AttentionDestinationKind.SETTINGS_SCREEN;
      readonly platformCode: string | null;
    }
  | {
      readonly kind: AttentionDestinationKind.NOTIFICATION_SCREEN | AttentionDestinationKind.NONE;
    };

/** All attentions that say the same and lead to the same place. */
export type AttentionLine = {
  readonly lineIdentity: string;
  readonly text: string;
  readonly destination: AttentionDestination;
  /** Null when the line leads nowhere. */
  readonly actionLabel: string | null;
  readonly attentionCount: number;
};

export type AccountPlatform = {
  readonly platformAccountId: number;
  readonly platformCode: string;
  readonly externalAccountId: string | null;
  readonly platformName: string;
};

type AccountedAttention = Pick<Attention, 'kind' | 'platformAccountId'>;

/** The band above the product list shows no more. */
export const SELLER_ATTENTION_LINE_LIMIT = 3;

/** In the order of the first attention of each line. */
export function attentionLinesOf(
  attentions: readonly AccountedAttention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
  reportedLogins: ReportedPlatformLogins = NO_REPORTED_PLATFORM_LOGINS,
): readonly AttentionLine[] {
  const lines = new Map<string, AttentionLine>();
  for (const attention of attentions ?? []) {
    const account = accountOf(attention, accountPlatforms);
    const loginStanding = awaitedLoginStandingOf(attention, account, reportedLogins);
    if (loginStanding && isLoginSettled(loginStanding)) continue;
    const line = lineOf(attention, account, loginStanding);
    const attentionCount = (lines.get(line.lineIdentity)?.attentionCount ?? 0) + 1;
    lines.set(line.lineIdentity, { ...line, attentionCount });
  }
  return [...lines.values()];
}

/** Finds the line of an attention, as long as no logins are reported. */
export function attentionLineIdentityOf(
  attention: AccountedAttention,
  accountPlatforms: readonly AccountPlatform[],
): string {
  const account = accountOf(attention, accountPlatforms);
  const loginStanding = awaitedLoginStandingOf(attention, account, NO_REPORTED_PLATFORM_LOGINS);
  return lineOf(attention, account, loginStanding).lineIdentity;
}

/** Where no login window can be opened, the settings tell how to log in. */
export function attentionLineForLoginAbility(
  line: AttentionLine,
  canOpenLoginWindow: boolean,
): AttentionLine {
  const { destination } = line;
  if (canOpenLoginWindow || destination.kind !== AttentionDestinationKind.LOGIN_WINDOW) return line;
  const kind = AttentionDestinationKind.SETTINGS_SCREEN;
  return {
    ...line,
    destination: { ...destination, kind },
    actionLabel: ACTION_LABEL_BY_KIND[kind],
  };
}

/** Null when there is nothing to show. */
export function sellerAttentionBandOf(
  attentions: readonly AccountedAttention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
  reportedLogins: ReportedPlatformLogins,
): { readonly lines: readonly AttentionLine[]; readonly hiddenLineCount: number } | null {
  const lines = attentionLinesOf(attentions, accountPlatforms, reportedLogins);
  if (lines.length === 0) return null;
  const shownLines = lines.slice(0, SELLER_ATTENTION_LINE_LIMIT);
  return { lines: shownLines, hiddenLineCount: lines.length - shownLines.length };
}

/** Takes accounts, and also listing settings, which name theirs. */
export function accountPlatformsOf(
  accounts: readonly {
    readonly platformAccountId: number;
    readonly platformCode: string;
    readonly externalAccountId?: string | null;
  }[],
  platforms: readonly { readonly platformCode: string; readonly platformName: string }[],
): readonly AccountPlatform[] {
  return accounts.map(({ platformAccountId, platformCode, externalAccountId = null }) => ({
    platformAccountId,
    platformCode,
    externalAccountId,
    platformName: platformNameOf(platformCode, platforms),
  }));
}

/** The listing destinations of the screen tell about logins themselves. */
export function attentionsShownOnProductScreenOf(
  attentions: readonly Attention[] | undefined,
): readonly Attention[] | undefined {
  return attentions?.filter((attention) => attention.kind !== AttentionKind.WAITING_FOR_LOGIN);
}

const ACTION_LABEL_BY_KIND: Readonly<Record<AttentionDestinationKind, string | null>> = {
  PLATFORM_SECTION: 'フリマの欄へ',
  MISMATCH_SECTION: '食い違いの欄へ',
  NOTIFICATION_SCREEN: '通知を開く',
  SETTINGS_SCREEN: '設定を開く',
  LOGIN_WINDOW: 'ログイン',
  NONE: null,
};

function accountOf(
  { platformAccountId }: AccountedAttention,
  accountPlatforms: readonly AccountPlatform[],
): AccountPlatform | null {
  return accountPlatforms.find((one) => one.platformAccountId === platformAccountId) ?? null;
}

/** Only for an attention that waits for a login. */
function awaitedLoginStandingOf(
  { kind }: AccountedAttention,
  account: AccountPlatform | null,
  reportedLogins: ReportedPlatformLogins,
): StandingOfPlatform | null {
  if (kind !== AttentionKind.WAITING_FOR_LOGIN || !account) return null;
  const { platformCode } = account;
  return loginWaitingPlatformStandingsOf([platformCode], reportedLogins).get(platformCode) ?? null;
}

/** The server hears of the login later. */
function isLoginSettled({ standing }: StandingOfPlatform): boolean {
  return (
    standing === PlatformLoginStanding.LOGGED_IN ||
    standing === PlatformLoginStanding.LOGIN_BEING_CHECKED
  );
}

function lineOf(
  { kind }: AccountedAttention,
  account: AccountPlatform | null,
  loginStanding: StandingOfPlatform | null,
): AttentionLine {
  const guide = kind === null ? UNKNOWN_ATTENTION_GUIDE : ATTENTION_GUIDES[kind];
  const platformName = account?.platformName ?? PLATFORM_FALLBACK_NAME;
  const text = loginStanding
    ? loginWaitingAttentionTextOf(platformName, loginStanding)
    : guide.textOf(platformName);
  const isLoginEnough =
    loginStanding?.standing === PlatformLoginStanding.LOGIN_NEEDED &&
    !isLogoutNeededFirst(loginStanding);
  const destination = destinationOf(
    isLoginEnough ? AttentionDestinationKind.LOGIN_WINDOW : guide.destinationKind,
    account?.platformCode ?? null,
  );
  const platformCode = 'platformCode' in destination ? (destination.platformCode ?? '') : '';
  return {
    lineIdentity: `${destination.kind}:${platformCode}:${text}`,
    text,
    destination,
    actionLabel: ACTION_LABEL_BY_KIND[destination.kind],
    attentionCount: 1,
  };
}

function destinationOf(
  kind: AttentionDestinationKind,
  platformCode: string | null,
): AttentionDestination {
  switch (kind) {
    case AttentionDestinationKind.SETTINGS_SCREEN:
      return { kind, platformCode };
    case AttentionDestinationKind.PLATFORM_SECTION:
    case AttentionDestinationKind.MISMATCH_SECTION:
    case AttentionDestinationKind.LOGIN_WINDOW:
      return platformCode === null
        ? { kind: AttentionDestinationKind.NONE }
        : { kind, platformCode };
    case AttentionDestinationKind.NOTIFICATION_SCREEN:
    case AttentionDestinationKind.NONE:
      return { kind };
  }
}
