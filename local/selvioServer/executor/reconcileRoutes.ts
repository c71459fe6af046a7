import { z } from 'zod';
import { awaitedUrlIdsOf } from '../imports/listingsAwaitingItemId.ts';
import { listingFieldValues } from '../listings/listing.ts';
import { findPageOfItem, findTask } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { reopenPage } from '../listings/reopenPage.ts';
import { takeCreatedListing } from '../listings/takeCreatedListing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { bundleCandidateItemIdsOf, takeBundleCandidate } from '../messages/bundleRequests.ts';
import { takeMarketplaceBundle } from '../messages/marketplaceBundles.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, skipped } from '../routeAnswer.ts';
import { soldVariationIdOf } from '../sales/saleIntakes.ts';
import type { PagePlace } from '../sales/sellFromPage.ts';
import { takePieceAsReturned } from '../sales/takePieceAsReturned.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { tradesByPageIdOf, tradesOfPage } from '../sales/tradeLookup.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { isLeased } from '../taskClaim.ts';
import {
  cancelSaleOfPage,
  isHeldForBundle,
  isStoppedByCancellation,
  observeContent,
  takePageAsFree,
  takePageAsGone,
  takePageAsHeld,
  takePageAsSold,
  takePageAsStopped,
} from './pageObservation.ts';
import {
  endRead,
  findRead,
  MILLISECONDS_UNTIL_LISTS_HOLD,
  reconcileListKind,
} from './reconcileReads.ts';

const MAX_LOOKUPS = 20;
const LOOKUPS_FOR_AWAITED_ITEM_IDS = 5;
/** A PC that takes over looks for what was listed, and perhaps sold, since the day before. */
const MILLISECONDS_ENDED_PAGES_ARE_NAMED = 2 * 24 * 60 * 60 * 1000;

const listKinds = z
  .union([reconcileListKind.transform((kind) => [kind]), z.array(reconcileListKind)])
  .default([]);

const readFields = {
  platform_account_id: z.int(),
  list_kind: reconcileListKind,
  read_started_at: z.string(),
};

const pageObservation = z.strictObject({
  external_item_id: z.string(),
  page_observation_kind: z.enum([
    'OPEN',
    'STOPPED',
    'IN_DRAFTS',
    'ENDED_PUBLIC_PAGE',
    'ABSENT',
    'SOLD',
    'HELD_FOR_BUNDLE',
  ]),
  ended_public_page: z
    .strictObject({
      ended_at: z.iso.datetime(),
      has_bids: z.boolean(),
      is_cancelled: z.boolean(),
    })
    .nullable(),
  observed_prices: z.array(
    z.strictObject({
      external_variant_id: z.string().nullable(),
      price: z.int(),
      is_price_set_by_seller: z.boolean().optional(),
    }),
  ),
  reaction_indicators: z
    .strictObject({
      like_count: z.int().nullable(),
      view_count: z.int().nullable(),
      comment_count: z.int().nullable(),
    })
    .nullable(),
  expiry_time_clue: z
    .discriminatedUnion('kind', [
      z.strictObject({ kind: z.literal('END_TIME'), end_time: z.iso.datetime() }),
      z.strictObject({ kind: z.literal('SECONDS_LEFT'), seconds_left: z.int() }),
    ])
    .nullable(),
  cross_listing_mark: z.boolean().nullable(),
  observed_listing_fields: listingFieldValues.optional(),
  observed_shipping: z
    .strictObject({
      shipping_payer: z.string().nullable(),
      shipping_duration: z.string().nullable(),
      shipping_origin_prefecture: z.string().nullable(),
    })
    .optional(),
  platform_listed_at: z.iso.datetime().optional(),
  url_id: z.string().optional(),
  listing_details: z
    .strictObject({
      title: z.string().nullable(),
      description: z.string().nullable(),
      price: z.int().nullable(),
      condition: z.string().nullable(),
      shipping: z.strictObject({
        payer: z.string().nullable(),
        duration: z.string().nullable(),
        origin_prefecture: z.string().nullable(),
      }),
      listing_fields: listingFieldValues,
    })
    .optional(),
  observed_trade_states: z
    .array(
      z.strictObject({
        external_sale_id: z.string(),
        trade_state: z.enum(['IN_PROGRESS', 'COMPLETED', 'CANCELLED']),
      }),
    )
    .optional(),
  bundle_hold: z
    .strictObject({
      bundle_listing_external_item_id: z.string(),
      is_bundle_listing_sold: z.boolean(),
    })
    .optional(),
  bundle_source_external_item_ids: z.array(z.string()).optional(),
});

