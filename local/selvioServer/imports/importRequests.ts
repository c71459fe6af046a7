import { z } from 'zod';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';
import { taskClaimRecord } from '../taskClaim.ts';
import { readListingRecord } from './readListing.ts';

export const importRequestRecord = z.object({
  importRequestId: z.int(),
  requestedAt: z.iso.datetime().nullable().default(null),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  /** Where the public address has another id. */
  urlId: z.string().nullable().default(null),
  /** Null makes a new product. */
  linkTargetProductId: z.int().nullable().default(null),
  /** The seller has told it apart from everything of the same name. */
  isToldApart: z.boolean().default(false),
  /** Which variation of the product stands for which one of the listing. */
  linkVariations: z
    .array(z.object({ externalVariantId: z.string(), variationId: z.int() }))
    .default([]),
  /** What the seller has said about variations without stock. */
  restockQuantities: z
    .array(z.object({ variationId: z.int(), quantity: z.int().min(0) }))
    .default([]),
  /** Several listings that become one product. */
  bundle: z
    .object({
      bundleId: z.int(),
      /** The product gets what this listing says. */
      isSource: z.boolean(),
      /** The variation that the listing stands for, of the one listing that has several. */
      assignedExternalVariantId: z.string().nullable(),
    })
    .nullable()
    .default(null),
  retriedFrom: z.iso.datetime().nullable().default(null),
  failedReadingCount: z.int().default(0),
  /** READ waits for the other listings of its bundle. DECLINED was sold, or has ended. */
  state: z.enum(['WAITING', 'READ', 'AWAITING_ANSWER', 'FAILED', 'DECLINED']).default('WAITING'),
  /** Why the latest reading failed, or why the product can't take the listing. */
  errorNumber: z.string().nullable().default(null),
  /** A buyer has taken it since the import began. */
  wasSold: z.boolean().default(false),
  claim: taskClaimRecord.nullable().default(null),
  /** Once it was read, as long as it is not imported. */
  listing: readListingRecord.nullable().default(null),
  /** The seller was asked about quantities, and has decided. */
  isAnswered: z.boolean().default(false),
});

export type ImportRequest = z.infer<typeof importRequestRecord>;

export const importRequestsOf = sellerPart(
  'importRequests',
  z.object({
    requests: z.array(importRequestRecord).default([]),
    /** They failed, and the seller has ordered the same listing again. */
    replacedIds: z.array(z.int()).default([]),
  }),
);

export function isOpenImportRequest({ state }: ImportRequest): boolean {
  return state !== 'FAILED' && state !== 'DECLINED';
}

/** Whoever asks twice gets what is under way. One that has failed is over. */
export function requestImport(
  { now, seller, state }: { now: Date; seller: SellerState; state: ServerState },
  ordered: Omit<z.input<typeof importRequestRecord>, 'importRequestId'>,
): ImportRequest {
  const ofListing = importRequestsOf(seller).requests.filter(
    (one) =>
      one.externalItemId === ordered.externalItemId &&
      one.platformAccountId === ordered.platformAccountId,
  );
  const running = ofListing.find(isOpenImportRequest);
  if (running) return running;
  const replacedIds = ofListing.map(({ importRequestId }) => importRequestId);
  dropImportRequests(seller, replacedIds);
  importRequestsOf(seller).replacedIds.push(...replacedIds);
  const added = importRequestRecord.parse({
    ...ordered,
    importRequestId: newId(state),
    requestedAt: now.toISOString(),
  });
  importRequestsOf(seller).requests.push(added);
  return added;
}

export function dropImportRequests(seller: SellerState, ids: readonly number[]): void {
  const kept = importRequestsOf(seller);
  kept.requests = kept.requests.filter(({ importRequestId }) => !ids.includes(importRequestId));
}
