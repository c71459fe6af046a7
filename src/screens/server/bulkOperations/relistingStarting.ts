import type { RelistingTargets } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  RelistExclusionReason,
  type RelistingPlan,
} from '#screens/catalogue/bulkOperations/relisting.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { askServer, type BodyReader, type ScreenServerPortParts } from '../screenServerPort.ts';
import { waitingProductsOfPlan } from './bulkItemsPlanReading.ts';
import { startedBulkOperationOf } from './bulkOperationStarting.ts';
import { targetProductsBodyOf } from './targetProductsBody.ts';

export function previewRelisting(parts: ScreenServerPortParts, targets: RelistingTargets) {
  return askServer(parts, {
    operationId: 'preview_relisting',
    post: 'api/bulk-operations/preview-relisting/',
    body: relistingBodyOf(targets),
    readDoneBody: relistingPlanOf,
  });
}

export function startRelisting(
  parts: ScreenServerPortParts,
  targets: RelistingTargets,
  creatingRequestId: string,
) {
  return askServer(parts, {
    operationId: 'start_relisting',
    post: 'api/bulk-operations/start-relisting/',
    body: { ...relistingBodyOf(targets), creating_request_id: creatingRequestId },
    readDoneBody: (body, reading) => ({
      ...startedBulkOperationOf(body, reading),
      relistingPlan: relistingPlanOf(body, reading),
    }),
    readRefusalDetails: (body, reading) => ({ relistingPlan: relistingPlanOf(body, reading) }),
  });
}

function relistingBodyOf({ platformCodes, ...targets }: RelistingTargets) {
  return { ...targetProductsBodyOf(targets), platform_codes: platformCodes };
}

const relistingPlanOf: BodyReader<EveryFieldOf<RelistingPlan> | null> = (body, reading) => {
  const plan = reading.nullableObjectOf(body, 'relisting_plan');
  return (
    plan && {
      items: objectsOf(reading, plan, 'items').map((item) => itemOf(item, reading)),
      productsWaitingInOtherBulkOperation: waitingProductsOfPlan(plan, reading),
      applicableItemCount: reading.integerOf(plan, 'applicable_item_count'),
      relistedPageCount: reading.integerOf(plan, 'relisted_page_count'),
    }
  );
};

const itemOf: BodyReader<EveryFieldOf<RelistingPlan['items'][number]>> = (item, reading) => ({
  productId: reading.integerOf(item, 'product_id'),
  targetName: reading.textOf(item, 'target_name'),
  declinedReason: reading.nullableChoiceOf(item, 'declined_reason', RelistExclusionReason),
  errorNumber: reading.nullableTextOf(item, 'error_number'),
  relistTargets: objectsOf(reading, item, 'relist_targets').map((target) => ({
    listingPageId: reading.integerOf(target, 'listing_page_id'),
    platformCode: reading.textOf(target, 'platform_code'),
    listingSwitchId: reading.nullableIntegerOf(target, 'listing_switch_id'),
    isRelisted: reading.booleanOf(target, 'is_relisted'),
    exclusionReason: reading.nullableChoiceOf(target, 'exclusion_reason', RelistExclusionReason),
    errorNumber: reading.nullableTextOf(target, 'error_number'),
    unmetExistenceConditions: reading.choiceListOf(
      target,
      'unmet_existence_conditions',
      UnmetExistenceCondition,
    ),
  })),
});
