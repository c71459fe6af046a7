import { createHash } from 'node:crypto';
import { z } from 'zod';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { listingStateOf, reservedAtOf } from '../listings/listingStates.ts';
import type { SellerState } from '../sellerState.ts';
import { type Product, totalStockOf, variationsInUse } from './product.ts';
import { attentionsOf } from './productAttentions.ts';

export const productListTab = z.enum([
  'ALL',
  'UNLISTED',
  'RESERVED',
  'ON_SALE',
  'OUT_OF_STOCK',
  'TRASH',
]);

type ProductListTab = z.infer<typeof productListTab>;

const wholeNumberText = z.coerce.number().int();
const platformCodesText = z
  .string()
  .transform((codes) => codes.split(','))
  .pipe(z.array(platformCode));

export const productListQuery = {
  tab: productListTab,
  listed_platforms: platformCodesText.optional(),
  not_listed_platforms: platformCodesText.optional(),
  search: z.string().optional(),
  search_scope: z.enum(['ALL', 'NAME', 'DESCRIPTION', 'MEMO', 'SKU_JAN']).optional(),
  lowest_price: wholeNumberText.optional(),
  highest_price: wholeNumberText.optional(),
  tag_id: wholeNumberText.optional(),
  min_like_count: wholeNumberText.optional(),
  stock_condition: z.enum(['IN_STOCK', 'OUT_OF_STOCK']).optional(),
  needs_attention: z.literal('true').optional(),
  sort_field: z.enum(['CREATED_AT', 'UPDATED_AT', 'NAME', 'PRICE', 'LIKE_COUNT', 'TOTAL_STOCK']),
  is_descending: z.stringbool({ truthy: ['true'], falsy: ['false'] }),
};

export type ProductListQuery = z.infer<z.ZodObject<typeof productListQuery>>;

/** In the order asked for, pinned ones first. */
export function matchingProducts(
  seller: SellerState,
  query: ProductListQuery,
  now: Date,
): readonly Product[] {
  const direction = query.is_descending ? -1 : 1;
  return seller.products
    .filter(
      (product) =>
        isMatching(seller, product, query, now) && tabsOf(product, now).includes(query.tab),
    )
    .sort(
      (one, other) =>
        Number(other.isPinned) - Number(one.isPinned) ||
        direction * compareBy(query.sort_field, one, other) ||
        direction * (one.productId - other.productId),
    );
}

export function tabsOf(product: Product, now: Date): readonly ProductListTab[] {
  if (product.isDeleted) return [];
  if (product.isTrashed) return ['TRASH'];
  const { listingSettings } = product;
  const isOnSale = listingSettings.some((one) => listingStateOf(product, one) === 'ON_SALE');
  const isReserved = listingSettings.some((one) => reservedAtOf(one, now));
  const isInStock = totalStockOf(product) > 0;
  const belongsTo: Readonly<Record<ProductListTab, boolean>> = {
    ALL: true,
    UNLISTED: isInStock && !isOnSale && !isReserved,
    RESERVED: isReserved,
    ON_SALE: isOnSale,
    OUT_OF_STOCK: !isInStock,
    TRASH: false,
  };
  return productListTab.options.filter((tab) => belongsTo[tab]);
}

/** Follows from the name, so that nobody has to keep a list of the tags. */
export function tagIdOf(tagName: string): number {
  return Number.parseInt(createHash('sha256').update(tagName).digest('hex').slice(0, 12), 16);
}

export function likeCountOf({ listingSettings }: Product): number {
  const pages = listingSettings.flatMap((setting) => setting.pages);
  return pages.reduce((total, { reactions }) => total + (reactions?.likeCount ?? 0), 0);
}

/** Whatever tab it stands in. */
export function isMatching(
  seller: SellerState,
  product: Product,
  query: ProductListQuery,
  now: Date,
): boolean {
  const { basePrice, tagNames } = product;
  const isListedOn = (code: PlatformCode) =>
    product.listingSettings.some(
      (one) => one.platformCode === code && listingStateOf(product, one) === 'ON_SALE',
    );
  return (
    (query.listed_platforms ?? []).every(isListedOn) &&
    !(query.not_listed_platforms ?? []).some(isListedOn) &&
    basePrice >= (query.lowest_price ?? 0) &&
    basePrice <= (query.highest_price ?? Number.POSITIVE_INFINITY) &&
    (query.tag_id === undefined || tagNames.map(tagIdOf).includes(query.tag_id)) &&
    (!query.min_like_count || likeCountOf(product) >= query.min_like_count) &&
    (!query.stock_condition ||
      (query.stock_condition === 'IN_STOCK') === totalStockOf(product) > 0) &&
    (!query.search || hasWords(product, query.search_scope ?? 'ALL', query.search)) &&
    (!query.needs_attention || attentionsOf(seller, product, now).length > 0)
  );
}

function hasWords(
  product: Product,
  scope: NonNullable<ProductListQuery['search_scope']>,
  search: string,
): boolean {
  const text = searchedTextOf(product, scope);
  return comparableText(search)
    .split(/\s+/)
    .every((word) => text.includes(word));
}

function searchedTextOf(
  product: Product,
  scope: NonNullable<ProductListQuery['search_scope']>,
): string {
  const codes = variationsInUse(product).flatMap(({ janCode, skuCode }) => [skuCode, janCode]);
  const textByScope = {
    NAME: product.name,
    DESCRIPTION: product.description,
    MEMO: product.memo,
    SKU_JAN: codes.join(' '),
  };
  const text = scope === 'ALL' ? Object.values(textByScope).join('\n') : textByScope[scope];
  return comparableText(text);
}

function comparableText(text: string): string {
  return text.normalize('NFKC').toLowerCase();
}

const JAPANESE = new Intl.Collator('ja');

function compareBy(field: ProductListQuery['sort_field'], one: Product, other: Product): number {
  switch (field) {
    case 'CREATED_AT':
      return Date.parse(one.createdAt) - Date.parse(other.createdAt);
    case 'UPDATED_AT':
      return Date.parse(one.updatedAt) - Date.parse(other.updatedAt);
    case 'NAME':
      return JAPANESE.compare(one.name, other.name);
    case 'PRICE':
      return one.basePrice - other.basePrice;
    case 'LIKE_COUNT':
      return likeCountOf(one) - likeCountOf(other);
    case 'TOTAL_STOCK':
      return totalStockOf(one) - totalStockOf(other);
  }
}
