import * as z from 'zod/mini';
import type { SetAsideResultGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { listOf, openChoice, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { BulkOperationScreenErrorNumber } from '../errors/bulkOperationScreenErrorNumber.ts';
import { sortInSellerOrder } from '../fields/sellerOrder.ts';
import { LISTING_FIELD_INPUTS_BY_PLATFORM } from '../listingFieldChoices/listingFieldInputs.ts';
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
import {
  NEEDS_SETTING_REASON_GUIDES,
  type NeedsSettingDestination,
  NeedsSettingReason,
  UNKNOWN_NEEDS_SETTING_GUIDE,
} from '../product/needsSettingReasons.ts';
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
      /** Of the marketplaces on which nothing else keeps the product from being listed, though others may take it. */
      missingSettings: z.nullish(
        listOf(
          record({
            platformCode: z.string(),
            needsSettingReasons: listOf(openChoice(NeedsSettingReason)),
            missingListingFields: listOf(z.string()),
          }),
        ),
      ),
      /** The category that would go in. */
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
type MissingSettings = NonNullable<BulkItemsPlanItem['missingSettings']>[number];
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
  /** Marketplaces that can't take a product which is listed on others. */
  readonly unreadyPlatformGroups: readonly SetAsideResultGroup[];
  readonly waitingProducts: WaitingProducts | null;
};

export function confirmationOfItemsPlan(
  { items, leftOutListingSwitches, productsWaitingInOtherBulkOperation }: BulkItemsPlan,
  platforms: readonly NamedPlatform[],
  /** What the seller can do about a reason. */
  adviceByReason: Partial<Record<string, string>> = {},
): ItemsPlanConfirmation {
  return {
    resultSummary: summaryOfPlanItems(items, (reason, { missingSettings }) =>
      missingSettings?.length
        ? missingSettingsTextOf(reason, missingSettings, platforms)
        : declinedReasonTextOf(reason) + (adviceByReason[reason] ?? ''),
    ),
    leftOutSwitchGroups: leftOutSwitchGroupsOf(leftOutListingSwitches, platforms),
    unreadyPlatformGroups: unreadyPlatformGroupsOf(items, platforms),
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
    // Nothing has gone wrong: a number would look like it.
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
 * What a start may name. Of the other products the seller has read that they stay as they are, even if the
 * server could change them by now.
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

/** The one product whose own settings the seller has to mend before it can be listed, or listed elsewhere too. */
export function productToOpenOf(
  items: readonly BulkItemsPlanItem[],
  { notice, targetNames }: ExclusionReasonGroup,
): number | null {
  if (targetNames.length !== 1) return null;
  const [item, ...others] = items.filter(
    ({ declinedReason, errorNumber, missingSettings, targetName }) =>
      (declinedReason === BulkTargetDeclineReason.NO_PLATFORM_TO_SELL || missingSettings?.length) &&
      errorNumber === notice.errorNumber &&
      targetName === targetNames[0],
  );
  return item && others.length === 0 ? item.productId : null;
}

/** Where the seller fills in what it lacks. */
export function destinationOfMissingSettings({
  missingSettings,
}: BulkItemsPlanItem): NeedsSettingDestination | null {
  const [first] = missingSettings ?? [];
  const [reason] = first?.needsSettingReasons ?? [];
  return first && reason
    ? {
        kind: NEEDS_SETTING_REASON_GUIDES[reason].destinationKind,
        platformCode: first.platformCode,
      }
    : null;
}

function missingSettingsTextOf(
  declinedReason: string,
  missingSettings: readonly MissingSettings[],
  platforms: readonly NamedPlatform[],
): string {
  const places = missingPlaceTextsOf(missingSettings, platforms);
  const reasonText =
    declinedReason === BulkTargetDeclineReason.PRODUCT_ON_SALE
      ? '出品中の商品です。ほかのフリマに出品するには'
      : '選んだフリマのどれにも出品できません。';
  return `${reasonText}設定が要ります: ${places.join('、')}`;
}

/** Most marketplaces lack the same, which is said once. */
function missingPlaceTextsOf(
  missingSettings: readonly MissingSettings[],
  platforms: readonly NamedPlatform[],
): readonly string[] {
  const missing = missingSettings.flatMap((one) =>
    missingNamesOf(one).map((name) => ({
      name,
      platformName: platformNameOf(one.platformCode, platforms),
    })),
  );
  const places = [...Map.groupBy(missing, ({ name }) => name)].map(([name, group]) => ({
    name,
    platformNames: group.map(({ platformName }) => platformName).join('・'),
  }));
  return [...Map.groupBy(places, ({ platformNames }) => platformNames)].map(
    ([platformNames, group]) =>
      `${platformNames}は${group.map(({ name }) => `「${name}」`).join('')}`,
  );
}

function unreadyPlatformGroupsOf(
  items: readonly BulkItemsPlanItem[],
  platforms: readonly NamedPlatform[],
): readonly SetAsideResultGroup[] {
  const unready = items
    .filter(({ declinedReason }) => declinedReason === null)
    .flatMap(({ missingSettings, targetName }) =>
      (missingSettings ?? []).map((one) => ({
        text: `設定が要ります: ${missingPlaceTextsOf([one], platforms).join('、')}`,
        targetName,
      })),
    );
  return [...Map.groupBy(unready, ({ text }) => text)].map(([text, group]) => ({
    notice: { text, errorNumber: '' },
    count: group.length,
    names: group.map(({ targetName }) => targetName),
  }));
}

function missingNamesOf({
  missingListingFields,
  needsSettingReasons,
  platformCode,
}: MissingSettings): readonly string[] {
  const fieldNames = (LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [])
    .filter(({ fieldName }) => missingListingFields.includes(fieldName))
    .map(({ label }) => label);
  const names = needsSettingReasons.flatMap((reason) => {
    if (reason === null) return UNKNOWN_NEEDS_SETTING_GUIDE.itemName;
    return reason === NeedsSettingReason.REQUIRED_LISTING_FIELD_MISSING && fieldNames.length > 0
      ? fieldNames
      : NEEDS_SETTING_REASON_GUIDES[reason].itemName;
  });
  // Nothing else is told of variations on one page.
  return names.length > 0 ? [...new Set(names)] : ['種類名'];
}

/** Products, and single listings of the others. */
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
