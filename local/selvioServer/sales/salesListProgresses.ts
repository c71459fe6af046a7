import { z } from 'zod';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

export const listKind = z.enum(['ACTIVE', 'HISTORY']);
export const failureKind = z.enum([
  'AUTHENTICATION',
  'RATE_LIMITED',
  'PLATFORM_ERROR',
  'RESPONSE_CHANGED',
  'NETWORK',
  'UNKNOWN',
]);

export const readProgressRecord = z.object({
  platformAccountId: z.int(),
  listKind,
  /** Of the reading that goes on. */
  readStartedAt: z.iso.datetime().nullable().default(null),
  /** The start of the latest reading that came to its end. */
  finishedReadStartedAt: z.iso.datetime().nullable().default(null),
  lastFailureKind: failureKind.nullable().default(null),
  lastFailedAt: z.iso.datetime().nullable().default(null),
  /** Since the list was last read to its end. */
  failureCount: z.int().default(0),
  /** By order and variant: how each stood in the list, and which reading saw it so first. */
  seenSales: z
    .record(
      z.string(),
      z.object({
        shown: z.string(),
        externalSaleId: z.string().nullable().default(null),
        /** In milliseconds. 0 where the list doesn't tell it. */
        changedAt: z.number().default(0),
        readStartedAt: z.iso.datetime(),
        /** From before Selvio knew the marketplace. */
        isLeftOut: z.boolean().default(false),
      }),
    )
    .default({}),
});

export type ReadProgress = z.infer<typeof readProgressRecord>;

export const readProgressesOf = sellerPart(
  'salesListReadProgresses',
  z.object({ progresses: z.array(readProgressRecord).default([]) }),
);

/** Lists that a marketplace answers otherwise than before, as of their latest reading. */
export function changedAnswersOf(seller: SellerState) {
  return readProgressesOf(seller).progresses.flatMap(
    ({ failureCount, lastFailedAt, lastFailureKind, platformAccountId }) =>
      lastFailureKind === 'RESPONSE_CHANGED' && lastFailedAt
        ? {
            platformCode: platformAccountOf(seller, platformAccountId).platformCode,
            failureCount,
            lastFailedAt,
          }
        : [],
  );
}

/**
 * The marketplace answers nothing but failures, as in its maintenance. The lists are read every few minutes, and
 * the first one that is read again tells that it is open.
 */
export function isMarketplaceClosed(
  seller: SellerState,
  { platformAccountId }: Pick<ReadProgress, 'platformAccountId'>,
): boolean {
  const lists = readProgressesOf(seller).progresses.filter(
    (one) => one.platformAccountId === platformAccountId,
  );
  const lastReadAt =
    lists
      .map((one) => one.finishedReadStartedAt ?? '')
      .sort()
      .at(-1) ?? '';
  return lists.some(
    ({ lastFailedAt, lastFailureKind }) =>
      lastFailureKind === 'PLATFORM_ERROR' && (lastFailedAt ?? '') > lastReadAt,
  );
}
