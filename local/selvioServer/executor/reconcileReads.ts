import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';

export const reconcileListKind = z.enum(['SELLING', 'DRAFTS', 'CLOSED_UNSOLD']);

const reconcileReadRecord = z.object({
  platformAccountId: z.int(),
  listKind: reconcileListKind,
  readStartedAt: z.iso.datetime(),
  /** Null at the first page. */
  nextPagePosition: z.string().nullable().default(null),
});

type ReconcileRead = z.infer<typeof reconcileReadRecord>;
export type ReconcileList = Pick<ReconcileRead, 'platformAccountId' | 'listKind'>;

/** Readings of a marketplace's own lists that have begun and not ended. */
const readsOf = sellerPart(
  'reconcileReads',
  z.object({ reads: z.array(reconcileReadRecord).default([]) }),
);

/** One that another round has begun goes on at its next page. */
export function assignRead(seller: SellerState, list: ReconcileList, now: Date): ReconcileRead {
  const { reads } = readsOf(seller);
  const begun = reads.find((one) => isOf(one, list));
  if (begun) return begun;
  const assigned = { ...list, readStartedAt: now.toISOString(), nextPagePosition: null };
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
  part.reads = part.reads.filter((one) => !isOf(one, list));
}

function isOf(one: ReconcileList, { listKind, platformAccountId }: ReconcileList): boolean {
  return one.platformAccountId === platformAccountId && one.listKind === listKind;
}
