import type {
  PriceChangeToSend,
  ProductPriceFacts,
} from '#shared/priceChange/priceChangeDecisions.ts';
import type { BulkOperationKind } from './bulkOperationKind.ts';

export type RunningBulkOperation = {
  readonly bulkOperationId: string;
  readonly operationKind: BulkOperationKind;
  readonly pendingItemCount: number;
  /** True where the main PC sends the items. The server does those of other operations itself. */
  readonly areItemsSentOneByOne: boolean;
  /** True until the seller has said whether the operation shall go on. */
  readonly isHeldForResumeAnswer: boolean;
};

export type PendingBulkOperationItem = {
  readonly bulkOperationItemId: string;
  readonly productId: string | null;
};

/** One whose sending broke. It is tried again later, and the others go on. */
export type RestingItem = {
  readonly bulkOperationId: string;
  readonly failureCount: number;
  readonly restsUntil: Date;
};

export enum PendingBulkOperationItemsReadingKind {
  READ = 'READ',
  ABSENT = 'ABSENT',
  NOT_READ = 'NOT_READ',
}

export type PendingBulkOperationItemsReading =
  | {
      readonly kind: PendingBulkOperationItemsReadingKind.READ;
      readonly isFinished: boolean;
      readonly operationKind: BulkOperationKind;
      /** As the server keeps them. */
      readonly operationParameters: Readonly<Record<string, unknown>>;
      readonly pendingItems: readonly PendingBulkOperationItem[];
    }
  | {
      readonly kind:
        | PendingBulkOperationItemsReadingKind.ABSENT
        | PendingBulkOperationItemsReadingKind.NOT_READ;
    };

export type BulkOperationItemToSend = {
  readonly bulkOperationItemId: string;
  readonly deviceId: string;
  readonly priceChange?: PriceChangeToSend;
};

export enum BulkOperationItemSendingAnswerKind {
  SENT = 'SENT',
  SKIPPED = 'SKIPPED',
  BULK_OPERATION_ENDED = 'BULK_OPERATION_ENDED',
  HELD_FOR_RESUME_ANSWER = 'HELD_FOR_RESUME_ANSWER',
  NOT_OPERATING_DEVICE = 'NOT_OPERATING_DEVICE',
  /** The next sending would be refused for the same reason. */
  REFUSED = 'REFUSED',
  PRICES_CHANGED_SINCE_READ = 'PRICES_CHANGED_SINCE_READ',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type BulkOperationItemSendingAnswer =
  | {
      readonly kind: BulkOperationItemSendingAnswerKind.REFUSED;
      readonly errorNumber: string;
    }
  | {
      readonly kind: Exclude<
        BulkOperationItemSendingAnswerKind,
        BulkOperationItemSendingAnswerKind.REFUSED
      >;
    };

export enum ProductPriceReadingKind {
  READ = 'READ',
  ABSENT = 'ABSENT',
  NOT_READ = 'NOT_READ',
}

export type ProductPriceReading =
  | {
      readonly kind: ProductPriceReadingKind.READ;
      readonly productPriceFacts: ProductPriceFacts;
    }
  | { readonly kind: ProductPriceReadingKind.ABSENT | ProductPriceReadingKind.NOT_READ };

export enum StepAfterItemSending {
  SEND_NEXT_ITEM = 'SEND_NEXT_ITEM',
  MOVE_TO_NEXT_BULK_OPERATION = 'MOVE_TO_NEXT_BULK_OPERATION',
  SET_ASIDE_BULK_OPERATION = 'SET_ASIDE_BULK_OPERATION',
  END_ROUND = 'END_ROUND',
  STOP_SENDING = 'STOP_SENDING',
}

/** What follows when a round has done with one operation. */
export enum BulkOperationRoundStep {
  CONTINUE_ROUND = 'CONTINUE_ROUND',
  END_ROUND = 'END_ROUND',
}

export const BULK_OPERATION_SENDING_ROUND_INTERVAL_MILLISECONDS = 15_000;
export const BULK_OPERATION_ITEM_SENDING_INTERVAL_MILLISECONDS = 1000;
export const PRICE_CHANGE_ATTEMPTS_PER_ITEM_IN_ROUND = 3;

export function bulkOperationsToSend(
  runningBulkOperations: readonly RunningBulkOperation[],
  setAsideBulkOperationIds: ReadonlySet<string>,
): readonly RunningBulkOperation[] {
  return runningBulkOperations.filter(
    (one) =>
      one.areItemsSentOneByOne &&
      one.pendingItemCount > 0 &&
      !one.isHeldForResumeAnswer &&
      !setAsideBulkOperationIds.has(one.bulkOperationId),
  );
}

/** Operations of which only resting items are left don't count: no update of Selvio waits for them. */
export function hasBulkOperationBeingSent(
  runningBulkOperations: readonly RunningBulkOperation[],
  setAsideBulkOperationIds: ReadonlySet<string>,
  restingItems: readonly RestingItem[],
): boolean {
  return bulkOperationsToSend(runningBulkOperations, setAsideBulkOperationIds).some(
    ({ bulkOperationId, pendingItemCount }) =>
      pendingItemCount >
      restingItems.filter((item) => item.bulkOperationId === bulkOperationId).length,
  );
}

/** In milliseconds. */
export function waitBeforeSendingItem(itemsSentInRound: number): number {
  return itemsSentInRound === 0 ? 0 : BULK_OPERATION_ITEM_SENDING_INTERVAL_MILLISECONDS;
}

export function stepAfterItemSending({
  kind,
}: BulkOperationItemSendingAnswer): StepAfterItemSending {
  switch (kind) {
    case BulkOperationItemSendingAnswerKind.SENT:
    case BulkOperationItemSendingAnswerKind.SKIPPED:
      return StepAfterItemSending.SEND_NEXT_ITEM;
    case BulkOperationItemSendingAnswerKind.BULK_OPERATION_ENDED:
    case BulkOperationItemSendingAnswerKind.HELD_FOR_RESUME_ANSWER:
      return StepAfterItemSending.MOVE_TO_NEXT_BULK_OPERATION;
    case BulkOperationItemSendingAnswerKind.REFUSED:
      return StepAfterItemSending.SET_ASIDE_BULK_OPERATION;
    case BulkOperationItemSendingAnswerKind.PRICES_CHANGED_SINCE_READ:
    case BulkOperationItemSendingAnswerKind.NOT_DELIVERED:
      return StepAfterItemSending.END_ROUND;
    case BulkOperationItemSendingAnswerKind.NOT_OPERATING_DEVICE:
      return StepAfterItemSending.STOP_SENDING;
  }
}

/** Attempts count from 1. */
export function shouldReadProductAndSendAgain(
  { kind }: BulkOperationItemSendingAnswer,
  attempt: number,
): boolean {
  return (
    kind === BulkOperationItemSendingAnswerKind.PRICES_CHANGED_SINCE_READ &&
    attempt < PRICE_CHANGE_ATTEMPTS_PER_ITEM_IN_ROUND
  );
}

export function isPriceChangeNotSettled(
  { kind }: BulkOperationItemSendingAnswer,
  attempt: number,
): boolean {
  return (
    kind === BulkOperationItemSendingAnswerKind.PRICES_CHANGED_SINCE_READ &&
    attempt >= PRICE_CHANGE_ATTEMPTS_PER_ITEM_IN_ROUND
  );
}
