import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ListingTaskSendingOutcomeKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import { buyListing, cancelTrade } from '../../../../local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '../../../../local/marketplaces/marketplaceRecords.ts';
import { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { MUG_PHOTO } from '../../../../local/marketplaces/testing/mugPhoto.ts';
import { RakumaTradeCommentPosting } from './messages/rakumaTradeCommentPosting.ts';
import { RAKUMA_BOOTSTRAP } from './pages/rakumaDetectionScript.ts';
import { RakumaDraftEditPageReading } from './pages/rakumaDraftEditPageReading.ts';
import { RakumaEditPageReading } from './pages/rakumaEditPageReading.ts';
import { RakumaListingEditFlightReading } from './pages/rakumaPageFlightReading.ts';
import { RakumaServerActionSetupReading } from './pages/rakumaServerActionSetupReading.ts';
import { rakumaAdapterOf } from './rakumaAdapter.ts';
import { RakumaSettlementReading } from './settlements/rakumaSettlementReading.ts';

type OpenMarketplaces = Awaited<ReturnType<typeof openMarketplaces>>;

testMarketplaceRoad({
  platformCode: 'RAKUMA',
  listingFields: { category_id: '12', size: '3', delivery_method: '6' },
  writeRoutes: {
    create: { host: 'rakumaWeb', routeKey: 'POST /item/new' },
    edit: { host: 'rakumaWeb', routeKey: 'POST /item/{urlId}/edit' },
    end: { host: 'rakumaWeb', routeKey: 'POST /item/{urlId}' },
    resume: { host: 'rakumaWeb', routeKey: 'POST /drafts/{draftUrlId}/edit' },
    // Fills in a form, which needs a browser: see rakumaTradeCommentPosting.test.tsx.
    answer: null,
  },
  readingsLacking: ['the closed list'],
  login: 'rakuma',
  salesListKind: SalesListKind.ACTIVE,
  portsOf: (marketplaces) => ({
    ...adapterOf(marketplaces),
    settlementSourceReading: new RakumaSettlementReading(marketplaces.sessionOf('RAKUMA')),
  }),
});

function adapterOf({
  pageExecutionOf,
  sessionOf,
  state,
}: Pick<OpenMarketplaces, 'pageExecutionOf' | 'sessionOf' | 'state'>): ReturnType<
  typeof rakumaAdapterOf
> {
  const execution = pageExecutionOf('RAKUMA');
  const clock = { now: () => state.now() };
  const storedValues = new Map<string, unknown>();
  return rakumaAdapterOf({
    session: sessionOf('RAKUMA'),
    serverActionSetup: new RakumaServerActionSetupReading(execution, RAKUMA_BOOTSTRAP),
    editPageReading: new RakumaEditPageReading(execution, RAKUMA_BOOTSTRAP, clock),
    draftEditPageReading: new RakumaDraftEditPageReading(execution, RAKUMA_BOOTSTRAP),
    listingEditFlightReading: new RakumaListingEditFlightReading(
      execution,
      RAKUMA_BOOTSTRAP,
      clock,
    ),
    listingMaster: {
      parentCategoryIdOf: (categoryId) => (categoryId === '12' ? '1' : null),
      sizeNameOf: (sizeId) => (sizeId === '3' ? 'M' : null),
    },
    whiteSquareDrawer: {
      readImageSize: async () => ({ width: 600, height: 400 }),
      drawWhiteSquare: async (image) => image,
    },
    pageReopening: { reopenPlatformPage: async () => ({ isReopened: true }) },
    tradeCommentPosting: new RakumaTradeCommentPosting(execution),
    deviceStorage: {
      readStoredValue: async (storageName) => storedValues.get(storageName),
      writeStoredValue: async (storageName, value) => {
        storedValues.set(storageName, value);
        return DeviceStorageWriteOutcome.WRITTEN;
      },
      removeStoredValue: async (storageName) => {
        storedValues.delete(storageName);
      },
    },
    operationUnits: { currentOuterOperationUnitNumber: () => 1, startNextOperationUnit: () => {} },
  });
}

const PHOTO = {
  fileBytes: MUG_PHOTO,
  contentType: 'image/jpeg',
  fileName: 'a.jpg',
  displayOrder: 0,
};

async function list(
  { imageSending, listingCreation }: ReturnType<typeof rakumaAdapterOf>,
  imageMark: string,
  claimedAt: Date,
): Promise<{ readonly externalItemId: string; readonly urlId: string | null }> {
  const sentImage = await imageSending.sendImage({ ...PHOTO, imageMark });
  const variant = { variationId: '11', variationName: null, skuCode: null, janCode: null };
  const created = await listingCreation.createListing({
    listingTaskId: '57',
    platformAccountId: '3',
    title: '白い皿',
    description: '使っていません。',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields: { category_id: '12', size: '3', delivery_method: '6' },
    variants: [{ ...variant, price: 900, quantity: 1 }],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt,
    isStillToCreate: async () => true,
  });
  if (created.kind === ListingTaskSendingOutcomeKind.LISTING_CREATED) return created;
  throw new Error(`not listed: ${JSON.stringify(created)}`);
}

function pageOf(
  listing: Pick<PageToSync, 'externalItemId' | 'urlId'>,
  desiredPageAction: DesiredPageAction,
): PageToSync {
  return {
    platformAccountId: '3',
    externalItemId: listing.externalItemId,
    urlId: listing.urlId,
    listedVariations: [{ variationId: '11', externalVariantId: null }],
    pageSyncToSend: {
      desiredPageAction,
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
}

function planOf(change: Partial<PageSyncSendingPlan>): PageSyncSendingPlan {
  return {
    hasProtectingSide: false,
    pageOperationToSend: null,
    quantitiesToSend: [],
    variationIdsToRemove: [],
    variationIdsToAdd: [],
    isContentSent: false,
    contentToSendOnPage: null,
    isSentAcceptingWarning: false,
    priceComparison: null,
    listingFieldComparison: null,
    keptListingFieldNamesNotObserved: [],
    contentRefusal: null,
    sendingSides: [PageSyncSendingSide.SELLING],
    ...change,
  };
}

/** Rakuma's forms write references with a "$". */
const TITLE_LIKE_A_REFERENCE = '$5 の青い皿';

const NEW_CONTENT = {
  isContentSent: true,
  contentToSendOnPage: {
    pageItemValues: [
      { item: ContentItem.TITLE, title: TITLE_LIKE_A_REFERENCE },
      { item: ContentItem.IMAGES, imagePaths: ['a.jpg'] },
    ],
    variations: [{ variationId: '11', itemValues: [{ item: ContentItem.PRICE, price: 1200 }] }],
  },
} as const;

test('tells two listings of one title apart by the marks in their photos', async () => {
  await using marketplaces = await openMarketplaces();
  const claimedAt = marketplaces.state.now();
  const first = await list(adapterOf(marketplaces), 'mark-1', claimedAt);
  // An adapter built anew remembers no listing.
  const second = await list(adapterOf(marketplaces), 'mark-2', claimedAt);
  expect(second.externalItemId).not.toBe(first.externalItemId);
});

test('a listing that is bought at once is known, so that it is withdrawn elsewhere', async () => {
  await using marketplaces = await openMarketplaces();
  const { state } = marketplaces;
  const account = state.accountOf('RAKUMA');
  const deed = () => buyListing({ account, now: state.now() }, boughtItemId());
  const boughtItemId = () => account.records.listings[0]?.externalItemId ?? '';
  state.setTrouble('rakumaWeb', { kind: 'MEANWHILE', deed }, 'GET /ajax/item/selling');
  const listing = await list(adapterOf(marketplaces), 'mark-1', state.now());
  expect(listing.externalItemId).toBe(boughtItemId());
});

test('finds a stopped listing among the drafts, resumes it with new content, and ends it there', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const account = marketplaces.state.accountOf('RAKUMA');
  const { importDetailReading, pageSync, reconcileReading } = adapter;
  const listing = await list(adapter, 'mark-1', marketplaces.state.now());
  const { externalItemId } = listing;
  const toImport = { externalItemId, urlId: null, shouldReadPrice: true };
  const resuming = pageOf(listing, DesiredPageAction.RESUME);

  account.changeListing(externalItemId, { state: ListingState.STOPPED });
  expect(await pageSync.readPageBeforeSending(resuming)).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-320' },
  });
  expect(await adapter.sellingListPageReading.readSellingListPage('SELLING:2')).toMatchObject({
    succeededValue: { listingsSeen: [{ externalItemId, price: 900, listingState: 'PAUSED' }] },
  });
  expect(await reconcileReading.listPageReadings.DRAFTS?.readDraftList()).toMatchObject({
    succeededValue: { draftsSeen: [{ knownOrigin: { externalItemId } }], isWholeList: true },
  });
  expect(await importDetailReading.readImportDetail(toImport)).toMatchObject({
    succeededValue: { listingState: 'STOPPED', listingDetails: { title: '白い皿', urlId: null } },
  });

  const resume = planOf({ pageOperationToSend: DesiredPageAction.RESUME, ...NEW_CONTENT });
  expect(await pageSync.readPageBeforeSending(resuming)).toMatchObject({ isSucceeded: true });
  expect(await pageSync.sendPageSync(resuming, resume, [PHOTO])).toMatchObject({ isSent: true });
  expect(account.listingOf(externalItemId)).toMatchObject({
    state: ListingState.OPEN,
    title: TITLE_LIKE_A_REFERENCE,
    variants: [{ price: 1200 }],
  });
  expect(await importDetailReading.readImportDetail(toImport)).toMatchObject({
    succeededValue: {
      listingState: 'OPEN',
      listingDetails: {
        title: TITLE_LIKE_A_REFERENCE,
        price: 1200,
        condition: 'NEW',
        shipping: { originPrefecture: 'TOKYO' },
      },
    },
  });

  account.changeListing(externalItemId, { state: ListingState.STOPPED });
  await adapter.sellingListPageReading.readSellingListPage('SELLING:2');
  const end = planOf({ pageOperationToSend: DesiredPageAction.END });
  const ending = pageOf({ externalItemId, urlId: null }, DesiredPageAction.END);
  expect(await pageSync.checkPage(ending)).toMatchObject({ observationKind: 'STOPPED' });
  expect(await pageSync.sendPageSync(ending, end, [])).toMatchObject({ isSent: true });
  expect(account.listingOf(externalItemId)?.state).toBe(ListingState.ENDED);
  expect(await pageSync.sendPageSync(ending, end, [])).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-323' },
    failedSendingSides: [PageSyncSendingSide.PROTECTING],
  });
  expect(await pageSync.checkPage(ending)).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-323' },
  });
});

