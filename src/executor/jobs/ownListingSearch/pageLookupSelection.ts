import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import type {
  EndedListingCleanupCandidate,
  UncertainListingTask,
} from '../shared/reconcileRecords.ts';

/** A listing page as the server keeps it. */
export enum PageState {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
  ENDED = 'ENDED',
}

/** A page of the account that the server wants looked at. */
export type PageToReconcile = {
  /** Unique among the account's pages. */
  readonly externalItemId: string;
  readonly urlId: string | null;
  /** Null for a state that only the server knows yet. */
  readonly state: PageState | null;
  readonly lastObservedAt: Date;
  readonly needsCrossListingCheck: boolean;
  readonly needsSentShippingLookup: boolean;
  readonly latestUncancelledSoldAt?: Date;
  readonly tradesToWatch: readonly { readonly externalSaleId: string }[];
};

export type PagesOfAccount = {
  readonly pagesToReconcile: readonly PageToReconcile[];
  readonly uncertainListingTasks: readonly UncertainListingTask[];
  readonly endedListingCleanupCandidates: readonly EndedListingCleanupCandidate[];
  /** How many single pages one round may open. */
  readonly maxLookupsPerReconcile: number;
  readonly awaitingListingLookupsReservedPerReconcile: number;
  readonly canMarkPriceSetBySeller: boolean;
  readonly bundleCandidateItemIdsToLookUp: readonly string[];
  readonly awaitingUrlIdsToLookUp: readonly string[];
};

export enum PageLookupReason {
  NOT_IN_LIST = 'NOT_IN_LIST',
  CROSS_LISTING_UNCONFIRMED = 'CROSS_LISTING_UNCONFIRMED',
  SENT_SHIPPING_VALUES_UNKNOWN = 'SENT_SHIPPING_VALUES_UNKNOWN',
  /** The last sale may be cancelled, and the page open again. */
  CANCELLATION_WATCH = 'CANCELLATION_WATCH',
}

export type ListReadingForLookups = {
  readonly isReadToEnd: boolean;
  readonly externalItemIdsInList: ReadonlySet<string>;
};

export type PageLookupDeclaration = {
  readonly maxLookupsPerReconcile: number;
  readonly cancellationWatchDays: number;
  readonly isPlatformReopenable: boolean;
};

export type PageLookup = {
  readonly page: PageToReconcile;
  readonly reasons: readonly PageLookupReason[];
};

const DAY_MILLISECONDS = 24 * 60 * 60 * 1000;

/** Open pages come first, and those that nobody has seen for longest. */
export function selectPageLookups(
  pages: readonly PageToReconcile[],
  { externalItemIdsInList, isReadToEnd }: ListReadingForLookups,
  declaration: PageLookupDeclaration,
  now: Date,
): { readonly pageLookups: readonly PageLookup[]; readonly leftoverPageCount: number } {
  checkPages(pages);
  const { cancellationWatchDays, isPlatformReopenable, maxLookupsPerReconcile } = declaration;
  checkCount('maxLookupsPerReconcile', maxLookupsPerReconcile);
  checkCount('cancellationWatchDays', cancellationWatchDays);
  if (!isReadToEnd) return { pageLookups: [], leftoverPageCount: 0 };

  const isWatchedForCancellation = ({ externalItemId, latestUncancelledSoldAt }: PageToReconcile) =>
    isPlatformReopenable &&
    latestUncancelledSoldAt !== undefined &&
    !externalItemIdsInList.has(externalItemId) &&
    now.getTime() - latestUncancelledSoldAt.getTime() <= cancellationWatchDays * DAY_MILLISECONDS;
  const reasonsOfOpenPage = (page: PageToReconcile): readonly PageLookupReason[] => [
    ...(externalItemIdsInList.has(page.externalItemId) ? [] : [PageLookupReason.NOT_IN_LIST]),
    ...(page.needsCrossListingCheck ? [PageLookupReason.CROSS_LISTING_UNCONFIRMED] : []),
    ...(page.needsSentShippingLookup ? [PageLookupReason.SENT_SHIPPING_VALUES_UNKNOWN] : []),
  ];
  const oldestFirst = pages.toSorted(
    (one, other) => one.lastObservedAt.getTime() - other.lastObservedAt.getTime(),
  );
  const isEnded = ({ state }: PageToReconcile) => state === PageState.ENDED;
  const lookups: readonly PageLookup[] = [
    ...oldestFirst
      .filter((page) => !isEnded(page))
      .map((page) => ({ page, reasons: reasonsOfOpenPage(page) }))
      .filter(({ reasons }) => reasons.length > 0),
    ...oldestFirst
      .filter((page) => isEnded(page) && isWatchedForCancellation(page))
      .map((page) => ({ page, reasons: [PageLookupReason.CANCELLATION_WATCH] })),
  ];
  return {
    pageLookups: lookups.slice(0, maxLookupsPerReconcile),
    leftoverPageCount: Math.max(0, lookups.length - maxLookupsPerReconcile),
  };
}

function checkPages(pages: readonly PageToReconcile[]): void {
  const countByItemId = new Map<string, number>();
  for (const { externalItemId } of pages) {
    countByItemId.set(externalItemId, (countByItemId.get(externalItemId) ?? 0) + 1);
  }
  for (const [externalItemId, appearanceCount] of countByItemId) {
    if (appearanceCount === 1) continue;
    throw new CallerMistakeError(JobErrorNumber.RECONCILE_PAGE_APPEARS_TWICE, {
      externalItemId,
      appearanceCount,
    });
  }
}

function checkCount(fieldName: string, fieldValue: number): void {
  if (Number.isInteger(fieldValue) && fieldValue >= 0) return;
  throw new CallerMistakeError(JobErrorNumber.RECONCILE_DECLARATION_OUT_OF_RANGE, {
    functionName: 'selectPageLookups',
    fieldName,
    fieldValue,
    allowedRange: '0 以上の整数',
  });
}