const searchReport = z.strictObject({
  listing_task_id: z.int(),
  candidate_count: z.enum(['ONE', 'TWO_OR_MORE']),
  candidate_listings: z.array(
    z.strictObject({ external_item_id: z.string(), url_id: z.string().nullable() }),
  ),
  is_read_to_search_boundary: z.boolean(),
  is_left_to_seller: z.boolean(),
});

/** What the server believes of the pages, compared with what the marketplace shows. */
export const reconcileRoutes: readonly Route[] = [
  route(
    'GET api/platform-accounts/{platform_account_id}/pages-to-reconcile/',
    {
      query: { reconcile_list_kinds: listKinds },
      answer: {
        pages_to_reconcile: z.array(
          z.strictObject({
            listing_page_id: z.int(),
            external_item_id: z.string(),
            url_id: z.string().nullable(),
            state: z.enum(['OPEN', 'PAUSED', 'ENDED']),
            last_observed_at: z.iso.datetime(),
            needs_cross_listing_check: z.boolean(),
            needs_sent_shipping_lookup: z.boolean(),
            latest_uncancelled_sold_at: z.iso.datetime().nullable(),
            trades_to_watch: z.array(z.strictObject({ external_sale_id: z.string() })),
          }),
        ),
        uncertain_listing_tasks: z.array(
          z.strictObject({
            listing_task_id: z.int(),
            claimed_at: z.iso.datetime(),
            sent_title: z.string().nullable(),
          }),
        ),
        ended_listing_cleanup_candidates: z.array(
          z.strictObject({ external_item_id: z.string(), ended_at: z.iso.datetime() }),
        ),
        max_lookups_per_reconcile: z.int(),
        awaiting_listing_lookups_reserved_per_reconcile: z.int(),
        bundle_candidate_listings_to_look_up: z.array(
          z.strictObject({ external_item_id: z.string() }),
        ),
        listings_awaiting_item_id_to_look_up: z.array(z.strictObject({ url_id: z.string() })),
      },
    },
    ({ now, query, seller, slots }) => {
      const accountId = slots.platform_account_id;
      const isOwn = platformAccountsOf(seller).accounts.some(
        (one) => one.platformAccountId === accountId && one.releaseCause === null,
      );
      if (!isOwn) throw notAccepted(404, 'E-RECONCILE-101');
      const places = seller.products.flatMap((product) =>
        product.listingSettings
          .filter(({ platformAccountId }) => platformAccountId === accountId)
          .flatMap((setting) => setting.pages.map((page) => ({ page, product, setting }))),
      );
      const tradesByPageId = tradesByPageIdOf(seller);
      const pages = places.flatMap(({ page, product, setting }) => {
        const trades = tradesByPageId.get(page.listingPageId) ?? [];
        const soldTimes = trades
          .filter(({ tradeState }) => tradeState !== 'CANCELLED')
          .map(({ soldAt }) => soldAt);
        const isSaleUnderWay = trades.some(({ tradeState }) => tradeState === 'IN_PROGRESS');
        const hasEndedLately =
          page.endedAt !== null &&
          now.getTime() - Date.parse(page.endedAt) <= MILLISECONDS_ENDED_PAGES_ARE_NAMED;
        if (page.state === 'ENDED' && !isSaleUnderWay && !hasEndedLately) return [];
        return {
          listing_page_id: page.listingPageId,
          external_item_id: page.externalItemId,
          url_id: page.urlId,
          state: page.state,
          last_observed_at: page.observedAt ?? page.openedAt ?? product.createdAt,
          needs_cross_listing_check:
            page.state !== 'ENDED' &&
            page.crossListingCheck === 'UNKNOWN' &&
            PLATFORMS[setting.platformCode].crossListingTarget !== null,
          needs_sent_shipping_lookup: page.state !== 'ENDED' && page.lastSent === null,
          // An ended page is looked up as long as its sale may still be cancelled.
          latest_uncancelled_sold_at: (isSaleUnderWay && soldTimes.sort().at(-1)) || null,
          trades_to_watch: trades.flatMap(({ externalSaleId, tradeState }) =>
            externalSaleId !== null && tradeState === 'IN_PROGRESS'
              ? [{ external_sale_id: externalSaleId }]
              : [],
          ),
        };
      });
      return {
        pages_to_reconcile: pages,
        uncertain_listing_tasks: seller.products
          .flatMap(({ listingSettings }) => listingSettings)
          .filter(({ platformAccountId }) => platformAccountId === accountId)
          .flatMap(({ tasks }) => tasks)
          .flatMap((task) => {
            const { claim, claimedTitles, listingTaskId, state } = task;
            if (state !== 'UNCERTAIN' || !claim || isLeased(task, now)) return [];
            // An uncertain listing is looked for under each title that it may have got.
            return claimedTitles.map((sent_title) => ({
              listing_task_id: listingTaskId,
              claimed_at: claim.claimedAt,
              sent_title,
            }));
          }),
        // Only what Selvio itself has replaced goes from the seller's list of ended listings.
        ended_listing_cleanup_candidates: places.flatMap(({ page }) =>
          query.reconcile_list_kinds.includes('CLOSED_UNSOLD') &&
          page.endedAt &&
          (page.stopCause === 'RELIST' || page.stopCause === 'DUPLICATE')
            ? [{ external_item_id: page.externalItemId, ended_at: page.endedAt }]
            : [],
        ),
        max_lookups_per_reconcile: MAX_LOOKUPS,
        awaiting_listing_lookups_reserved_per_reconcile: LOOKUPS_FOR_AWAITED_ITEM_IDS,
        bundle_candidate_listings_to_look_up: bundleCandidateItemIdsOf(seller, accountId).map(
          (external_item_id) => ({ external_item_id }),
        ),
        listings_awaiting_item_id_to_look_up: awaitedUrlIdsOf(seller, accountId).map((url_id) => ({
          url_id,
        })),
      };
    },
  ),

  route(
    'POST api/reconcile-read-positions/register-observation/',
    {
      body: {
        ...readFields,
        source_kind: z.enum(['LIST_PAGE', 'PAGE_LOOKUP']),
        next_page_position: z.string().nullable(),
        page_observations: z.array(pageObservation),
        uncertain_listing_search_reports: z.array(searchReport),
        bundle_candidate_item_ids_with_unreadable_details: z.array(z.string()).optional(),
        awaiting_url_ids_looked_up: z.array(z.string()).optional(),
      },
      answer: { receipt: z.enum(['ACCEPTED', 'READ_STARTED_AT_MISMATCH']) },
    },
    ({ body, ...surroundings }) => {
      const list = { platformAccountId: body.platform_account_id, listKind: body.list_kind };
      const read = findRead(surroundings.seller, list, body.read_started_at);
      if (!read) return { receipt: 'READ_STARTED_AT_MISMATCH' as const };
      if (body.source_kind === 'LIST_PAGE') {
        read.nextPagePosition = body.next_page_position;
        read.pageCount += 1;
      }
      for (const observation of body.page_observations) {
        const { external_item_id: itemId } = observation;
        const place = findPageOfItem(surroundings.seller, body.platform_account_id, itemId);
        if (place) takeObservation(surroundings, place, observation);
        else takeUnknownListing(surroundings, body.platform_account_id, observation);
      }
      for (const report of body.uncertain_listing_search_reports) {
        settleUncertainListing(surroundings, report);
      }
      return { receipt: 'ACCEPTED' as const };
    },
  ),

  route(
    'POST api/reconcile-read-positions/finish-read/',
    { body: readFields },
    ({ body, ...surroundings }) => {
      const { seller } = surroundings;
      const list = { platformAccountId: body.platform_account_id, listKind: body.list_kind };
      if (!findRead(seller, list, body.read_started_at)) throw skipped();
      endRead(seller, list);
      return {};
    },
  ),
];

