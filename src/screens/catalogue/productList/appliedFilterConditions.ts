import type { PlatformListingCondition, ProductStockCondition } from './productListConditions.ts';
import { type ProductListQueryFacts, productListQueryOf } from './productListQuery.ts';

export enum FilterConditionKind {
  NEEDS_ATTENTION = 'NEEDS_ATTENTION',
  PLATFORM = 'PLATFORM',
  LOWEST_PRICE = 'LOWEST_PRICE',
  HIGHEST_PRICE = 'HIGHEST_PRICE',
  TAG = 'TAG',
  STOCK = 'STOCK',
  LIKE_COUNT = 'LIKE_COUNT',
}

export type AppliedFilterCondition =
  | { readonly kind: FilterConditionKind.NEEDS_ATTENTION }
  | {
      readonly kind: FilterConditionKind.PLATFORM;
      readonly platformCode: string;
      readonly condition: PlatformListingCondition;
    }
  | {
      readonly kind: FilterConditionKind.LOWEST_PRICE | FilterConditionKind.HIGHEST_PRICE;
      /** In yen. */
      readonly price: number;
    }
  | {
      readonly kind: FilterConditionKind.TAG;
      readonly tagId: number;
      /** Null until the tags are read. */
      readonly tagName: string | null;
    }
  | { readonly kind: FilterConditionKind.STOCK; readonly stockCondition: ProductStockCondition }
  | { readonly kind: FilterConditionKind.LIKE_COUNT; readonly minimumLikeCount: number };

/** Only those that decide what is read now, marketplaces in the order of the facts. */
export function appliedFilterConditionsOf(
  state: Parameters<typeof productListQueryOf>[0],
  facts: ProductListQueryFacts,
): readonly AppliedFilterCondition[] {
  const { conditions } = productListQueryOf(state, facts);
  const { platformConditions, priceFilter, tagId, stockCondition, minimumLikeCount } = conditions;
  return [
    ...(conditions.needsAttention ? [{ kind: FilterConditionKind.NEEDS_ATTENTION } as const] : []),
    ...facts.selectedPlatformCodes.flatMap((platformCode) => {
      const condition = platformConditions[platformCode];
      return condition
        ? [{ kind: FilterConditionKind.PLATFORM, platformCode, condition } as const]
        : [];
    }),
    ...conditionOf(priceFilter?.lowestPrice, (price) => ({
      kind: FilterConditionKind.LOWEST_PRICE,
      price,
    })),
    ...conditionOf(priceFilter?.highestPrice, (price) => ({
      kind: FilterConditionKind.HIGHEST_PRICE,
      price,
    })),
    ...conditionOf(tagId, (id) => ({
      kind: FilterConditionKind.TAG,
      tagId: id,
      tagName: facts.tags?.find((tag) => tag.tagId === id)?.name ?? null,
    })),
    ...conditionOf(stockCondition, (condition) => ({
      kind: FilterConditionKind.STOCK,
      stockCondition: condition,
    })),
    ...conditionOf(minimumLikeCount, (count) => ({
      kind: FilterConditionKind.LIKE_COUNT,
      minimumLikeCount: count,
    })),
  ];
}

function conditionOf<Value>(
  value: Value | null | undefined,
  describe: (value: Value) => AppliedFilterCondition,
): readonly AppliedFilterCondition[] {
  return value === null || value === undefined ? [] : [describe(value)];
}
