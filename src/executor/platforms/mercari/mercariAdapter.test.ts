import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ListingTaskSendingOutcomeKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  askQuestion,
  buyListing,
  completeTrade,
} from '../../../../local/marketplaces/marketplaceDeeds.ts';
import { askForBundle } from '../../../../local/marketplaces/mercari/mercariBundles.ts';
import { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { MUG_PHOTO } from '../../../../local/marketplaces/testing/mugPhoto.ts';
import { mercariShippingClassMasterOf } from './listing/mercariShippingClassMaster.ts';
import { mercariAdapterOf } from './mercariAdapter.ts';
import { MercariOrderedDateReading } from './settlements/mercariOrderedDateReading.ts';
import { MercariSettlementReading } from './settlements/mercariSettlementReading.ts';
import { sessionAnswering } from './testing/sessionAnswering.ts';

type OpenMarketplaces = Awaited<ReturnType<typeof openMarketplaces>>;

testMarketplaceRoad({
  platformCode: 'MERCARI',
  listingFields: { category_id: '22', ship_method: '14' },
  writeRoutes: {
    create: { host: 'mercariInterface', routeKey: 'POST /sellers/sell' },
    edit: { host: 'mercariInterface', routeKey: 'POST /items/edit' },
    end: { host: 'mercariInterface', routeKey: 'POST /items/update_status' },
    resume: { host: 'mercariInterface', routeKey: 'POST /items/update_status' },
    answer: { host: 'mercariInterface', routeKey: 'POST /transaction_messages/post' },
  },
  readingsLacking: ['the closed list'],
  login: 'mercari',
  salesListKind: SalesListKind.ACTIVE,
  portsOf: (marketplaces) => ({
    ...adapterOf(marketplaces),
    settlementSourceReading: new MercariSettlementReading(marketplaces.sessionOf('MERCARI')),
  }),
});

function adapterOf({
  sessionOf,
}: Pick<OpenMarketplaces, 'sessionOf'>): ReturnType<typeof mercariAdapterOf> {
  return mercariAdapterOf(
    sessionOf('MERCARI'),
    { issueEditRequestToken: () => randomUUID().replaceAll('-', '') },
    { issueListingSessionId: randomUUID },
  );
}

const PHOTO = {
  fileBytes: MUG_PHOTO,
  contentType: 'image/jpeg',
  fileName: 'a.jpg',
  displayOrder: 0,
};

async function list(
  { imageSending, listingCreation }: ReturnType<typeof mercariAdapterOf>,
  listingTaskId: string,
): Promise<string> {
  const sentImage = await imageSending.sendImage(PHOTO);
  const variant = { variationId: '1', variationName: null, skuCode: null, janCode: null };
  const created = await listingCreation.createListing({
    listingTaskId,
    platformAccountId: '3',
    title: '白い皿',
    description: '使っていません。',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields: { category_id: '22', ship_method: '14' },
    variants: [{ ...variant, price: 900, quantity: 1 }],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt: new Date(),
    isStillToCreate: async () => true,
  });
  if (created.kind === ListingTaskSendingOutcomeKind.LISTING_CREATED) return created.externalItemId;
  throw new Error(`not listed: ${JSON.stringify(created)}`);
}

test('a listing is looked up, commented on and sold, and the day of its order read', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const account = marketplaces.state.accountOf('MERCARI');
  const deed = () => ({ account, now: marketplaces.state.now() });
  const externalItemId = await list(adapter, '57');
  const page = { externalItemId, urlId: externalItemId };

  const { reconcileReading } = adapter;
  expect(await reconcileReading.lookUpPage(page)).toMatchObject({
    succeededValue: {
      pageState: { observationKind: 'OPEN' },
      listingDetails: { title: '白い皿', condition: 'NEW' },
      observedShipping: { payer: 'SELLER', originPrefecture: 'TOKYO' },
    },
  });

  askQuestion(deed(), externalItemId, '値下げできますか');
  const answer = await adapter.publicComment.sendPublicComment({ page, body: 'できません' });
  expect(answer).toMatchObject({ kind: 'COMMENT_SENT' });
  expect(await adapter.publicComment.readPublicComments(page)).toMatchObject({
    succeededValue: [
      { body: '値下げできますか', isWrittenBySeller: false },
      { body: 'できません', isWrittenBySeller: true },
    ],
  });
  const externalCommentId = answer.kind === 'COMMENT_SENT' ? answer.externalCommentId : '';
  expect(
    await adapter.publicComment.deletePublicComment({ page, externalCommentId }),
  ).toMatchObject({ isSucceeded: true });

  const { externalSaleId } = buyListing(deed(), externalItemId);
  expect(await adapter.saleConfirmationLookup.lookUpSale(page)).toMatchObject({
    saleReading: { kind: 'SOLD' },
  });
  const facts = await adapter.inboxViewing.readTradingListFacts();
  expect(facts.isSucceeded && facts.succeededValue.get(externalItemId)).toMatchObject({
    itemName: '白い皿',
    soldPrice: 900,
  });
  completeTrade(deed(), externalSaleId);
  const session = marketplaces.sessionOf('MERCARI');
  const dates = new MercariOrderedDateReading(session, { waitMilliseconds: async () => {} });
  expect(await dates.readOrderedDates({ externalSettlementIds: [externalItemId] })).toMatchObject({
    succeededValue: { orderedDates: [{ externalSettlementId: externalItemId }] },
  });
});

