import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  MERCARI_BIZ_SHIPPING_METHOD,
  NEW_MERCARI_BIN_SETTING,
} from '#executor/platforms/mercariShops/listing/mercariShopsCodes.ts';
import type {
  CreationReferences,
  ShopsProductToCreate,
} from '#executor/platforms/mercariShops/listing/shopsProductToCreate.ts';
import type { ShopsProductVersion } from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import { MERCARI_SHOPS_DOCUMENTS } from './mercariShopsDocuments.ts';
import { MercariShopsEndpoint } from './mercariShopsEndpoint.ts';
import { graphqlRequestOf } from './mercariShopsRequestFrame.ts';

const PAGE_SIZE = 50;

const ACTIVE_ORDER_STATUSES: readonly string[] = [
  'STATUS_WAITING_PAYMENT',
  'STATUS_WAITING_SHIPPING',
  'STATUS_COMPLETING',
  'STATUS_CANCELING',
];
const ORDER_STATUSES: Readonly<Record<SalesListKind, readonly string[]>> = {
  [SalesListKind.ACTIVE]: ACTIVE_ORDER_STATUSES,
  [SalesListKind.HISTORY]: [...ACTIVE_ORDER_STATUSES, 'STATUS_COMPLETED', 'STATUS_CANCELED'],
};

export function ownShopsRequest(): PlatformRequest {
  return graphqlRequestOf(MercariShopsEndpoint.OWN_SHOPS, MERCARI_SHOPS_DOCUMENTS.ownShops, {});
}

export function productBrandsRequest(): PlatformRequest {
  return graphqlRequestOf(MercariShopsEndpoint.BRANDS, MERCARI_SHOPS_DOCUMENTS.productBrands, {});
}

export function shopOrdersRequest(
  shopId: string,
  listKind: SalesListKind,
  cursor: string | null,
): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.SHOP_ORDERS_PAGE,
    MERCARI_SHOPS_DOCUMENTS.shopOrders,
    {
      shopId,
      statuses: ORDER_STATUSES[listKind],
      first: PAGE_SIZE,
      cursor,
      orderType: 'ORDER_TYPE_UNSPECIFIED',
    },
  );
}

/** Asks for the order's lines with their prices. */
export function shopOrderRequest(id: string): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.SHOP_ORDER_PAGE,
    MERCARI_SHOPS_DOCUMENTS.orderLines,
    { id },
  );
}

export function shopOrderStateRequest(id: string): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.SHOP_ORDER_PAGE,
    MERCARI_SHOPS_DOCUMENTS.orderState,
    { id },
  );
}

export function sellerShopProductsRequest(shopId: string, cursor: string | null): PlatformRequest {
  return productsRequest(MERCARI_SHOPS_DOCUMENTS.ownProducts, shopId, cursor, ['STATUS_OPENED']);
}

export function reconcileProductsRequest(shopId: string, cursor: string | null): PlatformRequest {
  return productsRequest(MERCARI_SHOPS_DOCUMENTS.listedProducts, shopId, cursor, ['STATUS_OPENED']);
}

export function sellingProductsRequest(shopId: string, cursor: string | null): PlatformRequest {
  const itemStatus = ['STATUS_OPENED', 'STATUS_UNOPENED'];
  return productsRequest(MERCARI_SHOPS_DOCUMENTS.listedProducts, shopId, cursor, itemStatus);
}

export function editProductPageRequest(id: string): PlatformRequest {
  return graphqlRequestOf(MercariShopsEndpoint.EDIT_PRODUCT_PAGE, MERCARI_SHOPS_DOCUMENTS.product, {
    id,
  });
}

export function categoryAttributesRequest({ brand, category_id }: ListingFields): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.PRODUCT_CATEGORY_ATTRIBUTES,
    MERCARI_SHOPS_DOCUMENTS.categoryAttributes,
    { input: { categoryId: category_id, brandId: brand ?? '', preconditions: [] } },
  );
}

export function productDraftRequest(
  product: ShopsProductToCreate,
  shopId: string,
  attributes: CreationReferences['attributesToSend'],
  idempotencyKeySeed: number,
): PlatformRequest {
  const input = {
    name: product.productName,
    shopId,
    description: product.description,
    price: null,
    assetIds: null,
    categoryIds: null,
    brandIds: null,
    ...product.shippingAndCondition,
    variants: variantsToCreate(product, attributes),
  };
  return graphqlRequestOf(
    MercariShopsEndpoint.CREATE_PRODUCT_DRAFT,
    MERCARI_SHOPS_DOCUMENTS.productDraft,
    { input, idempotencyKeySeed },
  );
}

export function productCreationRequest(
  product: ShopsProductToCreate,
  { attributesToSend, productDraftId, shopId }: CreationReferences,
  idempotencyKeySeed: number,
): PlatformRequest {
  const { brand, category_id, ship_method } = product.listingFields;
  const input = {
    name: product.productName,
    shopId,
    status: 'STATUS_OPENED',
    description: product.description,
    price: product.price,
    assetIds: product.assetIds,
    categoryIds: [category_id],
    brandIds: brand ? [brand] : [],
    productDraftId,
    ...(ship_method === MERCARI_BIZ_SHIPPING_METHOD && {
      mercariBinForBusinessSetting: NEW_MERCARI_BIN_SETTING,
    }),
    ...product.shippingAndCondition,
    variants: variantsToCreate(product, attributesToSend),
  };
  return graphqlRequestOf(
    MercariShopsEndpoint.CREATE_PRODUCT,
    MERCARI_SHOPS_DOCUMENTS.productCreation,
    { input, idempotencyKeySeed },
  );
}

export function productUpdateRequest(
  input: Readonly<Record<string, unknown>>,
  idempotencyKeySeed: number,
): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.UPDATE_PRODUCT_V2,
    MERCARI_SHOPS_DOCUMENTS.productUpdate,
    { input, idempotencyKeySeed },
  );
}

export function productDeletionRequest(
  { productId, productSnapshotId, shopId }: ShopsProductVersion,
  idempotencyKeySeed: number,
): PlatformRequest {
  const input = { id: productId, shopId, status: 'STATUS_DELETED', productSnapshotId };
  return graphqlRequestOf(
    MercariShopsEndpoint.UPDATE_PRODUCT_STATUS,
    MERCARI_SHOPS_DOCUMENTS.productDeletion,
    { input, idempotencyKeySeed },
  );
}

function variantsToCreate(
  { variants }: ShopsProductToCreate,
  attributes: CreationReferences['attributesToSend'],
) {
  return variants.map(({ janCode, quantity, skuCode, variationName }) => ({
    name: variationName ?? '',
    quantity,
    ...(skuCode && { skuCode }),
    ...(janCode && { janCode }),
    attributes,
    maxQuantityPerOrder: null,
  }));
}

function productsRequest(
  query: string,
  shopId: string,
  cursor: string | null,
  itemStatus: readonly string[],
): PlatformRequest {
  return graphqlRequestOf(MercariShopsEndpoint.SELLER_SHOP_PRODUCTS_PAGE, query, {
    shopId,
    cursor,
    first: PAGE_SIZE,
    productStockCondition: 'ALL',
    itemStatus,
  });
}
