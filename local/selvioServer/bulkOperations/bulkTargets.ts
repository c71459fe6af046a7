import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import {
  matchingProducts,
  type ProductListQuery,
  productListQuery,
} from '../products/productListQuery.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type BulkOperation, bulkOperationsOf } from './startBulkOperation.ts';

/** The products of an order. Whoever sends failed items again says nothing of the list but its tab. */
export const targetFields = {
  product_list_query: z.strictObject({
    tab: productListQuery.tab,
    platform_conditions: z
      .partialRecord(platformCode, z.enum(['LISTED', 'NOT_LISTED']))
      .default({}),
    search: z
      .strictObject({ words: z.string(), scope: productListQuery.search_scope.unwrap() })
      .nullish(),
    price_filter: z
      .strictObject({ lowest_price: z.int().nullable(), highest_price: z.int().nullable() })
      .nullish(),
    tag_id: z.int().nullish(),
    stock_condition: productListQuery.stock_condition.unwrap().nullish(),
    needs_attention: z.literal(true).optional(),
    reaction_filter: z.strictObject({ min_like_count: z.int() }).optional(),
    sort: z
      .strictObject({ sort_field: productListQuery.sort_field, is_descending: z.boolean() })
      .default({ sort_field: 'CREATED_AT', is_descending: true }),
  }),
  /** Null: all that match. */
  selected_product_ids: z.array(z.int()).nullable(),
};

type TargetsBody = z.infer<z.ZodObject<typeof targetFields>>;

export type BulkTarget = {
  readonly productId: number;
  readonly name: string;
  /** As it stood before the operation. Null for one that is gone. */
  readonly product: Product | null;
};

export type BulkTargets = {
  readonly targets: readonly BulkTarget[];
  /** Another operation has yet to change them. They are left out. */
  readonly waiting: readonly BulkTarget[];
};

export const namedProducts = z.array(
  z.strictObject({ product_id: z.int(), product_name: z.string() }),
);

/** In the order of the list, or of the selection. */
export function orderedProductsOf(
  kept: SellerState,
  body: TargetsBody,
  now: Date,
): readonly BulkTarget[] {
  const seller = settled(kept);
  return body.selected_product_ids
    ? selectedTargetsOf(seller, body.selected_product_ids)
    : matchingProducts(seller, listQueryOf(body.product_list_query), now).map(targetOf);
}

export function bulkTargetsOf(seller: SellerState, body: TargetsBody, now: Date): BulkTargets {
  const products = orderedProductsOf(seller, body, now);
  const waitingIds = waitingIdsOf(bulkOperationsOf(settled(seller)).operations);
  return {
    targets: products.filter(({ productId }) => !waitingIds.has(productId)),
    waiting: products.filter(({ productId }) => waitingIds.has(productId)),
  };
}

/** Products that the operations have yet to change. */
function waitingIdsOf(operations: readonly BulkOperation[]): ReadonlySet<number | null> {
  return new Set(
    operations.flatMap(({ items }) =>
      items.filter(({ outcome }) => outcome === 'PENDING').map(({ productId }) => productId),
    ),
  );
}

export function namedProductsOf(
  products: readonly Pick<Product, 'name' | 'productId'>[],
): z.infer<typeof namedProducts> {
  return products.map(({ name, productId }) => ({ product_id: productId, product_name: name }));
}

function targetOf(product: Product): BulkTarget {
  return { productId: product.productId, name: product.name, product };
}

function selectedTargetsOf(
  { products }: SellerState,
  ids: readonly number[],
): readonly BulkTarget[] {
  const byId = new Map(products.map((product) => [product.productId, product]));
  return [...new Set(ids)].map((productId) => {
    const product = byId.get(productId);
    return product && !product.isDeleted
      ? targetOf(product)
      : { productId, name: product?.name ?? `商品 ${productId}`, product: null };
  });
}

function listQueryOf(body: TargetsBody['product_list_query']): ProductListQuery {
  const codesWith = (condition: 'LISTED' | 'NOT_LISTED') =>
    platformCode.options.filter((code) => body.platform_conditions[code] === condition);
  return {
    tab: body.tab,
    listed_platforms: codesWith('LISTED'),
    not_listed_platforms: codesWith('NOT_LISTED'),
    search: body.search?.words,
    search_scope: body.search?.scope,
    lowest_price: body.price_filter?.lowest_price ?? undefined,
    highest_price: body.price_filter?.highest_price ?? undefined,
    tag_id: body.tag_id ?? undefined,
    min_like_count: body.reaction_filter?.min_like_count,
    stock_condition: body.stock_condition ?? undefined,
    needs_attention: body.needs_attention && 'true',
    ...body.sort,
  };
}
