import * as z from 'zod/mini';
import type { SetAsideResultGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { BulkOperationScreenErrorNumber } from '../errors/bulkOperationScreenErrorNumber.ts';
import { sortInSellerOrder } from '../fields/sellerOrder.ts';
import {
  type ExclusionReasonGroup,
  exclusionErrorNumberOf,
  type OperationResultSummary,
  reasonTextOf,
  summarizeOperationResults,
  WITHDRAWAL_EXCLUSION_REASONS_IN_ORDER,
  WITHDRAWAL_EXCLUSION_TEXTS,
  withdrawalExcludedListingSwitch,
} from '../notices/operationResultPolicy.ts';
import { type NamedPlatform, platformNameOf } from '../platforms/platformNames.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import { BulkTargetDeclineReason, declinedReasonTextOf } from './bulkDeclineReasons.ts';
import {
  type NamedProduct,
  PLAN,
  type ProductsPlan,
  planItemShapeOf,
} from './bulkOperationRecords.ts';

/** What the server would do with each product. */
export const bulkItemsPlan = record({
  ...PLAN,
  items: listOf(
    record({
      ...planItemShapeOf(BulkTargetDeclineReason),
      /** The category that the product would get. */
      adoptedCategory: z.nullish(
        record({ categoryId: z.string(), categoryPath: z.nullable(listOf(z.string())) }),
      ),
    }),
  ),
  /** Listings that a withdrawal leaves out. */
  leftOutListingSwitches: listOf(withdrawalExcludedListingSwitch),
});

export type BulkItemsPlan = RecordOf<typeof bulkItemsPlan>;
export type BulkItemsPlanItem = BulkItemsPlan['items'][number];
type LeftOutListingSwitch = BulkItemsPlan['leftOutListingSwitches'][number];

type PlanItem = {
  readonly targetName: string;
  /** Null when the operation applies. */
  readonly declinedReason: string | null;
  readonly errorNumber: string | null;
};

export type LeftOutSwitchGroup = {
  readonly notice: CustomerNotice;
  /** How many listings on which marketplace. */
  readonly platformLines: readonly string[];
  readonly listingSwitchCount: number;
};

export type WaitingProducts = {
  readonly notice: CustomerNotice;
  readonly productNames: readonly string[];
};

export type ItemsPlanConfirmation = {
  readonly resultSummary: OperationResultSummary;
  readonly leftOutSwitchGroups: readonly LeftOutSwitchGroup[];
  readonly waitingProducts: WaitingProducts | null;
};

export function confirmationOfItemsPlan(
  { items, leftOutListingSwitches, productsWaitingInOtherBulkOperation }: BulkItemsPlan,
  platforms: readonly NamedPlatform[],
): ItemsPlanConfirmation {
  return {
    resultSummary: summaryOfPlanItems(items, declinedReasonTextOf),
    leftOutSwitchGroups: leftOutSwitchGroupsOf(leftOutListingSwitches, platforms),
    waitingProducts: waitingProductsOf(productsWaitingInOtherBulkOperation),
  };
}

/** Counts what a plan includes, and groups by its reason what it leaves out. */
export function summaryOfPlanItems<Item extends PlanItem>(
  items: readonly Item[],
  declinedTextOf: (declinedReason: string, item: Item) => string,
): OperationResultSummary {
  return summarizeOperationResults(
    items.map((item) => ({
      targetName: item.targetName,
      exclusion:
        item.declinedReason === null
          ? null
          : {
              reasonText: declinedTextOf(item.declinedReason, item),
              errorNumber: exclusionErrorNumberOf(item.errorNumber),
            },
    })),
  );
}

export function waitingProductsOf(products: readonly NamedProduct[]): WaitingProducts | null {
  if (products.length === 0) return null;
  const { customerGuide } = BulkOperationScreenErrorNumber.PRODUCT_WAITING_IN_OTHER_BULK_OPERATION;
  return {
    // An error number would look like a fault, and waiting is none.
    notice: { text: customerGuide, errorNumber: '' },
    productNames: products.map(({ productName }) => productName),
  };
}

export function setAsideGroupsOf(
  leftOutSwitchGroups: readonly LeftOutSwitchGroup[],
  waitingProducts: WaitingProducts | null,
): {
  readonly productGroups: readonly SetAsideResultGroup[];
  readonly listingGroups: readonly SetAsideResultGroup[];
} {
  return {
    productGroups: waitingProducts
      ? [
          {
            notice: waitingProducts.notice,
            count: waitingProducts.productNames.length,
            names: waitingProducts.productNames,
          },
        ]
      : [],
    listingGroups: leftOutSwitchGroups.map(({ notice, listingSwitchCount, platformLines }) => ({
      notice,
      count: listingSwitchCount,
      names: platformLines,
    })),
  };
}

/**
 * The products that a start may name. The seller has read that all others stay as they are, even if
 * the server could change them by now.
 */
export function promisedProductIdsOf(
  { items }: Pick<ProductsPlan, 'items'>,
  uncheckedProductIds: readonly number[] = [],
): readonly number[] {
  const uncheckedIds = new Set(uncheckedProductIds);
  return items
    .filter(
      ({ declinedReason, productId }) => declinedReason === null && !uncheckedIds.has(productId),
    )
    .map(({ productId }) => productId);
}

/** Whether the server, with a later plan, leaves out what an earlier one did not. */
export function leavesOutMoreThan(later: ProductsPlan, earlier: ProductsPlan): boolean {
  const leftOutBefore = new Set(leftOutIdentitiesOf(earlier));
  return leftOutIdentitiesOf(later).some((identity) => !leftOutBefore.has(identity));
}

/** The one product whose own settings the seller has to mend before it can be listed. */
export function productToOpenOf(
  items: readonly BulkItemsPlanItem[],
  { notice, targetNames }: ExclusionReasonGroup,
): number | null {
  if (targetNames.length !== 1) return null;
  const [item, ...others] = items.filter(
    ({ declinedReason, errorNumber, targetName }) =>
      declinedReason === BulkTargetDeclineReason.NO_PLATFORM_TO_SELL &&
      errorNumber === notice.errorNumber &&
      targetName === targetNames[0],
  );
  return item && others.length === 0 ? item.productId : null;
}

/** Left out are whole products, and single listings of other products. */
function leftOutIdentitiesOf({
  items,
  leftOutListingSwitches = [],
  productsWaitingInOtherBulkOperation,
}: ProductsPlan): readonly string[] {
  const products = [
    ...items.filter(({ declinedReason }) => declinedReason !== null),
    ...productsWaitingInOtherBulkOperation,
  ];
  const pages = items.flatMap(({ relistTargets = [] }) =>
    relistTargets.filter(({ isRelisted }) => !isRelisted),
  );
  return [
    ...products.map(({ productId }) => `product ${productId}`),
    ...pages.map(({ listingPageId }) => `page ${listingPageId}`),
    ...leftOutListingSwitches.map(({ listingSwitchId }) => `switch ${listingSwitchId}`),
  ];
}

function leftOutSwitchGroupsOf(
  listingSwitches: readonly LeftOutListingSwitch[],
  platforms: readonly NamedPlatform[],
): readonly LeftOutSwitchGroup[] {
  const reasons = new Set<string>([
    ...WITHDRAWAL_EXCLUSION_REASONS_IN_ORDER,
    ...listingSwitches.map(({ exclusionReason }) => exclusionReason),
  ]);
  return [...reasons].flatMap((reason) => {
    const group = listingSwitches.filter(({ exclusionReason }) => exclusionReason === reason);
    const [first] = group;
    if (!first) return [];
    return [
      {
        notice: {
          text: reasonTextOf(WITHDRAWAL_EXCLUSION_TEXTS, reason) ?? '処理しないものがあります。',
          errorNumber: first.errorNumber,
        },
        platformLines: platformLinesOf(group, platforms),
        listingSwitchCount: group.length,
      },
    ];
  });
}

function platformLinesOf(
  listingSwitches: readonly LeftOutListingSwitch[],
  platforms: readonly NamedPlatform[],
): readonly string[] {
  const countByCode = new Map<string, number>();
  for (const { platformCode } of listingSwitches) {
    countByCode.set(platformCode, (countByCode.get(platformCode) ?? 0) + 1);
  }
  const counts = [...countByCode].map(([platformCode, count]) => ({ platformCode, count }));
  return sortInSellerOrder(counts, platforms).map(
    ({ platformCode, count }) => `${platformNameOf(platformCode, platforms)} ${count} 件`,
  );
}
