import { z } from 'zod';
import { BULK_OPERATION_BAND_GUIDES } from '#screens/catalogue/guides/bulkOperationBandGuides.ts';
import { platformCode } from '../listings/listing.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';
import { startOnce } from '../startOnce.ts';

export const bulkOperationKind = z.enum([
  'RELIST',
  'WITHDRAW',
  'SET_PRICE',
  'SET_AUTO_RELIST',
  'RESCHEDULE',
  'IMPORT',
  'SEND_COMMENT',
  'SYNC_CURRENT_DEFAULTS',
  'SET_STOCK',
  'COPY_LISTING',
  'SET_CATEGORY',
  'SET_SHIPPING',
  'SET_SHIPPING_METHOD',
  'START_LISTING',
  'TRASH',
  'SET_TAGS_AND_MEMO',
  'ADOPT_SUGGESTED_CATEGORY',
  'SET_APPARENT_STOCK_ALLOCATION',
  'RESTORE_FROM_TRASH',
  'DELETE_FROM_TRASH',
]);

const bulkOperationItemRecord = z.object({
  bulkOperationItemId: z.int(),
  productId: z.int().nullable(),
  targetName: z.string(),
  /** DONE has the state of its tasks, as long as some are left. */
  outcome: z
    .enum(['PENDING', 'DONE', 'FAILED', 'DECLINED', 'ABORTED', 'SUPERSEDED'])
    .default('PENDING'),
  reason: z.string().nullable().default(null),
  errorNumber: z.string().nullable().default(null),
  /** Those that it waits for: listing tasks, import requests, comment tasks, pages. */
  taskIds: z.array(z.int()).default([]),
  sentAt: z.iso.datetime().nullable().default(null),
  /** Chosen by the seller, who does not use them. */
  excludedPlatformCodes: z.array(platformCode).default([]),
  /** Chosen by the seller, and left out because a setting or the login is missing. */
  unreadyPlatformCodes: z.array(platformCode).default([]),
  /** Of an import. */
  listing: z
    .object({ platformAccountId: z.int(), externalItemId: z.string() })
    .nullable()
    .default(null),
});

const bulkOperationRecord = z.object({
  bulkOperationId: z.int(),
  kind: bulkOperationKind,
  parameters: z.record(z.string(), z.json()).default({}),
  createdAt: z.iso.datetime(),
  wasAborted: z.boolean().default(false),
  /** The seller's answer after it had stopped. */
  continuedAt: z.iso.datetime().nullable().default(null),
  items: z.array(bulkOperationItemRecord),
});

export type BulkOperation = z.infer<typeof bulkOperationRecord>;
export type BulkOperationItem = z.infer<typeof bulkOperationItemRecord>;

export const bulkOperationsOf = sellerPart(
  'bulkOperations',
  z.object({ operations: z.array(bulkOperationRecord).default([]) }),
);

/** What was ordered in bulk. */
export function bulkTaskIdsOf(seller: SellerState): ReadonlySet<number> {
  const { operations } = bulkOperationsOf(seller);
  return new Set(operations.flatMap(({ items }) => items.flatMap(({ taskIds }) => taskIds)));
}

export type NewBulkOperationItem = Omit<
  z.input<typeof bulkOperationItemRecord>,
  'bulkOperationItemId'
>;

type NewBulkOperation = Pick<z.input<typeof bulkOperationRecord>, 'kind' | 'parameters'> & {
  readonly creatingRequestId: string;
  /** Called once only: does what needs no marketplace, and tells what came of it. */
  readonly items: () => readonly NewBulkOperationItem[];
};

type Surroundings = {
  readonly now: Date;
  readonly seller: SellerState;
  readonly state: ServerState;
};

/** Whether a bulk operation has yet to change the product. */
export function isWaitingInBulkOperation(seller: SellerState, productId: number): boolean {
  return bulkOperationsOf(seller).operations.some(({ items }) =>
    items.some((one) => one.outcome === 'PENDING' && one.productId === productId),
  );
}

/** A price that the seller sets on the product itself holds: waiting bulk operations leave it alone. */
export function letPricesHold(surroundings: Surroundings, product: Product): void {
  const { productId } = product;
  const isIt = (one: BulkOperationItem) => one.outcome === 'PENDING' && one.productId === productId;
  const { operations } = bulkOperationsOf(surroundings.seller);
  for (const operation of operations.filter(({ items }) => items.some(isIt))) {
    for (const item of operation.items.filter(isIt)) item.outcome = 'SUPERSEDED';
    tellOfEnd(surroundings, operation);
  }
}

/** Once the main PC has nothing left to send. */
export function tellOfEnd(surroundings: Surroundings, operation: BulkOperation): void {
  const { bulkOperationId, items } = operation;
  if (items.some(({ outcome }) => outcome === 'PENDING')) return;
  notify(surroundings, {
    kind: 'BULK_FINISHED',
    // The marketplaces may take a while longer.
    title: '一括操作を送り終えました',
    bodyTexts: [contentTextOf(operation), 'フリマには順に反映されます。'],
    answerSubject: { subjectKind: 'BULK_OPERATION', subjectId: bulkOperationId },
  });
}

/** Tells one operation's notifications from another's. */
export const contentTextOf = ({ items, kind }: BulkOperation): string =>
  `${BULK_OPERATION_BAND_GUIDES[kind].sentenceLabel}（${items.length} 件）`;

/** Fails items whose listing tasks go with a given-up account. Without their tasks they would count as done. */
export function failItemsWaitingFor(seller: SellerState, listingTaskIds: readonly number[]): void {
  const isWaiting = ({ outcome, taskIds }: BulkOperationItem) =>
    outcome === 'DONE' && taskIds.some((id) => listingTaskIds.includes(id));
  const { operations } = bulkOperationsOf(seller);
  for (const item of operations.flatMap(({ items }) => items.filter(isWaiting))) {
    item.outcome = 'FAILED';
    item.reason = 'PLATFORM_ACCOUNT_RELEASED';
    item.errorNumber = 'E-PLATFORMACCOUNT-102';
  }
}

/** These pages are to sell on before they have ended, and whatever ends them later is another change. */
export function takeBackWithdrawals(seller: SellerState, listingPageIds: readonly number[]): void {
  const withdrawals = bulkOperationsOf(seller).operations.filter(
    ({ kind }) => kind === 'WITHDRAW' || kind === 'TRASH',
  );
  for (const item of withdrawals.flatMap(({ items }) => items)) {
    if (!item.taskIds.some((id) => listingPageIds.includes(id))) continue;
    item.taskIds = item.taskIds.filter((id) => !listingPageIds.includes(id));
    if (item.outcome === 'DONE' && item.taskIds.length === 0) item.outcome = 'SUPERSEDED';
  }
}

/** The same request once more gets the operation that it has started. */
export function startBulkOperation(
  { now, seller, state }: Surroundings,
  { creatingRequestId, items, kind, parameters }: NewBulkOperation,
): { readonly bulkOperationId: number; readonly isAlreadyStarted: boolean } {
  const { isAlreadyStarted, startedId } = startOnce(seller, creatingRequestId, () => {
    const operation = bulkOperationRecord.parse({
      bulkOperationId: newId(state),
      kind,
      parameters,
      createdAt: now.toISOString(),
      items: items().map((item) => ({ ...item, bulkOperationItemId: newId(state) })),
    });
    bulkOperationsOf(seller).operations.push(operation);
    return operation.bulkOperationId;
  });
  return { bulkOperationId: startedId, isAlreadyStarted };
}
