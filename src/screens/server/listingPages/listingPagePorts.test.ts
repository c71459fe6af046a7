import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  type ListingPage,
  type ListingSetting,
  listingSettingRecord,
} from '#local/selvioServer/listings/listing.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { productOf } from '#local/selvioServer/products/productLookup.ts';
import { detectSale } from '#local/selvioServer/sales/saleIntakes.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ScreenServerPortParts } from '../screenServerPort.ts';
import { SelvioListingPageProductsServer } from './listingPageProductsServer.ts';
import { SelvioListingPageRelinkingServer } from './listingPageRelinkingServer.ts';
import { SelvioListingPageSplittingServer } from './listingPageSplittingServer.ts';
import { SelvioListingTaskScheduleServer } from './listingTaskScheduleServer.ts';
import { SelvioMismatchResolutionServer } from './mismatchResolutionServer.ts';

const operation = ScreenOperation.OPEN_PRODUCT_SCREEN;

let server: SelvioServer;
let parts: ScreenServerPortParts;

beforeEach(async () => {
  server = await startSelvioServer();
  parts = portPartsOf(server);
});

afterEach(() => server.close());

type Listed = { readonly setting: ListingSetting; readonly page: ListingPage };

function listedOf({ listingSettings }: Product): Listed {
  const [setting] = listingSettings;
  const [page] = setting?.pages ?? [];
  if (!setting || !page) throw new Error('The product is not on sale.');
  return { setting, page };
}

function putListed(
  name: string,
  seeOnPage: (listed: Listed, variationId: number) => void = () => undefined,
) {
  return server.change((state) => {
    const product = putProduct(state, { name, listedOn: ['MERCARI'] });
    const listed = listedOf(product);
    const variationId = product.variations[0]?.variationId ?? 0;
    seeOnPage(listed, variationId);
    const { externalItemId, listedVariations, listingPageId } = listed.page;
    return {
      productId: product.productId,
      variationId,
      listingPageId,
      listedVariationId: listedVariations[0]?.listedVariationId ?? 0,
      listing: {
        platformAccountId: listed.setting.platformAccountId,
        listingNumber: externalItemId,
      },
    };
  });
}

test('a listing moves to the product that it shows, and to one of its own', async () => {
  const wrong = putListed('コート');
  const right = server.change((state) => {
    const product = putProduct(state, { name: 'ダウンコート', variations: [{ stock: 0 }] });
    return { productId: product.productId, variationId: product.variations[0]?.variationId ?? 0 };
  });
  const relinkingPort = new SelvioListingPageRelinkingServer(parts);
  expect(doneBodyOf(await relinkingPort.searchLinkTargetCandidates(' ダウン '))).toEqual([
    expect.objectContaining({ productId: right.productId, productName: 'ダウンコート' }),
  ]);
  const relink = (enteredStock: number | null) =>
    relinkingPort.relinkListingPage(wrong.listingPageId, {
      linkTargetProductId: right.productId,
      linkTargets: [
        {
          listedVariationId: wrong.listedVariationId,
          seenVariationId: wrong.variationId,
          variationId: right.variationId,
        },
      ],
      zeroStockChoices: enteredStock
        ? [{ variationId: right.variationId, choice: 'CONTINUE_WITH_STOCK', enteredStock }]
        : [],
      isPageEndingConfirmed: false,
      shouldTurnOffSourceListingSwitches: true,
      shouldTrashEmptiedSourceProduct: true,
      deviceId: null,
    });
  expect(await relink(null)).toMatchObject({
    refusalReason: 'ZERO_STOCK_CHOICE_MISSING',
    currentLinkTargets: [{ variationId: wrong.variationId }],
    zeroStockVariationIds: [right.variationId],
    mergeBlockers: [],
  });
  expect(doneBodyOf(await relink(2))).toEqual({ isSourceProductTrashed: true });

  const split = (seenProductId: number) =>
    new SelvioListingPageSplittingServer(parts).splitListingPage(wrong.listingPageId, {
      seenProductId,
      creatingRequestId: `split-${seenProductId}`,
      newProductStocks: [{ listedVariationId: wrong.listedVariationId, stock: 1 }],
      sourceProductStocks: [{ variationId: right.variationId, seenStock: 2, stock: 1 }],
      isSourceStockPageEndingConfirmed: false,
    });
  expect(await split(wrong.productId)).toMatchObject({
    refusalReason: 'LISTING_PAGE_MOVED',
    currentProductId: right.productId,
    sourceStockRefusalReason: null,
  });
  const { splitProductId } = doneBodyOf(await split(right.productId));
  const stocks = [splitProductId, right.productId].map(
    (id) => productOf(sellerOf(server.state), id).variations[0]?.stock,
  );
  expect(stocks).toEqual([1, 1]);
});