test('a listing that a buyer has taken is told as sold to its import, and one that is gone as gone', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const { now } = marketplaces.state;
  const account = marketplaces.state.accountOf('RAKUMA');
  const { externalItemId } = await list(adapter, 'mark-1', now());
  const read = () =>
    adapter.importDetailReading.readImportDetail({
      externalItemId,
      urlId: null,
      shouldReadPrice: true,
    });
  const { externalSaleId } = buyListing({ account, now: now() }, externalItemId);
  expect(await read()).toMatchObject({ succeededValue: { listingState: 'TRADING' } });
  cancelTrade({ account, now: now() }, externalSaleId);
  expect(await read()).toMatchObject({ triage: { errorNumber: 'E-ADAPTER-360' } });
});

test('a listing taken in as a draft is resumed, and its new content waits for its address', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const account = marketplaces.state.accountOf('RAKUMA');
  const { externalItemId } = await list(adapter, 'mark-1', marketplaces.state.now());
  account.changeListing(externalItemId, { state: ListingState.STOPPED });
  await adapter.sellingListPageReading.readSellingListPage('SELLING:2');
  const page = pageOf({ externalItemId, urlId: null }, DesiredPageAction.RESUME);
  const plan = planOf({ pageOperationToSend: DesiredPageAction.RESUME, ...NEW_CONTENT });
  expect(await adapter.pageSync.sendPageSync(page, plan, [PHOTO])).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-324' },
    pageOperationSentBeforeFailure: DesiredPageAction.RESUME,
  });
  expect(account.listingOf(externalItemId)?.state).toBe(ListingState.OPEN);
});

