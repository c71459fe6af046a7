import { expect, test, vi } from 'vitest';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  ExpiryTimeClueKind,
  PriceSetBySellerConfirmation,
  ReconcileListKind,
  type ReconcileObservationReport,
  type ReconcilePageObservation,
  ReconcileReportSourceKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { CandidateCountKind } from '#executor/jobs/shared/uncertainListingSearch.ts';
import { SelvioReconcileServer } from './reconcileServer.ts';

const OBSERVATION: ReconcilePageObservation = {
  externalItemId: 'i-1',
  observationKind: PageObservationKind.OPEN,
  endedPublicPage: null,
  observedPrices: [],
  reactionIndicators: null,
  expiryTimeClue: null,
  crossListingMark: null,
  observedListingFields: null,
  observedShipping: null,
  listedAt: null,
  urlId: null,
  listingDetails: null,
  observedTradeStates: [],
};

const REPORT: ReconcileObservationReport = {
  platformAccountId: '3',
  reconcileListKind: ReconcileListKind.SELLING,
  readStartedAt: '2026-04-01T09:00:00+09:00',
  sourceKind: ReconcileReportSourceKind.LIST_PAGE,
  pageObservations: [OBSERVATION],
  uncertainListingSearchReports: [],
  bundleCandidateItemIdsWithUnreadableDetails: [],
  awaitingUrlIdsLookedUp: [],
};

function serverAnswering(httpStatus: number, answerBody: unknown) {
  const sent: { readonly path: string; readonly body: unknown }[] = [];
  const send = async (_method: string, path: string, body: unknown) => {
    sent.push({ path, body: JSON.parse(JSON.stringify(body)) });
    return { isReached: true, httpStatus, answerBody } as const;
  };
  return { server: new SelvioReconcileServer({ serverClient: { send } }), sent };
}

async function bodyOf(report: Partial<ReconcileObservationReport>): Promise<unknown> {
  const { sent, server } = serverAnswering(200, { receipt: 'ACCEPTED' });
  await server.sendReconcileObservations({ ...REPORT, ...report });
  return sent[0]?.body;
}

test('what was not seen is left out of a report', async () => {
  expect(await bodyOf({})).toEqual({
    platform_account_id: 3,
    list_kind: 'SELLING',
    read_started_at: '2026-04-01T09:00:00+09:00',
    source_kind: 'LIST_PAGE',
    next_page_position: null,
    page_observations: [
      {
        external_item_id: 'i-1',
        page_observation_kind: 'OPEN',
        ended_public_page: null,
        observed_prices: [],
        reaction_indicators: null,
        expiry_time_clue: null,
        cross_listing_mark: null,
      },
    ],
    uncertain_listing_search_reports: [],
  });
});

test('a candidate for an uncertain listing is named', async () => {
  const search = {
    listingTaskId: '8',
    candidateCount: CandidateCountKind.ONE,
    candidateExternalItemIds: ['i-2'],
    shouldLeaveCandidatesToSeller: false,
  } as const;
  expect(await bodyOf({ uncertainListingSearchReports: [search] })).toMatchObject({
    uncertain_listing_search_reports: [
      {
        listing_task_id: 8,
        candidate_count: 'ONE',
        candidate_listings: [{ external_item_id: 'i-2', url_id: null }],
        is_read_to_search_boundary: true,
        is_left_to_seller: false,
      },
    ],
  });
});

test('the seller is said to have set a price only when that is sure', async () => {
  const { CONFIRMED, UNCONFIRMED } = PriceSetBySellerConfirmation;
  const observedPrices = [
    { externalVariantId: 'a', price: 1, priceSetBySellerConfirmation: CONFIRMED },
    { externalVariantId: 'b', price: 2, priceSetBySellerConfirmation: UNCONFIRMED },
    { externalVariantId: 'c', price: 3 },
  ];
  const pageObservations = [{ ...OBSERVATION, observedPrices }];
  const [a, b, c] = [
    { external_variant_id: 'a', price: 1 },
    { external_variant_id: 'b', price: 2 },
    { external_variant_id: 'c', price: 3 },
  ];
  expect(await bodyOf({ pageObservations })).toMatchObject({
    page_observations: [{ observed_prices: [a, b, c] }],
  });
  expect(await bodyOf({ pageObservations, canMarkPriceSetBySeller: true })).toMatchObject({
    page_observations: [{ observed_prices: [{ ...a, is_price_set_by_seller: true }, c] }],
  });
});

