import { z } from 'zod';
import { awaitedUrlIdsOf } from '../imports/listingsAwaitingItemId.ts';
import { bundleCandidateItemIdsOf } from '../messages/bundleRequests.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

/** A marketplace's lists lag behind what has just been done. */
export const MILLISECONDS_UNTIL_LISTS_HOLD = 10 * 60 * 1000;

export const reconcileListKind = z.enum(['SELLING', 'DRAFTS', 'CLOSED_UNSOLD']);

const reconcileReadRecord = z.object({
  platformAccountId: z.int(),
  listKind: reconcileListKind,
  readStartedAt: z.iso.datetime(),
  /** Null at the first page. */
  nextPagePosition: z.string().nullable().default(null),
  pageCount: z.int().default(0),
});

type ReconcileRead = z.infer<typeof reconcileReadRecord>;
export type ReconcileList = Pick<ReconcileRead, 'platformAccountId' | 'listKind'>;

const readsOf = sellerPart(
  'reconcileReads',
  z.object({
    /** Readings of a marketplace's own lists that have begun and not ended. */
    reads: z.array(reconcileReadRecord).default([]),
    /** The last whole reading of each account's selling list. */
    lastSellingReads: z.array(reconcileReadRecord).default([]),
  }),
);

/** A long list is read less often, so that it doesn't bring a marketplace more requests. */
const MILLISECONDS_FOR_EACH_PAGE = 10_000;

/** At once when a listing may be there that nobody could withdraw yet: the reading finds it. */
export function isReadingDue(seller: SellerState, platformAccountId: number, now: Date): boolean {
  const { lastSellingReads, reads } = readsOf(seller);
  const selling = { platformAccountId, listKind: 'SELLING' } as const;
  const last = lastSellingReads.find((one) => isOf(one, selling));
  if (!last || reads.some((one) => isOf(one, selling))) return true;
  const startedAt = new Date(last.readStartedAt);
  return (
    now.getTime() - startedAt.getTime() >= last.pageCount * MILLISECONDS_FOR_EACH_PAGE ||
    isReadingAwaited(seller, platformAccountId, startedAt)
  );
}

/** A reading that another round has begun goes on at its next page. */
export function assignRead(seller: SellerState, list: ReconcileList, now: Date): ReconcileRead {
  const { reads } = readsOf(seller);
  const begun = reads.find((one) => isOf(one, list));
  if (begun) return begun;
  const readStartedAt = now.toISOString();
  const assigned = {
    ...list,
    readStartedAt,
    nextPagePosition: null,
    pageCount: 0,
  };
  reads.push(assigned);
  return assigned;
}

/** Null where another reading of the list has begun since. */
export function findRead(
  seller: SellerState,
  list: ReconcileList,
  readStartedAt: string,
): ReconcileRead | null {
  const read = readsOf(seller).reads.find((one) => isOf(one, list));
  return read?.readStartedAt === readStartedAt ? read : null;
}

export function endRead(seller: SellerState, list: ReconcileList): void {
  const part = readsOf(seller);
  const ended = part.reads.find((one) => isOf(one, list));
  part.reads = part.reads.filter((one) => one !== ended);
  if (ended?.listKind === 'SELLING') {
    part.lastSellingReads = [...part.lastSellingReads.filter((one) => !isOf(one, list)), ended];
  }
}

function isReadingAwaited(
  seller: SellerState,
  platformAccountId: number,
  lastStartedAt: Date,
): boolean {
  const settings = seller.products
    .flatMap(({ listingSettings }) => listingSettings)
    .filter((one) => one.platformAccountId === platformAccountId);
  return (
    awaitedUrlIdsOf(seller, platformAccountId).length > 0 ||
    bundleCandidateItemIdsOf(seller, platformAccountId).length > 0 ||
    settings.some(
      ({ pages, tasks }) =>
        tasks.some(
          ({ claim, state }) =>
            state === 'UNCERTAIN' &&
            claim !== null &&
            new Date(claim.claimedAt).getTime() + MILLISECONDS_UNTIL_LISTS_HOLD >
              lastStartedAt.getTime(),
        ) ||
        // The last reading has not met one of the pages, and nobody has found out why.
        pages.some(
          ({ observedAt, state }) =>
            state !== 'ENDED' && observedAt !== null && new Date(observedAt) < lastStartedAt,
        ),
    )
  );
}

function isOf(one: ReconcileList, { listKind, platformAccountId }: ReconcileList): boolean {
  return one.platformAccountId === platformAccountId && one.listKind === listKind;
}
