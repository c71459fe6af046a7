import { declinedReasonTextOf } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import type {
  BulkOperationParameters,
  BulkOperationTargets,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  type BulkItemsPlan,
  type WaitingProducts,
  waitingProductsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import {
  BulkTargetSelectionKind,
  StartableBulkOperationKind,
} from '#screens/catalogue/productList/productListEnums.ts';
import { EVERY_PRODUCT_QUERY } from '#screens/catalogue/productList/productListQuery.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import type {
  InitialPriceAdjustment,
  InitialPriceApplicationProduct,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  BasePriceChangeKind,
  PlatformPriceChangeKind,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import type { InitialPriceLine } from './priceSection.ts';

/** An adjustment that the seller has just changed. */
export type SavedInitialPriceAdjustment = {
  /** The line as it was before the change. */
  readonly line: InitialPriceLine;
  readonly adjustment: InitialPriceAdjustment | null;
  readonly previousAdjustment: InitialPriceAdjustment | null;
};

/** What the adjustment would do to the products that exist already. */
export type InitialPriceApplicationReading = {
  readonly itemsPlan: BulkItemsPlan;
  readonly applicationProducts: readonly InitialPriceApplicationProduct[];
};

export type InitialPriceApplicationProductLine = {
  readonly productId: number;
  readonly productName: string;
  readonly isChosen: boolean;
  readonly mark: { readonly label: string; readonly explanation: string } | null;
};

export type InitialPriceApplicationView = {
  readonly title: string;
  readonly description: string;
  readonly countText: string;
  /** Null when no price would change. */
  readonly listedPageText: string | null;
  readonly productLines: readonly InitialPriceApplicationProductLine[];
  readonly declinedLines: readonly string[];
  readonly waitingProducts: WaitingProducts | null;
  readonly applyLabel: string;
  readonly isApplyDisabled: boolean;
  readonly skipLabel: string;
};

export type InitialPriceApplicationRequest = BulkOperationTargets;

export const INITIAL_PRICE_APPLICATION_TITLE = '今ある商品にも当てますか？';
export const INITIAL_PRICE_APPLICATION_SKIP_LABEL = 'これから作る商品だけ';

export const INITIAL_PRICE_APPLICATION_CONDITIONS = EVERY_PRODUCT_QUERY.conditions;

export function initialPriceApplicationChangeOf(
  platformCode: string,
  adjustment: InitialPriceAdjustment | null,
): Pick<SetPriceParameters, 'basePriceChange' | 'platformPriceChanges'> {
  return {
    basePriceChange: { kind: BasePriceChangeKind.UNCHANGED, amount: null, adjustment: null },
    platformPriceChanges: {
      [platformCode]: adjustment
        ? { kind: PlatformPriceChangeKind.ADJUST_FROM_BASE, adjustment }
        : { kind: PlatformPriceChangeKind.CLEAR, adjustment: null },
    },
  };
}

/** Without product ids, for all products. */
export function initialPriceApplicationRequestOf(
  { line, adjustment }: SavedInitialPriceAdjustment,
  productIds?: readonly number[],
): InitialPriceApplicationRequest {
  return {
    operationParameters: {
      kind: StartableBulkOperationKind.SET_PRICE,
      ...initialPriceApplicationChangeOf(line.platformCode, adjustment),
    },
    productListQuery: {
      conditions: INITIAL_PRICE_APPLICATION_CONDITIONS,
      sort: INITIAL_PRODUCT_LIST_SCREEN_STATE.sort,
    },
    targetProducts: productIds
      ? { kind: BulkTargetSelectionKind.SELECTED, productIds }
      : { kind: BulkTargetSelectionKind.ALL_MATCHING },
  };
}

/** The products whose price would change. At first all of them are chosen. */
export function initialChosenProductIdsOf(
  { items }: Pick<BulkItemsPlan, 'items'>,
  applicationProducts: readonly InitialPriceApplicationProduct[],
): readonly number[] {
  const unchangedIds = new Set(
    applicationProducts
      .filter(({ isFinalPriceChanged }) => !isFinalPriceChanged)
      .map(({ productId }) => productId),
  );
  return items
    .filter(
      ({ productId, declinedReason }) => declinedReason === null && !unchangedIds.has(productId),
    )
    .map(({ productId }) => productId);
}

export function describeInitialPriceApplication({
  platformName,
  adjustmentText,
  itemsPlan,
  applicationProducts,
  chosenProductIds,
}: InitialPriceApplicationReading & {
  readonly platformName: string;
  readonly adjustmentText: string;
  readonly chosenProductIds: ReadonlySet<number>;
}): InitialPriceApplicationView {
  const { items, productsWaitingInOtherBulkOperation } = itemsPlan;
  const changedIds = new Set(initialChosenProductIdsOf(itemsPlan, applicationProducts));
  const idsEnteredByHand = new Set(
    applicationProducts
      .filter((product) => product.hasPriceNotFollowingPreviousInitial)
      .map(({ productId }) => productId),
  );
  const productLines = items
    .filter(({ productId }) => changedIds.has(productId))
    .map(({ productId, targetName }) => ({
      productId,
      productName: targetName,
      isChosen: chosenProductIds.has(productId),
      mark: idsEnteredByHand.has(productId) ? NOT_FOLLOWING_MARK : null,
    }));
  const chosenCount = productLines.filter(({ isChosen }) => isChosen).length;
  const hasProducts = productLines.length > 0;
  return {
    title: INITIAL_PRICE_APPLICATION_TITLE,
    description: `${platformName}の価格の初期値を ${adjustmentText} に変えました。`,
    countText: hasProducts
      ? `今ある商品 ${items.length} 件のうち、印を付けた ${chosenCount} 件の${platformName}の価格が変わります。`
      : `今ある商品 ${items.length} 件のうち、${platformName}の価格が変わる商品はありません。`,
    listedPageText: hasProducts
      ? `出品中の商品は、${platformName}のページの価格も書き換えます。`
      : null,
    productLines,
    declinedLines: items.flatMap(({ targetName, declinedReason }) =>
      declinedReason === null ? [] : [`${targetName}: ${declinedReasonTextOf(declinedReason)}`],
    ),
    waitingProducts: waitingProductsOf(productsWaitingInOtherBulkOperation),
    applyLabel: `${chosenCount} 件に当てる`,
    isApplyDisabled: chosenCount === 0,
    skipLabel: INITIAL_PRICE_APPLICATION_SKIP_LABEL,
  };
}

type SetPriceParameters = Extract<
  BulkOperationParameters,
  { readonly kind: StartableBulkOperationKind.SET_PRICE }
>;

const NOT_FOLLOWING_MARK = {
  label: '前の初期値どおりでない',
  explanation: '手で入れた価格の可能性があります。変えない場合は印を外してください。',
};
