import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type { ExcludedPlatformCount } from '#screens/catalogue/bands/excludedPlatforms.ts';
import type { BulkHistoryRecord } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import {
  type ItemStateCounts,
  OTHER_ITEM_STATES_IN_SUMMARY_ORDER,
} from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** Null for a kind that this version does not know. */
export const operationKindOf: BodyReader<BulkOperationKind | null> = (operation, reading) =>
  reading.openChoiceOf(operation, 'operation_kind', BulkOperationKind);

export const excludedPlatformCountsOf: BodyReader<readonly ExcludedPlatformCount[]> = (
  operation,
  reading,
) => {
  const name = 'excluded_platform_counts';
  if (operation[name] === undefined) return [];
  return objectsOf(reading, operation, name).map((count) => ({
    platformCode: reading.textOf(count, 'platform_code'),
    platformName: reading.textOf(count, 'platform_name'),
    sellRefusalReason: reading.textOf(count, 'sell_refusal_reason'),
    itemCount: reading.integerOf(count, 'item_count'),
  }));
};

export const declinedReasonCountsOf: BodyReader<BulkHistoryRecord['declinedReasonCounts']> = (
  operation,
  reading,
) => {
  const name = 'declined_reason_counts';
  if (operation[name] === undefined) return [];
  return objectsOf(reading, operation, name).map((count) => ({
    reason: reading.textOf(count, 'reason'),
    itemCount: reading.integerOf(count, 'item_count'),
  }));
};

/** Empty where the server tells no counts. */
export const itemStateCountsPartOf: BodyReader<{ readonly itemStateCounts?: ItemStateCounts }> = (
  operation,
  reading,
) => {
  const name = 'item_count_by_state';
  if (operation[name] === undefined) return {};
  const counts = reading.objectOf(operation[name], name);
  const otherStateCounts = Object.fromEntries(
    OTHER_ITEM_STATES_IN_SUMMARY_ORDER.map((state) => [state, reading.integerOf(counts, state)]),
  ) as ItemStateCounts['otherStateCounts']; // one for each of these states
  return {
    itemStateCounts: {
      succeededCount: reading.integerOf(counts, 'SUCCEEDED'),
      failedCount: reading.integerOf(counts, 'FAILED'),
      otherStateCounts,
    },
  };
};