test('the listing of a message leads to its product and its sale', async () => {
  const { listing, productId } = putListed('コート');
  server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const { listingNumber: externalItemId, platformAccountId } = listing;
    const sale = { externalItemId, platformAccountId, urlId: null, soldPrice: 900 };
    detectSale(surroundings, { ...sale, detectedVia: 'RECONCILE' });
  });
  const unknown = { ...listing, listingNumber: 'm0' };
  const port = new SelvioListingPageProductsServer(parts.serverClient);
  expect(await port.readProductsOfListingPages([listing, unknown])).toMatchObject({
    isRead: true,
    listingProducts: [
      {
        ...listing,
        product: { productId: String(productId), productName: 'コート' },
        soldTrade: { soldPrice: 900, tradeState: 'IN_PROGRESS', soldAt: expect.any(String) },
      },
      { ...unknown, product: null, soldTrade: null },
    ],
  });
  server.switches.isUnderMaintenance = true;
  expect(await port.readProductsOfListingPages([listing])).toEqual({ isRead: false });
});

test('an answer about listings without their products is no answer', async () => {
  const listing = { platform_account_id: 1, listing_number: 'm1' };
  const { parts: newer } = portPartsAnswering({ listing_products: [listing] });
  const port = new SelvioListingPageProductsServer(newer.serverClient);
  await expect(port.readProductsOfListingPages([])).rejects.toThrow('E-SERVERPORT-001');
});

test('a price and a field that were changed on the marketplace are settled', async () => {
  const changedAt = '2026-04-01T00:00:00.000Z';
  const { listingPageId, productId, variationId } = putListed('コート', ({ page }, id) => {
    page.observed.prices.push({ variationId: id, price: 900, changedAt });
    page.observed.fields = { changedAt, values: { ship_method: '17' } };
  });
  const port = new SelvioMismatchResolutionServer(parts);
  const copyPrice = (observedPrice: number) =>
    port.resolvePriceMismatch(
      listingPageId,
      {
        choice: PriceMismatchResolutionChoice.COPY_PLATFORM_PRICE,
        observedPrices: [{ variationId, observedPrice }],
        copyDestination: 'PLATFORM_PRICE',
        isWarnedContentSendingConfirmed: false,
        isOriginPriceChangeConfirmed: false,
      },
      operation,
    );
  expect(await copyPrice(800)).toMatchObject({
    refusalReason: 'OBSERVED_PRICE_CHANGED',
    warnedContentIssue: null,
    originPriceChangingPageCount: 0,
  });
  doneBodyOf(await copyPrice(900));
  doneBodyOf(
    await port.resolveListingFieldMismatch(
      listingPageId,
      {
        choice: ListingFieldMismatchResolutionChoice.IMPORT_TO_SELVIO,
        observedFieldValues: { ship_method: '17' },
      },
      operation,
    ),
  );
  expect(listedOf(productOf(sellerOf(server.state), productId)).setting).toMatchObject({
    switches: [{ platformPrice: 900 }],
    listingFields: { ship_method: '17' },
  });
});

test('a planned listing gets another time, or none', async () => {
  const taskId = server.change((state) => {
    const { setting } = listedOf(putProduct(state, { listedOn: ['MERCARI'] }));
    const listingSwitchIds = setting.switches.map(({ listingSwitchId }) => listingSwitchId);
    setting.tasks = listingSettingRecord.shape.tasks.parse([
      { listingTaskId: 1, listingSwitchIds, scheduledAt: '2099-01-01T00:00:00Z', isPlanned: true },
    ]);
    setting.pages = [];
    return 1;
  });
  const port = new SelvioListingTaskScheduleServer(parts);
  doneBodyOf(await port.rescheduleListingTask(taskId, new Date('2098-01-01')));
  doneBodyOf(await port.cancelListingTask(taskId));
  expect(await port.cancelListingTask(taskId)).toMatchObject({ kind: 'REFUSED' });
});
