import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import type { ProductListQuery } from '../productList/productListQuery.ts';

/** The products between which the seller steps on the product screen. It travels with the navigation. */
export type ProductSteppingOrder = {
  /** Each once. They may be a part of the whole order. */
  readonly productIds: readonly number[];
  /** Where the first of them stands in the whole order, from 1. */
  readonly firstPosition: number;
  readonly totalCount: number;
  /** Reads the whole order; null when there is nothing more to read. */
  readonly remainingOrderQuery: ProductListQuery | null;
  /** The products were made in one go, and the seller lists them one after the other. */
  readonly isOfCreatedProducts: boolean;
};

export enum ProductStepKind {
  OPEN_PRODUCT = 'OPEN_PRODUCT',
  READ_REMAINING_ORDER = 'READ_REMAINING_ORDER',
  NO_PRODUCT = 'NO_PRODUCT',
}

export type ProductStep =
  | { readonly kind: ProductStepKind.OPEN_PRODUCT; readonly productId: number }
  | { readonly kind: ProductStepKind.READ_REMAINING_ORDER | ProductStepKind.NO_PRODUCT };

export type ProductStepping = {
  /** From 1. */
  readonly position: number;
  readonly totalCount: number;
  readonly previousStep: ProductStep;
  readonly nextStep: ProductStep;
};

type ProductSteppingRouteState = { readonly productSteppingOrder: ProductSteppingOrder };

export function productSteppingOrderOfListPage({
  productIds,
  offset,
  totalCount,
  query,
}: {
  readonly productIds: readonly number[];
  readonly offset: number;
  readonly totalCount: number;
  readonly query: ProductListQuery;
}): ProductSteppingOrder {
  return {
    productIds: [...new Set(productIds)],
    firstPosition: offset + 1,
    totalCount: Math.max(totalCount, offset + new Set(productIds).size),
    remainingOrderQuery: query,
    isOfCreatedProducts: false,
  };
}

export function productSteppingOrderOfCreatedProducts(
  productIds: readonly number[],
): ProductSteppingOrder {
  return wholeOrderOf(productIds, true);
}

export function productSteppingRouteStateOf(
  productSteppingOrder: ProductSteppingOrder,
): ProductSteppingRouteState {
  return { productSteppingOrder };
}

/** Null when the screen was opened without an order. */
export function readProductSteppingOrder(routeState: unknown): ProductSteppingOrder | null {
  const order = isBodyObject(routeState) ? routeState.productSteppingOrder : null;
  if (!isBodyObject(order)) return null;
  const { productIds, firstPosition, totalCount, remainingOrderQuery, isOfCreatedProducts } = order;
  const isReadable =
    Array.isArray(productIds) &&
    productIds.every(isPositiveWholeNumber) &&
    new Set(productIds).size === productIds.length &&
    isPositiveWholeNumber(firstPosition) &&
    Number.isSafeInteger(totalCount) &&
    Number(totalCount) >= firstPosition - 1 + productIds.length &&
    (remainingOrderQuery === null || isQuery(remainingOrderQuery));
  return isReadable
    ? {
        productIds,
        firstPosition,
        totalCount: Number(totalCount),
        remainingOrderQuery,
        isOfCreatedProducts: isOfCreatedProducts === true,
      }
    : null;
}

/** Null when there is nowhere to step. */
export function productSteppingOf(
  order: ProductSteppingOrder,
  currentProductId: number,
): ProductStepping | null {
  const { productIds, firstPosition, totalCount } = order;
  const index = productIds.indexOf(currentProductId);
  if (index < 0 || totalCount <= 1) return null;
  const position = firstPosition + index;
  return {
    position,
    totalCount,
    previousStep: stepOf(order, index - 1, firstPosition > 1),
    nextStep: stepOf(order, index + 1, position < totalCount),
  };
}

/** What the seller may open next. Who steps on quickly is two products ahead before the first is read. */
export function productIdsToReadAhead(
  { productIds }: ProductSteppingOrder,
  currentProductId: number,
): readonly number[] {
  const index = productIds.indexOf(currentProductId);
  return index < 0
    ? []
    : [...productIds.slice(index + 1, index + 3), ...productIds.slice(0, index).slice(-1)];
}

/**
 * The handed products stay together, as the seller saw them on the list, even where the order has
 * changed since.
 */
export function productSteppingOrderExtendedBy(
  { productIds, isOfCreatedProducts }: ProductSteppingOrder,
  wholeOrderIds: readonly number[],
): ProductSteppingOrder {
  const handedIds = new Set(productIds);
  const isHanded = (productId: number) => handedIds.has(productId);
  const firstIndex = wholeOrderIds.findIndex(isHanded);
  if (firstIndex < 0) return wholeOrderOf(productIds, isOfCreatedProducts);
  const idsBefore = wholeOrderIds.slice(0, firstIndex);
  const idsAfter = wholeOrderIds.slice(wholeOrderIds.findLastIndex(isHanded) + 1);
  return wholeOrderOf([...idsBefore, ...productIds, ...idsAfter], isOfCreatedProducts);
}

function wholeOrderOf(
  productIds: readonly number[],
  isOfCreatedProducts: boolean,
): ProductSteppingOrder {
  const distinctIds = [...new Set(productIds)];
  return {
    productIds: distinctIds,
    firstPosition: 1,
    totalCount: distinctIds.length,
    remainingOrderQuery: null,
    isOfCreatedProducts,
  };
}

function stepOf(
  { productIds, remainingOrderQuery }: ProductSteppingOrder,
  index: number,
  hasMoreProducts: boolean,
): ProductStep {
  const productId = productIds[index];
  if (productId !== undefined) return { kind: ProductStepKind.OPEN_PRODUCT, productId };
  return hasMoreProducts && remainingOrderQuery
    ? { kind: ProductStepKind.READ_REMAINING_ORDER }
    : { kind: ProductStepKind.NO_PRODUCT };
}

function isPositiveWholeNumber(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 1;
}

/** Only the list itself writes one, so its conditions aren't read again. */
function isQuery(value: unknown): value is ProductListQuery {
  return isBodyObject(value) && isBodyObject(value.conditions) && isBodyObject(value.sort);
}
