import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type {
  BulkHistoryRecord,
  BulkOperationItem,
  BulkOperationItemsPage,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import type { BulkHistoryScreenPorts } from './createBulkHistoryScreenPorts.ts';
import type { BulkOperationDetailScreenPorts } from './detail/createBulkOperationDetailScreenPorts.ts';

// For samples and tests.

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

export const doneOf = <DoneBody>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;

/** As many minutes old as its id says, and finished. */
export function sampleBulkOperationOf(
  id: number,
  changes: Partial<BulkHistoryRecord> = {},
): BulkHistoryRecord {
  const createdAt = new Date(Date.UTC(2026, 2, 10, 3, -id));
  return {
    bulkOperationId: String(id),
    operationKind: BulkOperationKind.SET_PRICE,
    createdAt,
    finishedAt: createdAt,
    wasAborted: false,
    totalItemCount: 12,
    decidedItemCount: 12,
    isAwaitingResumeAnswer: false,
    excludedPlatformCounts: [],
    declinedReasonCounts: [],
    itemCountByState: sampleItemCountsOf({ SUCCEEDED: 12 }),
    ...changes,
  };
}

type ItemCounts = Record<BulkOperationItemState, number>;

export function sampleItemCountsOf(counts: Partial<ItemCounts>): ItemCounts {
  const none = Object.fromEntries(
    Object.values(BulkOperationItemState).map((state) => [state, 0]),
  ) as ItemCounts; // one for each state
  return { ...none, ...counts };
}

export function sampleBulkHistoryPorts(
  operations: readonly BulkHistoryRecord[],
  script: Partial<BulkHistoryScreenPorts['serverPort']> = {},
): BulkHistoryScreenPorts {
  return {
    thisDeviceId: 'this-pc',
    serverPort: createScriptedScreenPort<BulkHistoryScreenPorts['serverPort']>({
      readBulkOperationHistory: async (offset, limit) =>
        doneOf({
          bulkOperations: operations.slice(offset, offset + limit),
          totalCount: operations.length,
        }),
      ...script,
    }),
  };
}

export function sampleItemOf(
  id: number,
  state: string,
  changes: Partial<BulkOperationItem> = {},
): BulkOperationItem {
  return {
    bulkOperationItemId: String(id),
    productId: id,
    targetName: `商品 ${id}`,
    state,
    worstOutcome: null,
    worstOutcomeReason: null,
    errorNumber: null,
    ...changes,
  };
}

export function sampleFailedItemOf(
  id: number,
  changes: Partial<BulkOperationItem> = {},
): BulkOperationItem {
  return sampleItemOf(id, BulkOperationItemState.FAILED, {
    worstOutcome: BulkOperationItemState.FAILED,
    worstOutcomeReason: 'PLATFORM_FAILURE',
    errorNumber: 'E-PLATFORM-001',
    ...changes,
  });
}

/** The server pages the items, and lets failed ones be sent again. */
export function sampleBulkOperationDetailPorts(
  items: readonly BulkOperationItem[],
  script: Partial<BulkOperationDetailScreenPorts['serverPort']> = {},
): BulkOperationDetailScreenPorts {
  const failed = items.filter(({ state }) => state === BulkOperationItemState.FAILED);
  const failedProductIds = failed.flatMap(({ productId }) => productId ?? []);
  const readBulkOperationItems = async (
    bulkOperationId: string,
    offset: number,
    limit: number,
    isOnlyFailed: boolean,
  ): Promise<ServerAnswer<BulkOperationItemsPage>> => {
    const read = isOnlyFailed ? failed : items;
    return doneOf({
      bulkOperationId,
      operationKind: BulkOperationKind.START_LISTING,
      operationKindText: BulkOperationKind.START_LISTING,
      createdAt: new Date('2026-03-10T02:00:00Z'),
      items: read.slice(offset, offset + limit),
      totalCount: read.length,
      failedItemCount: failed.length,
      operationParameters: { platform_codes: ['RAKUMA'], first_scheduled_at: null },
      failedProductIds,
      canResendFailedItems: failed.length > 0,
    });
  };
  const previewFailedItemsResend: BulkOperationDetailScreenPorts['serverPort']['previewFailedItemsResend'] =
    async () =>
      doneOf({
        itemsPlan: {
          items: failed.map(({ productId, targetName }) => ({
            productId: productId ?? 0,
            targetName,
            declinedReason: null,
            errorNumber: null,
          })),
          productsWaitingInOtherBulkOperation: [],
          leftOutListingSwitches: [],
          applicableItemCount: failed.length,
        },
      });
  return {
    serverPort: createScriptedScreenPort<BulkOperationDetailScreenPorts['serverPort']>({
      readBulkOperationItems,
      previewFailedItemsResend,
      ...script,
    }),
  };
}
