import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  ContentItem,
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { mercariShopsAdapterOf } from './mercariShopsAdapter.ts';
import { MercariShopsSettlementReading } from './settlements/mercariShopsSettlementReading.ts';

type OpenMarketplaces = Awaited<ReturnType<typeof openMarketplaces>>;

const GRAPHQL_ROUTE = 'POST /graphql';

testMarketplaceRoad({
  platformCode: 'MERCARI_SHOPS',
  listingFields: { category_id: '1', ship_method: '1' },
  writeRoutes: {
    create: { host: 'mercariShops', routeKey: `${GRAPHQL_ROUTE} CreateProduct` },
    edit: { host: 'mercariShops', routeKey: `${GRAPHQL_ROUTE} UpdateProductV2` },
    end: { host: 'mercariShops', routeKey: `${GRAPHQL_ROUTE} UpdateProductStatus` },
    resume: null,
    answer: { host: 'mercariShops', routeKey: `${GRAPHQL_ROUTE} CreateInquiryMessage` },
  },
  readingsLacking: ['the closed list'],
  login: 'mercariShops',
  hasStock: true,
  salesListKind: SalesListKind.ACTIVE,
  portsOf: (marketplaces) => ({
    ...adapterOf(marketplaces),
    settlementSourceReading: settlementReadingOf(marketplaces),
  }),
});

/** All operations share one route: trouble with one of them is set right before it is sent. */
function shopSessionOf({ sessionOf, state }: OpenMarketplaces): PlatformSession {
  const session = sessionOf('MERCARI_SHOPS');
  return {
    sendRequest: (request) => {
      state.setTrouble('mercariShops', null, GRAPHQL_ROUTE);
      const trouble = state.troubleOf('mercariShops', `${GRAPHQL_ROUTE} ${request.endpoint}`);
      state.setTrouble('mercariShops', trouble, GRAPHQL_ROUTE);
      return session.sendRequest(request);
    },
  };
}

function adapterOf(marketplaces: OpenMarketplaces) {
  const clock = { now: () => marketplaces.state.now() };
  return mercariShopsAdapterOf({ session: shopSessionOf(marketplaces), clock });
}

function settlementReadingOf(marketplaces: OpenMarketplaces) {
  const texts = new Map<string, string>();
  return new MercariShopsSettlementReading({
    session: shopSessionOf(marketplaces),
    readingWait: { waitMilliseconds: async () => {} },
    deviceStorage: new LocalStorageDeviceStorage({
      getItem: (name) => texts.get(name) ?? null,
      setItem: (name, text) => void texts.set(name, text),
      removeItem: (name) => void texts.delete(name),
    }),
    clock: { now: () => marketplaces.state.now() },
  });
}

test('a listing gets a variation and new content', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const account = marketplaces.state.accountOf('MERCARI_SHOPS');
  const image = {
    fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
    contentType: 'image/jpeg',
    fileName: 'a.jpg',
    displayOrder: 0,
  };
  const sentImage = await adapter.imageSending.sendImage(image);
  const variant = { price: 900, quantity: 2, skuCode: null, janCode: null };
  const created = await adapter.listingCreation.createListing({
    listingTaskId: '57',
    platformAccountId: '3',
    title: '白い皿',
    description: '使っていません。',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields: { category_id: '1', ship_method: '1' },
    variants: [
      { ...variant, variationId: '1', variationName: 'S' },
      { ...variant, variationId: '2', variationName: 'M' },
    ],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt: marketplaces.state.now(),
    isStillToCreate: async () => true,
  });
  if (created.kind !== 'LISTING_CREATED') throw new Error(JSON.stringify(created));
  const { externalItemId, listedVariantsOnPlatform = [] } = created;

  const page: PageToSync = {
    platformAccountId: '3',
    externalItemId,
    urlId: null,
    listedVariations: listedVariantsOnPlatform,
    pageSyncToSend: {
      desiredPageAction: DesiredPageAction.KEEP,
      isLowerOnly: false,
      variations: [],
      contentToSend: null,
      isWarningAccepted: false,
      shouldAcceptPlatformWarnings: false,
      consentedWarningKindCode: null,
      shouldDeleteProduct: false,
      lastSentListingFields: {},
      tradesAppliedToStock: [],
    },
  };
  const plan: PageSyncSendingPlan = {
    hasProtectingSide: false,
    pageOperationToSend: null,
    quantitiesToSend: [
      { variationId: '1', quantity: 1, sendingSide: PageSyncSendingSide.PROTECTING },
      { variationId: '3', quantity: 5, sendingSide: PageSyncSendingSide.SELLING },
    ],
    variationIdsToRemove: ['2'],
    variationIdsToAdd: ['3'],
    isContentSent: true,
    contentToSendOnPage: {
      pageItemValues: [
        { item: ContentItem.TITLE, title: '青い皿' },
        { item: ContentItem.IMAGES, imagePaths: ['a.jpg'] },
      ],
      variations: [
        {
          variationId: '3',
          itemValues: [
            { item: ContentItem.VARIATION_NAME, variationName: 'L' },
            { item: ContentItem.PRICE, price: 1200 },
          ],
        },
      ],
    },
    isSentAcceptingWarning: false,
    priceComparison: null,
    listingFieldComparison: null,
    keptListingFieldNamesNotObserved: [],
    contentRefusal: null,
    sendingSides: [PageSyncSendingSide.PROTECTING, PageSyncSendingSide.SELLING],
  };
  expect(await adapter.pageSync.readPageBeforeSending(page)).toMatchObject({ isSucceeded: true });
  expect(await adapter.pageSync.sendPageSync(page, plan, [image])).toMatchObject({
    isSent: true,
    addedVariations: [{ variationId: '3' }],
  });
  expect(account.listingOf(externalItemId)).toMatchObject({
    title: '青い皿',
    variants: [
      { name: 'S', quantity: 1, price: 1200 },
      { name: 'L', quantity: 5, price: 1200 },
    ],
  });

  // After a lost report, Selvio doesn't know the variant L yet: it may be the variation that seems gone.
  const added = {
    variationId: '3',
    externalVariantId: account.listingOf(externalItemId)?.variants[1]?.externalVariantId ?? null,
  };
  for (const [known, variationIdsGone] of [
    [[], []],
    [[added], ['2']],
  ] as const) {
    const listedVariations = [...page.listedVariations, ...known];
    expect(
      await adapter.pageSync.readPageBeforeSending({ ...page, listedVariations }),
    ).toMatchObject({ succeededValue: { variationIdsGone } });
  }
});
