import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { buyListing } from '../../../../local/marketplaces/marketplaceDeeds.ts';
import { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { YahooAuctionClosedListingDeletion } from './listing/yahooAuctionClosedListingDeletion.ts';
import { yahooAuctionAdapterOf } from './yahooAuctionAdapter.ts';

const LISTING_FIELDS = { category_id: 2222, ship_method: 'is_jp_yupacket_official_ship' };

testMarketplaceRoad({
  platformCode: 'YAHOO_AUCTION',
  listingFields: LISTING_FIELDS,
  writeRoutes: {
    create: { host: 'yahooAuction', routeKey: 'POST /sell/jp/config/submit' },
    edit: { host: 'yahooAuction', routeKey: 'POST /sell/jp/config/submit' },
    end: { host: 'yahooAuction', routeKey: 'PUT /api/sell/v1/items/{auctionId}/close' },
    resume: null,
    answer: {
      host: 'yahooAuctionTradeContact',
      routeKey: 'POST /web/api/secure/trade/web/secure/trade/v1/messages',
    },
  },
  readingsLacking: ['settlements'],
  login: 'yahoo',
  changesOnlyPriceWhileOpen: true,
  salesListKind: SalesListKind.HISTORY,
  portsOf: ({ pageExecutionOf, sessionOf, state }) => ({
    ...adapterOf(
      sessionOf('YAHOO_AUCTION'),
      () => state.now(),
      new PlatformPageReopening(pageExecutionOf('YAHOO_AUCTION'), 'YAHOO_AUCTION'),
    ),
    settlementSourceReading: null,
  }),
});

function adapterOf(
  session: PlatformSession,
  now: () => Date,
  pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'> = {
    reopenPlatformPage: () => Promise.reject(new Error('not asked')),
  },
): ReturnType<typeof yahooAuctionAdapterOf> {
  return yahooAuctionAdapterOf({
    session,
    clock: { now, serverNow: now },
    pageReopening,
    closedListingDeletion: new YahooAuctionClosedListingDeletion({
      session,
      notDeletedLog: { logClosedListingNotDeleted: () => {} },
    }),
    sameTitleResendLog: { logSameTitleResend: () => {} },
    firstCreationRequestTimes: { keepFirstSendingTime: async () => ({ isKept: true }) },
  });
}

test('an auction is reconciled, imported and sold', async () => {
  await using marketplaces = await openMarketplaces();
  const { state } = marketplaces;
  const adapter = adapterOf(marketplaces.sessionOf('YAHOO_AUCTION'), () => state.now());
  const deed = () => ({ account: state.accountOf('YAHOO_AUCTION'), now: state.now() });
  const sentImage = await adapter.imageSending.sendImage({
    fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
    contentType: 'image/jpeg',
    fileName: 'a.jpg',
    displayOrder: 0,
  });
  const variant = { variationId: '1', variationName: null, price: 900, quantity: 1 };
  const created = await adapter.listingCreation.createListing({
    listingTaskId: '57',
    platformAccountId: '3',
    title: '白い皿',
    description: '一行目\n二行目',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields: LISTING_FIELDS,
    variants: [{ ...variant, skuCode: null, janCode: null }],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt: state.now(),
    isStillToCreate: async () => true,
  });
  const externalItemId = created.kind === 'LISTING_CREATED' ? created.externalItemId : '';
  const target = { externalItemId, urlId: null };

  const { listPageReadings } = adapter.reconcileReading;
  expect(await listPageReadings.SELLING?.readReconcileListPage(null)).toMatchObject({
    succeededValue: {
      listingsSeen: [
        {
          externalItemId,
          observedPrices: [{ price: 900, priceSetBySellerConfirmation: 'CONFIRMED' }],
        },
      ],
    },
  });
  expect(await adapter.reconcileReading.lookUpPage(target)).toMatchObject({
    succeededValue: {
      pageState: { observationKind: 'OPEN' },
      expiryTimeClue: { kind: 'END_TIME' },
    },
  });
  expect(await adapter.importDetailReading.readImportDetail(target)).toMatchObject({
    succeededValue: {
      listingState: 'OPEN',
      listingDetails: {
        title: '白い皿',
        description: '一行目\n二行目',
        condition: 'NEW',
        imageUrls: [expect.any(String)],
        shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
        listingFields: { category_id: '2222' },
        auctionResubmit: { remainingResubmitCount: 0, hasBids: false },
      },
    },
  });

  buyListing(deed(), externalItemId);
  expect(await adapter.saleConfirmationLookup.lookUpSale(target)).toMatchObject({
    saleReading: { kind: 'SOLD' },
  });
  expect(await adapter.importDetailReading.readImportDetail(target)).toEqual({
    isSucceeded: true,
    succeededValue: { listingState: 'SOLD' },
  });
});