test('looks a page up with its shipping, and asks for the categories of a photo', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const listing = await list(adapter, 'mark-1', marketplaces.state.now());
  const page = { ...listing, needsSentShippingLookup: true };
  expect(await adapter.reconcileReading.lookUpPage(page)).toMatchObject({
    succeededValue: {
      pageState: { observationKind: 'OPEN' },
      observedShipping: { payer: 'SELLER', originPrefecture: 'TOKYO' },
    },
  });
  expect(await adapter.categoryInference.inferCategoriesFromImage(PHOTO)).toMatchObject({
    succeededValue: { inferredCategoryIds: ['1', '3'], candidateBrandIds: [null, '7'] },
  });
});

test('an import searches no list for what the selling list has shown', async () => {
  await using marketplaces = await openMarketplaces();
  const { pageExecutionOf, state } = marketplaces;
  const session = marketplaces.sessionOf('RAKUMA');
  const addressesAsked: string[] = [];
  const countingSession: typeof session = {
    ...session,
    sendRequest: (request) => {
      addressesAsked.push(request.url);
      return session.sendRequest(request);
    },
  };
  const adapter = adapterOf({ pageExecutionOf, sessionOf: () => countingSession, state });
  const { externalItemId } = await list(adapter, 'mark-1', state.now());
  await adapter.sellingListPageReading.readSellingListPage(null);
  addressesAsked.length = 0;
  const listing = { externalItemId, urlId: null, shouldReadPrice: true };
  expect(await adapter.importDetailReading.readImportDetail(listing)).toMatchObject({
    succeededValue: { listingDetails: { title: '白い皿' } },
  });
  expect(addressesAsked).toEqual([]);
});