test('an origin that the server does not know is not told', async () => {
  const shipping = { payer: 'SELLER', duration: null, originPrefecture: 'OVERSEAS' };
  const observation: ReconcilePageObservation = {
    ...OBSERVATION,
    observedShipping: shipping,
    expiryTimeClue: { kind: ExpiryTimeClueKind.SECONDS_LEFT, secondsLeft: 59.9 },
    listingDetails: { title: null, description: null, price: null, condition: null, shipping },
  };
  expect(await bodyOf({ pageObservations: [observation] })).toMatchObject({
    page_observations: [
      {
        observed_shipping: { shipping_payer: 'SELLER', shipping_origin_prefecture: null },
        expiry_time_clue: { kind: 'SECONDS_LEFT', seconds_left: 59 },
        listing_details: { shipping: { origin_prefecture: 'OVERSEAS' }, listing_fields: {} },
      },
    ],
  });
});

test.each([
  [200, { receipt: 'READ_STARTED_AT_MISMATCH' }, 'SKIPPED'],
  [409, { answer: 'REFUSED', refusal_reason: 'X', error_number: 'E-X-1' }, 'REFUSED'],
  [500, null, 'NOT_DELIVERED'],
])('observations answered %i %j are %s', async (httpStatus, answerBody, expected) => {
  const { server } = serverAnswering(httpStatus, answerBody);
  expect(await server.sendReconcileObservations(REPORT)).toBe(expected);
});

const PAGES = {
  pages_to_reconcile: [
    {
      external_item_id: 'i-1',
      url_id: null,
      state: 'PAUSED',
      last_observed_at: '2026-04-01T00:00:00Z',
      needs_cross_listing_check: false,
      needs_sent_shipping_lookup: true,
      latest_uncancelled_sold_at: '2026-03-31T00:00:00Z',
      trades_to_watch: [{ external_sale_id: 's-1' }],
    },
  ],
  uncertain_listing_tasks: [],
  ended_listing_cleanup_candidates: [],
  max_lookups_per_reconcile: 5,
  awaiting_listing_lookups_reserved_per_reconcile: 1,
  bundle_candidate_listings_to_look_up: [{ external_item_id: 'i-3' }],
  listings_awaiting_item_id_to_look_up: [{ url_id: 'u-4' }],
};

test('the pages of an account are asked for with the lists to be read', async () => {
  const { sent, server } = serverAnswering(200, PAGES);
  const { DRAFTS, SELLING } = ReconcileListKind;
  expect(await server.readPagesToReconcile('3', [SELLING, DRAFTS])).toEqual({
    kind: 'ANSWERED',
    pagesOfAccount: {
      pagesToReconcile: [
        {
          externalItemId: 'i-1',
          urlId: null,
          state: 'PAUSED',
          lastObservedAt: new Date('2026-04-01T00:00:00Z'),
          needsCrossListingCheck: false,
          needsSentShippingLookup: true,
          latestUncancelledSoldAt: new Date('2026-03-31T00:00:00Z'),
          tradesToWatch: [{ externalSaleId: 's-1' }],
        },
      ],
      uncertainListingTasks: [],
      endedListingCleanupCandidates: [],
      maxLookupsPerReconcile: 5,
      awaitingListingLookupsReservedPerReconcile: 1,
      canMarkPriceSetBySeller: false,
      bundleCandidateItemIdsToLookUp: ['i-3'],
      awaitingUrlIdsToLookUp: ['u-4'],
    },
  });
  expect(sent[0]?.path).toBe(
    'api/platform-accounts/3/pages-to-reconcile/?reconcile_list_kinds=SELLING&reconcile_list_kinds=DRAFTS',
  );
});

test('what only the server knows yet keeps no page from being looked at', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { server } = serverAnswering(200, {
    ...PAGES,
    pages_to_reconcile: PAGES.pages_to_reconcile.map((page) => ({ ...page, state: 'RESERVED' })),
    uncertain_listing_tasks: [{ listing_task_id: 7 }],
  });
  expect(await server.readPagesToReconcile('3', [])).toMatchObject({
    pagesOfAccount: {
      pagesToReconcile: [{ externalItemId: 'i-1', state: null }],
      uncertainListingTasks: [],
    },
  });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test('only an account that is gone is a refusal', async () => {
  const readAnswered = (errorNumber: string) =>
    serverAnswering(404, { error_number: errorNumber }).server.readPagesToReconcile('3', []);
  expect(await readAnswered('E-RECONCILE-101')).toEqual({ kind: 'REFUSED' });
  await expect(readAnswered('E-SERVER-404')).rejects.toThrow('E-SERVERPORT-001');
});
