import {
  ExpiryTimeClueKind,
  type ObservedPrice,
  PriceSetBySellerConfirmation,
  type ReconcileObservationReport,
  type ReconcilePageObservation,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { PREFECTURES } from '#shared/prefectures.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';

const KNOWN_ORIGINS: ReadonlySet<string | null> = new Set(['UNDECIDED', ...PREFECTURES]);

/** What was seen. A field that is undefined is left out of the JSON. */
export function reconcileObservationBodyOf(
  operationId: string,
  report: ReconcileObservationReport,
): object {
  const pricesOf = report.canMarkPriceSetBySeller ? markedPricesOf : plainPricesOf;
  return {
    source_kind: report.sourceKind,
    next_page_position: report.nextPagePosition ?? null,
    page_observations: report.pageObservations.map((observation) => ({
      ...pageObservationBodyOf(observation),
      observed_prices: pricesOf(observation.observedPrices),
    })),
    uncertain_listing_search_reports: report.uncertainListingSearchReports.map((search) => ({
      listing_task_id: serverIdOf(operationId, 'listingTaskId', search.listingTaskId),
      candidate_count: search.candidateCount,
      candidate_listings: search.candidateExternalItemIds.map((externalItemId) => ({
        external_item_id: externalItemId,
        url_id: null,
      })),
      is_read_to_search_boundary: true,
      is_left_to_seller: search.shouldLeaveCandidatesToSeller,
    })),
    bundle_candidate_item_ids_with_unreadable_details: unlessEmpty(
      report.bundleCandidateItemIdsWithUnreadableDetails,
    ),
    awaiting_url_ids_looked_up: unlessEmpty(report.awaitingUrlIdsLookedUp),
  };
}

function pageObservationBodyOf(observation: ReconcilePageObservation): object {
  const { bundleHold, endedPublicPage, listingDetails, observedShipping, reactionIndicators } =
    observation;
  return {
    external_item_id: observation.externalItemId,
    page_observation_kind: observation.observationKind,
    ended_public_page: endedPublicPage && {
      ended_at: endedPublicPage.endedAt.toISOString(),
      has_bids: endedPublicPage.hasBids,
      is_cancelled: endedPublicPage.isCancelled,
    },
    reaction_indicators: reactionIndicators && {
      like_count: reactionIndicators.likeCount,
      view_count: reactionIndicators.viewCount,
      comment_count: reactionIndicators.commentCount,
    },
    expiry_time_clue: expiryTimeClueBodyOf(observation.expiryTimeClue),
    cross_listing_mark: observation.crossListingMark,
    observed_listing_fields: observation.observedListingFields ?? undefined,
    observed_shipping: observedShipping
      ? {
          shipping_payer: observedShipping.payer,
          shipping_duration: observedShipping.duration,
          shipping_origin_prefecture: KNOWN_ORIGINS.has(observedShipping.originPrefecture)
            ? observedShipping.originPrefecture
            : null,
        }
      : undefined,
    platform_listed_at: observation.listedAt?.toISOString(),
    url_id: observation.urlId ?? undefined,
    listing_details: listingDetails
      ? {
          title: listingDetails.title,
          description: listingDetails.description,
          price: listingDetails.price,
          condition: listingDetails.condition,
          shipping: {
            payer: listingDetails.shipping.payer,
            duration: listingDetails.shipping.duration,
            origin_prefecture: listingDetails.shipping.originPrefecture,
          },
          listing_fields: {},
        }
      : undefined,
    observed_trade_states: unlessEmpty(
      observation.observedTradeStates.map(({ externalSaleId, tradeState }) => ({
        external_sale_id: externalSaleId,
        trade_state: tradeState,
      })),
    ),
    bundle_hold: bundleHold && {
      bundle_listing_external_item_id: bundleHold.bundleListingExternalItemId,
      is_bundle_listing_sold: bundleHold.isBundleListingSold,
    },
    bundle_source_external_item_ids: observation.bundleSourceExternalItemIds,
  };
}

function expiryTimeClueBodyOf(clue: ReconcilePageObservation['expiryTimeClue']): object | null {
  switch (clue?.kind) {
    case undefined:
      return null;
    case ExpiryTimeClueKind.END_TIME:
      return { kind: clue.kind, end_time: clue.endTime.toISOString() };
    case ExpiryTimeClueKind.SECONDS_LEFT:
      return { kind: clue.kind, seconds_left: Math.floor(clue.secondsLeft) };
  }
}

const plainPriceOf = ({ externalVariantId, price }: ObservedPrice): object => ({
  external_variant_id: externalVariantId,
  price,
});

const plainPricesOf = (prices: readonly ObservedPrice[]): readonly object[] =>
  prices.map(plainPriceOf);

/** A price that may be the marketplace's own doing says nothing of the seller's. */
function markedPricesOf(prices: readonly ObservedPrice[]): readonly object[] {
  const { CONFIRMED, UNCONFIRMED } = PriceSetBySellerConfirmation;
  return prices
    .filter(({ priceSetBySellerConfirmation }) => priceSetBySellerConfirmation !== UNCONFIRMED)
    .map((price) =>
      price.priceSetBySellerConfirmation === CONFIRMED
        ? { ...plainPriceOf(price), is_price_set_by_seller: true }
        : plainPriceOf(price),
    );
}

const unlessEmpty = <Element>(list: readonly Element[]): readonly Element[] | undefined =>
  list.length > 0 ? list : undefined;
