import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import type { WaitingProduct } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type {
  BulkItemsPlan,
  BulkItemsPlanItem,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { withdrawalExcludedListingSwitchOf } from '../product/withdrawalExclusionReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** Of the plan itself. */
export const itemsPlanOfBody: BodyReader<EveryFieldOf<BulkItemsPlan>> = (plan, reading) => ({
  items: objectsOf(reading, plan, 'items').map((item) => itemOf(item, reading)),
  productsWaitingInOtherBulkOperation: waitingProductsOfPlan(plan, reading),
  leftOutListingSwitches: objectsOf(reading, plan, 'left_out_listing_switches').map((one) =>
    withdrawalExcludedListingSwitchOf(one, reading),
  ),
  applicableItemCount: reading.integerOf(plan, 'applicable_item_count'),
});

/** Every plan for many products names them alike. */
export const waitingProductsOfPlan: BodyReader<readonly WaitingProduct[]> = (plan, reading) =>
  objectsOf(reading, plan, 'products_waiting_in_other_bulk_operation').map((product) => ({
    productId: reading.integerOf(product, 'product_id'),
    productName: reading.textOf(product, 'product_name'),
  }));

const itemOf: BodyReader<EveryFieldOf<BulkItemsPlanItem>> = (item, reading) => {
  const category = reading.ifPresent(item, 'adopted_category', reading.nullableObjectOf);
  return {
    productId: reading.integerOf(item, 'product_id'),
    targetName: reading.textOf(item, 'target_name'),
    declinedReason: reading.nullableChoiceOf(item, 'declined_reason', BulkTargetDeclineReason),
    errorNumber: reading.nullableTextOf(item, 'error_number'),
    adoptedCategory: category
      ? {
          categoryId: reading.textOf(category, 'category_id'),
          categoryPath:
            category.category_path === null ? null : reading.textListOf(category, 'category_path'),
        }
      : undefined,
  };
};
