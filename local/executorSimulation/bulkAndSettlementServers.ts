import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  BulkOperationItemSendingAnswerKind,
  PendingBulkOperationItemsReadingKind,
  ProductPriceReadingKind,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { SettlementImportReportAnswerKind } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import { SettlementOrderedDateReportAnswerKind } from '#executor/jobs/settlementImport/settlementOrderedDateReading.ts';
import type { ExecutorPorts, SettlementShown } from './executorPorts.ts';
import { SimulatedBulkPriceChanges } from './simulatedBulkPriceChanges.ts';

export function bulkOperationServersOf({
  server,
}: ExecutorPorts): Pick<
  JobExecutorPorts,
  'bulkOperationItemSendingServer' | 'bulkOperationProgressServer' | 'productPriceReading'
> {
  return {
    bulkOperationProgressServer: {
      readRunningBulkOperations: async () => {
        const runningBulkOperations = await server.readRunningBulkOperations();
        return runningBulkOperations ? { isRead: true, runningBulkOperations } : { isRead: false };
      },
      readPendingBulkOperationItems: async (bulkOperationId) => {
        const pendingItems = await server.readPendingBulkItems(bulkOperationId);
        if (!pendingItems) return { kind: PendingBulkOperationItemsReadingKind.NOT_READ };
        return {
          kind: PendingBulkOperationItemsReadingKind.READ,
          isFinished: pendingItems.length === 0,
          operationKind: BulkOperationKind.SET_PRICE,
          operationParameters: SimulatedBulkPriceChanges.parameters,
          pendingItems,
        };
      },
    },
    productPriceReading: {
      readProductPrices: async (productId) => {
        const reading = await server.readProductPrice(productId);
        if (!reading) return { kind: ProductPriceReadingKind.NOT_READ };
        if (reading.price === null) return { kind: ProductPriceReadingKind.ABSENT };
        const productPriceFacts = { basePrice: reading.price, variations: [], listingSwitches: [] };
        return { kind: ProductPriceReadingKind.READ, productPriceFacts };
      },
    },
    bulkOperationItemSendingServer: {
      sendBulkOperationItem: async (item) =>
        (await server.sendBulkItem(item)) ?? {
          kind: BulkOperationItemSendingAnswerKind.NOT_DELIVERED,
        },
    },
  };
}

export function settlementServerOf({
  clock,
  server,
  wait,
}: ExecutorPorts): Pick<JobExecutorPorts, 'settlementImportServer' | 'settlementImportWait'> {
  return {
    settlementImportWait: wait,
    settlementImportServer: {
      readSettlementImportHistories: async () => {
        const historiesOfPlatforms = await server.readSettlementHistories();
        return historiesOfPlatforms
          ? { isDelivered: true, historiesOfPlatforms }
          : { isDelivered: false };
      },
      reportSettlementImport: async ({ platformAccountId, sourceRead }) => {
        const taken = await server.reportSettlements(
          platformAccountId,
          sourceRead.sourceSettlements as readonly SettlementShown[], // from the simulated adapter
          sourceRead.readPeriod.periodTo,
        );
        if (!taken) return { kind: SettlementImportReportAnswerKind.NOT_DELIVERED };
        const tally = {
          savedCount: taken.savedCount,
          alreadySavedCount: 0,
          excludedCount: 0,
          rejectedCount: 0,
          conflictingSettlementCount: 0,
        };
        return { kind: SettlementImportReportAnswerKind.ACCEPTED, tally, fetchedAt: clock.now() };
      },
      reportSettlementOrderedDates: async () => ({
        kind: SettlementOrderedDateReportAnswerKind.NOT_DELIVERED,
      }),
    },
  };
}