test('a bundle is accepted once, and photos find categories and sold things', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const account = marketplaces.state.accountOf('MERCARI');
  const itemIds = [await list(adapter, '1'), await list(adapter, '2')];
  const requestId = askForBundle({ account, now: marketplaces.state.now() }, itemIds, 1500);

  const { bundleRequestReading, listPageReadings } = adapter.inboxReading;
  expect(await listPageReadings.NOTICE?.readInboxListPage(null)).toMatchObject({
    succeededValue: { arrivals: [{ externalBundleRequestId: requestId }] },
  });
  expect(await bundleRequestReading?.readBundleRequest(requestId)).toMatchObject({
    succeededValue: { suggestedPrice: 1500, requestedExternalItemIds: itemIds },
  });
  const accept = {
    externalBundleRequestId: requestId,
    price: 1500,
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    shippingMethod: '14',
  } as const;
  expect(await adapter.bundleAccept.acceptBundleRequest(accept)).toMatchObject({
    succeededValue: {
      price: 1500,
      condition: 'NEW',
      listingFields: { category_id: '22', ship_method: '14' },
    },
  });
  expect(await adapter.bundleAccept.acceptBundleRequest(accept)).toMatchObject({
    isSucceeded: false,
  });
  expect(account.records.listings).toHaveLength(3);

  expect(await adapter.categoryInference?.inferCategoriesFromImage(PHOTO)).toEqual({
    isSucceeded: true,
    succeededValue: { inferredCategoryIds: ['1', '3'], candidateBrandIds: [] },
  });
  const photo = { photoBase64: Buffer.from(PHOTO.fileBytes).toString('base64') };
  expect(
    await adapter.marketResearch?.researchSoldListings(photo, 'NO_VISIBLE_DAMAGE'),
  ).toMatchObject({ isSucceeded: true });
});

test('a parcel size that the master lacks is told before anything is sent', () => {
  const { endpointsAsked, session } = sessionAnswering({});
  const tokens = { issueEditRequestToken: () => '' };
  const shippingClassMaster = mercariShippingClassMasterOf({
    classes: [{ id: 2, shippingFee: 700 }],
  });
  const { categoryInference, listingFieldMasterCheck, marketResearch } = mercariAdapterOf(
    session,
    tokens,
    undefined,
    shippingClassMaster ? { shippingClassMaster } : {},
  );
  const failureOf = (ship_class: string) =>
    listingFieldMasterCheck.findFieldMissingFromMaster({ ship_method: '16', ship_class });
  expect(failureOf('2')).toBeNull();
  expect(failureOf('3')).not.toBeNull();
  expect([categoryInference, marketResearch]).toEqual([null, null]);
  expect(endpointsAsked()).toEqual([]);
});

