import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  PlatformLoginStanding,
  platformLoginStandingsOf,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  PlatformMarkCorner,
  type PlatformMarkFacts,
  type PlatformMarkLook,
  PlatformMarkState,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import {
  type NamedPlatform,
  platformNameOf,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import { crossListingTextOf } from '#screens/catalogue/product/listingQueries.ts';
import {
  AWAITING_WITHDRAWAL_BADGE,
  LISTING_STATE_BADGES,
  LISTING_TASK_STATE_BADGES,
  NOT_DESTINATION_TEXT,
  plannedListingTextOf,
} from '#screens/catalogue/product/listingStandings.ts';
import {
  CrossListingDisplayState,
  ListingState,
  PlatformAccountState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import type { PlatformStateInRow } from '#screens/catalogue/productList/productListPage.ts';
import { loginWaitingAccountIdsOf } from '#screens/catalogue/productList/sellerAttentionReading.ts';

type CrossListingDisplay = NonNullable<PlatformStateInRow['crossListingDisplay']>;
type AccountAttentions = readonly Pick<Attention, 'kind' | 'platformAccountId'>[] | undefined;

export type ProductPlatformMark = {
  readonly platform: NamedPlatform;
  readonly facts: PlatformMarkFacts;
  /** The product is seen there through another marketplace's listing. */
  readonly crossListingDisplay: CrossListingDisplay | null;
  /** Null where no listing waits for its time. */
  readonly plannedAt: Date | null;
};

/** One mark for each marketplace in use, so that every product has them in the same places. */
export function productPlatformMarksOf(
  platformStates: readonly PlatformStateInRow[],
  selectedPlatforms: readonly NamedPlatform[],
  codes: {
    readonly attentionPlatformCodes: ReadonlySet<string>;
    readonly loginRequiredPlatformCodes: ReadonlySet<string>;
  },
): readonly ProductPlatformMark[] {
  return platformsInSellerOrder(selectedPlatforms).map((platform) => {
    const { platformCode } = platform;
    const platformState = platformStates.find((one) => one.platformCode === platformCode);
    const facts = {
      state: markStateOf(platformState),
      needsAttention:
        codes.attentionPlatformCodes.has(platformCode) ||
        platformState?.hasSaleAfterWithdrawal === true,
      needsLogin: codes.loginRequiredPlatformCodes.has(platformCode),
    };
    const plannedAt =
      facts.state === PlatformMarkState.WAITING_FOR_LISTING
        ? (platformState?.reservationScheduledAt ?? null)
        : null;
    return { platform, plannedAt, ...crossListedMarkOf(facts, platformState) };
  });
}

/** An attention without an account says nothing about a marketplace. */
export function attentionPlatformCodesOf(
  attentions: AccountAttentions,
  accountPlatforms: readonly AccountPlatform[],
): ReadonlySet<string> {
  const accountIds = new Set(attentions?.map((attention) => attention.platformAccountId));
  return new Set(
    accountPlatforms
      .filter((account) => accountIds.has(account.platformAccountId))
      .map((account) => account.platformCode),
  );
}

export function loginRequiredPlatformCodesOf(
  sellerAttentions: AccountAttentions,
  accountPlatforms: readonly AccountPlatform[],
  reportedLoginByPlatformCode: ReportedPlatformLogins,
): ReadonlySet<string> {
  const waiting = sellerAttentions?.filter((one) => one.kind === AttentionKind.WAITING_FOR_LOGIN);
  const waitingPlatformCodes = attentionPlatformCodesOf(waiting, accountPlatforms);
  const standings = platformLoginStandingsOf({
    selectedPlatformCodes: [...new Set(accountPlatforms.map((account) => account.platformCode))],
    platformAccounts: accountPlatforms.map((account) => ({
      ...account,
      accountState: PlatformAccountState.IN_USE,
    })),
    loginWaitingAccountIds: loginWaitingAccountIdsOf(sellerAttentions),
    reportedLoginByPlatformCode,
  });
  const isLoginRequired = (platformCode: string, standing: PlatformLoginStanding) => {
    switch (standing) {
      case PlatformLoginStanding.LOGIN_NEEDED:
        return true;
      // With another account logged in, a login is needed only where something waits for it.
      case PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT:
      case PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED:
        return waitingPlatformCodes.has(platformCode);
      default:
        return false;
    }
  };
  return new Set(
    [...standings].flatMap(([platformCode, { standing }]) =>
      isLoginRequired(platformCode, standing) ? [platformCode] : [],
    ),
  );
}

/** Tells in words what the look of a mark shows. */
export function platformMarkStateTextOf(
  mark: Omit<ProductPlatformMark, 'platform'>,
  { corner }: PlatformMarkLook,
  platforms: readonly NamedPlatform[],
  now: Date,
): string {
  const stateText = stateTextOf(mark, platforms, now);
  switch (corner) {
    case PlatformMarkCorner.ATTENTION:
      return `${stateText}・要対応`;
    case PlatformMarkCorner.LOGIN:
      return `${stateText}・ログインが必要`;
    default:
      return stateText;
  }
}

function stateTextOf(
  { facts, crossListingDisplay, plannedAt }: Omit<ProductPlatformMark, 'platform'>,
  platforms: readonly NamedPlatform[],
  now: Date,
): string {
  if (crossListingDisplay) {
    const sourceName = platformNameOf(crossListingDisplay.sourcePlatformCode, platforms);
    return crossListingTextOf(crossListingDisplay, sourceName);
  }
  return plannedAt ? plannedListingTextOf(plannedAt, now) : STATE_TEXTS[facts.state];
}

const STATE_TEXTS: Readonly<Record<PlatformMarkState, string>> = {
  [PlatformMarkState.ON_SALE]: LISTING_STATE_BADGES.ON_SALE.label,
  [PlatformMarkState.WAITING_FOR_LISTING]: LISTING_TASK_STATE_BADGES.WAITING.label,
  [PlatformMarkState.AWAITING_STOCK]: LISTING_STATE_BADGES.AWAITING_STOCK.label,
  [PlatformMarkState.AWAITING_WITHDRAWAL]: AWAITING_WITHDRAWAL_BADGE.label,
  [PlatformMarkState.PAUSED]: LISTING_STATE_BADGES.PAUSED.label,
  [PlatformMarkState.WITHDRAWN]: LISTING_STATE_BADGES.WITHDRAWN.label,
  [PlatformMarkState.SOLD_OUT]: LISTING_STATE_BADGES.SOLD_OUT.label,
  [PlatformMarkState.LISTING_CANDIDATE]: LISTING_STATE_BADGES.LISTING_CANDIDATE.label,
  [PlatformMarkState.NOT_DESTINATION]: NOT_DESTINATION_TEXT,
};

function markStateOf(platformState: PlatformStateInRow | undefined): PlatformMarkState {
  const listingState = platformState?.listingState ?? null;
  if (platformState?.isWithdrawalAwaited) return PlatformMarkState.AWAITING_WITHDRAWAL;
  const isListingAwaited =
    platformState?.listingTaskDisplays?.length || platformState?.reservationScheduledAt;
  if (listingState !== ListingState.ON_SALE && isListingAwaited) {
    return PlatformMarkState.WAITING_FOR_LISTING;
  }
  return listingState === null
    ? PlatformMarkState.NOT_DESTINATION
    : PlatformMarkState[listingState];
}

/** An item of its own on the marketplace says more than one that is only seen there. */
function crossListedMarkOf(
  facts: PlatformMarkFacts,
  platformState: PlatformStateInRow | undefined,
): Omit<ProductPlatformMark, 'platform' | 'plannedAt'> {
  const display = platformState?.crossListingDisplay ?? null;
  if (display === null || platformState?.listingState === ListingState.ON_SALE) {
    return { facts, crossListingDisplay: null };
  }
  const isListedElsewhere = display.state === CrossListingDisplayState.CROSS_LISTING_CONFIRMED;
  return { facts: { ...facts, isListedElsewhere }, crossListingDisplay: display };
}