function takeObservation(
  surroundings: ListingSurroundings,
  place: PagePlace,
  seen: z.infer<typeof pageObservation>,
): void {
  const { now, seller } = surroundings;
  const { page, setting } = place;
  page.observedAt = now.toISOString();
  page.urlId ??= seen.url_id ?? null;
  if (seen.cross_listing_mark !== null) {
    page.crossListingCheck = seen.cross_listing_mark ? 'CROSS_LISTED' : 'NOT_CROSS_LISTED';
  }
  if (seen.reaction_indicators) {
    const { comment_count, like_count, view_count } = seen.reaction_indicators;
    page.reactions = {
      likeCount: like_count ?? page.reactions?.likeCount ?? null,
      viewCount: view_count ?? page.reactions?.viewCount ?? null,
      commentCount: comment_count ?? page.reactions?.commentCount ?? null,
    };
  }

  for (const { external_sale_id, trade_state } of seen.observed_trade_states ?? []) {
    const sale = tradesOfPage(seller, page).find(
      ({ trade }) => trade.externalSaleId === external_sale_id,
    );
    if (sale) takeTradeState(surroundings, sale, trade_state);
  }

  const hasEndedLongAgo =
    page.endedAt !== null &&
    now.getTime() - new Date(page.endedAt).getTime() > MILLISECONDS_UNTIL_LISTS_HOLD;
  const ended = seen.ended_public_page;
  const hasBuyer = ended
    ? ended.has_bids && !ended.is_cancelled
    : seen.page_observation_kind === 'SOLD';
  if (hasEndedLongAgo && !hasBuyer) cancelSaleOfPage(surroundings, place);
  switch (seen.page_observation_kind) {
    case 'OPEN': {
      page.isOrderCancelled = false;
      const isFreeAgain = isHeldForBundle(page);
      const isOpenAgain =
        page.state === 'ENDED'
          ? hasEndedLongAgo
          : ['EXTERNAL', 'TRADE_CANCELLED'].includes(page.stopCause);
      if (isFreeAgain) takePageAsFree(surroundings, place);
      else if (isOpenAgain) reopenPage(setting, page, { state: 'OPEN', stopCause: 'NONE' });
      if (isFreeAgain || isOpenAgain) takePieceAsReturned(seller, page);
      break;
    }
    case 'STOPPED':
    case 'IN_DRAFTS':
      if (page.state === 'OPEN') takePageAsStopped(surroundings, place);
      else if (isStoppedByCancellation(seller, place)) {
        reopenPage(setting, page, { state: 'PAUSED', stopCause: 'TRADE_CANCELLED' });
      }
      break;
    case 'SOLD':
      takePageAsSold(surroundings, place, 'RECONCILE');
      break;
    case 'ENDED_PUBLIC_PAGE':
      if (hasBuyer) {
        takePageAsSold(surroundings, place, 'RECONCILE');
      } else {
        // A cancelled auction names the end that it would have had.
        if (ended && !ended.is_cancelled) page.lastOnSaleAt = ended.ended_at;
        takePageAsGone(surroundings, place, ended?.is_cancelled ? 'EXTERNAL' : 'EXPIRED');
      }
      break;
    case 'ABSENT':
      takePageAsGone(surroundings, place, 'EXTERNAL');
      break;
    case 'HELD_FOR_BUNDLE':
      takePageAsHeld(surroundings, place, seen.bundle_hold);
      if (seen.bundle_hold) {
        takeBundleCandidate(surroundings, setting.platformAccountId, {
          externalItemId: seen.bundle_hold.bundle_listing_external_item_id,
          price: null,
          sourceItemIds: [seen.external_item_id],
        });
      }
  }

  if (page.state === 'OPEN') page.lastOnSaleAt = now.toISOString();
  // A sync under way changes right now what the page shows.
  if (page.state === 'ENDED' || isLeased(page, now)) return;
  const prices = seen.observed_prices.flatMap(({ external_variant_id, price }) => {
    const variationId = soldVariationIdOf(place, external_variant_id);
    return variationId === null ? [] : [{ variationId, price }];
  });
  if (prices.length > 0) page.isForBidsAlone = false;
  observeContent(surroundings, place, { prices, fields: seen.observed_listing_fields });
}