const PROFILE = { body: { result: 'OK', data: { id: 7, name: '店' } } };
const CANCELLED = { body: { result: 'OK', data: { status: 'cancel', name: '皿' } } };

test('a cancelled item is gone: neither an absent page nor one without comments', async () => {
  const { session } = sessionAnswering({ 'items/get': CANCELLED });
  const adapter = adapterOf({ sessionOf: () => session });
  const page = { externalItemId: 'm1', urlId: 'm1' };
  for (const outcome of [
    await adapter.reconcileReading.lookUpPage(page),
    await adapter.publicComment.readPublicComments(page),
  ]) {
    expect(outcome).toMatchObject({
      triage: { meaning: 'ALREADY_GONE', errorNumber: 'E-PLATFORM-140' },
    });
  }
});

test('own listings that never end are not taken for all of them', async () => {
  const item = { id: 'm1', name: '皿', updated: 2_000_000_000, pager_id: 5 };
  const { endpointsAsked, session } = sessionAnswering({
    'users/get_profile': PROFILE,
    'items/get_items': { body: { data: [item], meta: { has_next: true } } },
  });
  const { ownListingReading } = adapterOf({ sessionOf: () => session });
  expect(
    await ownListingReading.readOwnListingsSince(new Date('2026-04-01T00:00:00Z')),
  ).toMatchObject({ succeededValue: { isReadPastBoundary: false } });
  expect(endpointsAsked()).toHaveLength(101);
});

test('values that could reach another listing are refused before any request', async () => {
  const { endpointsAsked, session } = sessionAnswering({});
  const adapter = adapterOf({ sessionOf: () => session });
  const page = { externalItemId: 'm1', urlId: 'm1' };
  const accept = {
    externalBundleRequestId: 'b',
    price: 0,
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    shippingMethod: '14',
  } as const;
  const { bundleAccept, inboxReading, inboxViewing, publicComment, reconcileReading } = adapter;
  const thread = adapter.tradeMessageThreadReading;
  const period = { periodFrom: '2025-02-29', periodTo: '2025-03-01' };
  for (const [errorNumber, call] of [
    ['E-RECONCILE-601', reconcileReading.listPageReadings.SELLING?.readReconcileListPage('7')],
    ['E-ADAPTER-111', publicComment.sendPublicComment({ page, body: '𠮷'.repeat(1001) })],
    ['E-ADAPTER-111', publicComment.sendPublicComment({ page, body: ' \r\n' })],
    ['E-ADAPTER-112', publicComment.deletePublicComment({ page, externalCommentId: '12a' })],
    ['E-ADAPTER-120', thread.readTradeMessageThread({ externalItemId: '' }, '7')],
    ['E-ADAPTER-121', thread.readTradeMessageThread(page, '')],
    ['E-ADAPTER-122', inboxViewing.readInboxView('')],
    ['E-ADAPTER-180', inboxReading.listPageReadings.NOTICE?.readInboxListPage('')],
    ['E-ADAPTER-181', inboxReading.bundleRequestReading?.readBundleRequest('')],
    ['E-ADAPTER-181', bundleAccept.acceptBundleRequest({ ...accept, externalBundleRequestId: '' })],
    ['E-ADAPTER-182', bundleAccept.acceptBundleRequest(accept)],
    [
      'E-SETTLEMENTIMPORT-101',
      new MercariSettlementReading(session).readSettlementSource({ period }),
    ],
  ] as const) {
    await expect(call).rejects.toMatchObject({ errorNumber });
  }
  expect(endpointsAsked()).toEqual([]);
});
