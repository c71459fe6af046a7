import { z } from 'zod';
import { loginAttentionsOf } from '../executor/platformLogins.ts';
import { type Route, route } from '../route.ts';
import { attentionFields } from './attention.ts';
import { attentionsOf } from './productAttentions.ts';
import {
  isMatching,
  matchingProducts,
  productListQuery,
  productListTab,
  tabsOf,
  tagIdOf,
} from './productListQuery.ts';
import { productListRow, productListRowOf } from './productListRow.ts';

const wholeNumberText = z.coerce.number().int().min(0);

export const productListRoutes: readonly Route[] = [
  route(
    'GET api/product-list/',
    {
      query: { ...productListQuery, offset: wholeNumberText, limit: wholeNumberText },
      answer: {
        products: z.array(productListRow),
        total_count: z.int(),
        price_column_platform_code: z.null(),
        seller_attentions: z.array(attentionFields),
      },
    },
    ({ query, ...surroundings }) => {
      const products = matchingProducts(surroundings.seller, query, surroundings.now);
      return {
        products: products
          .slice(query.offset, query.offset + query.limit)
          .map((product) => productListRowOf(product, surroundings)),
        total_count: products.length,
        price_column_platform_code: null,
        seller_attentions: loginAttentionsOf(surroundings.seller),
      };
    },
  ),

  route(
    'GET api/product-list/counts/',
    {
      query: productListQuery,
      answer: {
        tab_counts: z.record(productListTab, z.int()),
        tags: z.array(z.strictObject({ tag_id: z.int(), name: z.string() })),
      },
    },
    ({ now, query, seller }) => {
      const tabs = seller.products
        .filter((product) => isMatching(seller, product, query, now))
        .flatMap((product) => tabsOf(product, now));
      const countOf = (tab: (typeof productListTab.options)[number]) =>
        tabs.filter((one) => one === tab).length;
      const tagNames = new Set(seller.products.flatMap((product) => product.tagNames));
      return {
        tab_counts: {
          ALL: countOf('ALL'),
          UNLISTED: countOf('UNLISTED'),
          RESERVED: countOf('RESERVED'),
          ON_SALE: countOf('ON_SALE'),
          OUT_OF_STOCK: countOf('OUT_OF_STOCK'),
          TRASH: countOf('TRASH'),
        },
        tags: [...tagNames].sort().map((name) => ({ tag_id: tagIdOf(name), name })),
      };
    },
  ),

  route(
    'GET api/product-list/matching-product-ids/',
    { query: productListQuery, answer: { product_ids: z.array(z.int()) } },
    ({ now, query, seller }) => ({
      product_ids: matchingProducts(seller, query, now).map(({ productId }) => productId),
    }),
  ),

  route(
    'GET api/product-list/needs-attention-count/',
    { answer: { needs_attention_count: z.int() } },
    ({ now, seller }) => ({
      needs_attention_count: seller.products.filter(
        (product) =>
          tabsOf(product, now).includes('ALL') && attentionsOf(seller, product, now).length > 0,
      ).length,
    }),
  ),
];