/** It may be one that the marketplace has made of several others for a buyer. */
function takeUnknownListing(
  surroundings: ListingSurroundings,
  platformAccountId: number,
  seen: z.infer<typeof pageObservation>,
): void {
  const { external_item_id: externalItemId, listing_details: details } = seen;
  const sourceItemIds = seen.bundle_source_external_item_ids ?? [];
  if (details && sourceItemIds.length > 0) {
    const { description, title } = details;
    const texts = { title: title ?? externalItemId, description: description ?? '' };
    const listing = { ...details, ...texts, externalItemId, platformAccountId };
    const isSold = seen.page_observation_kind === 'SOLD';
    takeMarketplaceBundle(surroundings, listing, { isSold, sourceItemIds });
  } else {
    const price = details?.price ?? null;
    takeBundleCandidate(surroundings, platformAccountId, { externalItemId, price, sourceItemIds });
  }
}

/** Exactly one candidate is the listing. Anything else is the seller's to answer. */
function settleUncertainListing(
  surroundings: ListingSurroundings,
  report: z.infer<typeof searchReport>,
): void {
  const found = findTask(surroundings.seller, report.listing_task_id);
  if (found?.task.state !== 'UNCERTAIN' || !found.task.claim) return;
  const { setting, task } = found;
  // A search doesn't tell which variation is which.
  if (task.listingSwitchIds.length > 1) return;
  const [candidate] = report.candidate_listings;
  if (report.candidate_count !== 'ONE' || !candidate || report.is_left_to_seller) return;
  if (findPageOfItem(surroundings.seller, setting.platformAccountId, candidate.external_item_id))
    return;
  // It was found by its title, under which another product is being listed there.
  const isOtherOnItsWay = surroundings.seller.products
    .flatMap(({ listingSettings }) => listingSettings)
    .filter(({ platformAccountId }) => platformAccountId === setting.platformAccountId)
    .flatMap(({ tasks }) => tasks)
    .some(
      (other) =>
        other !== task &&
        other.claim !== null &&
        other.claimedTitles.some((title) => task.claimedTitles.includes(title)),
    );
  if (isOtherOnItsWay) return;
  const listed_variations = task.listingSwitchIds.map((id) => ({
    listing_switch_id: id,
    external_variant_id: null,
  }));
  takeCreatedListing(surroundings, { ...candidate, listed_variations }, null);
}
