import { afterEach, beforeEach, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { requestsTo } from '#local/selvioServer/testing/requestsTo.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  PlatformListingCondition,
  ProductListSortField,
  ProductListTab,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { SelvioDuplicateProductPairsServer } from './duplicateProductPairsServer.ts';
import { SelvioProductListServer } from './productListServer.ts';

const operation = ScreenOperation.OPEN_PRODUCT_SCREEN;
const PLAIN_QUERY = 'tab=ALL&sort_field=NAME&is_descending=false&offset=0&limit=20';
const firstPage = { offset: 0, limit: 20 };

let server: SelvioServer;
let port: SelvioProductListServer;

beforeEach(async () => {
  server = await startSelvioServer();
  port = new SelvioProductListServer(portPartsOf(server));
});

afterEach(() => server.close());

function queryOf(conditions: Partial<ProductListQuery['conditions']> = {}): ProductListQuery {
  return {
    conditions: {
      tab: ProductListTab.ALL,
      platformConditions: {},
      search: null,
      priceFilter: null,
      tagId: null,
      stockCondition: null,
      ...conditions,
    },
    sort: { sortField: ProductListSortField.NAME, isDescending: false },
  };
}

test('page, counts and ids of the list answer the same query', async () => {
  const coatId = server.change((state) => {
    putProduct(state, { name: 'カップ' });
    return putProduct(state, { name: 'コート', listedOn: ['MERCARI'] }).productId;
  });
  const query = queryOf({ platformConditions: { MERCARI: PlatformListingCondition.LISTED } });
  expect(await port.readProductList(query, firstPage, operation)).toMatchObject({
    doneBody: {
      totalCount: 1,
      priceColumnPlatformCode: null,
      products: [
        {
          productId: coatId,
          listPrice: { price: 1000, isVaryingByVariation: false },
          tabs: expect.arrayContaining(['ON_SALE']),
          platformListingStates: [
            { platformCode: 'MERCARI', listingState: 'ON_SALE', reservationScheduledAt: null },
          ],
          attentions: [],
        },
      ],
    },
  });
  expect(await port.readProductListCounts(query)).toMatchObject({
    doneBody: { tabCounts: { ALL: 1, TRASH: 0 }, tags: [] },
  });
  expect(doneBodyOf(await port.readMatchingProductIds(query))).toEqual([coatId]);
  expect(doneBodyOf(await port.readNeedsAttentionCount())).toBe(0);
  expect(await port.readProductListCounts(query, AbortSignal.abort())).toEqual({
    kind: 'NOT_REACHED',
  });
});

test('a product goes from the list into the trash, and out of it for good', async () => {
  const { productId } = server.change((state) => putProduct(state, {}));
  const trashedIds = async () =>
    doneBodyOf(await port.readMatchingProductIds(queryOf({ tab: ProductListTab.TRASH })));
  doneBodyOf(await port.organizeProduct(productId, { isPinned: true }, operation));
  doneBodyOf(await port.trashProduct(productId, false));
  expect(await trashedIds()).toEqual([productId]);
  doneBodyOf(await port.restoreProduct(productId));
  expect(await trashedIds()).toEqual([]);
  doneBodyOf(await port.trashProduct(productId, false));
  expect(doneBodyOf(await port.deleteProduct(productId, 0)).deletionMethod).toBe('PURGE');
});

test('what this version does not know of a whole page is logged once', async () => {
  server.change((state) => {
    putProduct(state, {});
    putProduct(state, {});
  });
  const page = (await requestsTo(server).get(`api/product-list/?${PLAIN_QUERY}`)).body;
  const attention = {
    kind: 'NEWER',
    subject_id: 1,
    subject_kind: 'LISTING_TASK',
    platform_account_id: null,
    warning_content_hash: null,
    is_failure_retryable: false,
  };
  const products = page.products.map((product: object) => ({
    ...product,
    attentions: [attention],
  }));
  const { mismatches, parts } = portPartsAnswering({ ...page, products });
  const newer = new SelvioProductListServer(parts);
  const read = doneBodyOf(await newer.readProductList(queryOf(), firstPage, operation));
  expect(read.products).toMatchObject([{ attentions: [{ kind: null }] }, {}]);
  expect(mismatches.map(({ errorNumber }) => errorNumber)).toEqual(['E-SERVERPORT-801']);
});

test('products with the same name are a pair that can be merged either way', async () => {
  const [first, second] = server.change((state) => [
    putProduct(state, { name: 'コート' }).productId,
    putProduct(state, { name: 'コート', listedOn: ['MERCARI'] }).productId,
  ]);
  const pairs = new SelvioDuplicateProductPairsServer(portPartsOf(server));
  expect(await pairs.readDuplicateProductPairs(null)).toMatchObject({
    doneBody: {
      pairs: [
        {
          products: [{ productId: first }, { productId: second, platformCodesOnSale: ['MERCARI'] }],
          mergeDirections: [
            { keptProductId: first, listingPagesToMove: [{ platformCode: 'MERCARI' }] },
            { keptProductId: second, listingPagesToMove: [] },
          ],
        },
      ],
      nextAfterProductId: null,
    },
  });
  expect(doneBodyOf(await pairs.readDuplicateProductPairs(second ?? 0)).pairs).toEqual([]);
});

test('a pair of three breaks the contract', async () => {
  const pair = { products: [{}, {}, {}], differing_attributes: [], merge_directions: [] };
  const { mismatches, parts } = portPartsAnswering({
    duplicate_product_pairs: [pair],
    next_after_product_id: null,
  });
  const answer = await new SelvioDuplicateProductPairsServer(parts).readDuplicateProductPairs(null);
  expect(answer.kind).toBe('SERVER_MISTAKE');
  expect(mismatches[0]?.messageValues.mismatch).toContain('pairs.0.products');
});
