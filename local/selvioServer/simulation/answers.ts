import { isHeld } from '../bulkOperations/bulkProgress.ts';
import { bulkOperationsOf } from '../bulkOperations/startBulkOperation.ts';
import { priceMismatchesOf } from '../listings/mismatches.ts';
import { cancellationQuestionOf } from '../sales/cancellationQuestion.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import type { Trade } from '../sales/trade.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { cancel } from './buyerDeeds.ts';
import { OrderState } from './marketplace.ts';
import type { Shop } from './shop.ts';

/** The seller answers whatever Selvio asks, and truly. */
export function answerAll(shop: Shop): void {
  // What comes back may be what another buyer waits for.
  bringBackCancelledPieces(shop);
  disappointBuyers(shop);
  sayWhatHasSold(shop);
  settleUncertainListings(shop);
  settlePrices(shop);
  continueBulkOperations(shop);
}

/** Whether the books and the stock still wait for the seller. */
export function isAskedAboutSales({ server: { seller } }: Shop): boolean {
  return (
    saleIntakesOf(seller).intakes.some(({ state }) => state !== 'IGNORED') ||
    seller.products.some((product) =>
      product.trades.some((trade) => cancellationQuestionOf(seller, { product, trade })),
    )
  );
}

/** What two have bought, only one of them gets. */
function disappointBuyers(shop: Shop): void {
  for (const { variationId } of shop.products.flatMap(({ variations }) => variations)) {
    const orders = shop.marketplaces
      .flatMap((marketplace) => marketplace.orders)
      .filter(({ state, variant }) => {
        return variant.variationId === variationId && state === OrderState.IN_PROGRESS;
      });
    if (shop.piecesOf(variationId) >= 0 || orders.length === 0) continue;
    shop.tell(`cancelled for want of a piece: ${cancel(shop, shop.random.pick(orders))}`);
  }
}

function sayWhatHasSold(shop: Shop): void {
  for (const { externalItemId, saleIntakeId, state } of saleIntakesOf(shop.server.seller).intakes) {
    if (state !== 'UNLINKED' && state !== 'UNCONFIRMED') continue;
    const variation_id = shop.soldVariationOf(externalItemId);
    const path = `api/sale-intakes/${saleIntakeId}`;
    const answer =
      state === 'UNLINKED'
        ? shop.press(`${path}/link-to-product/`, {
            product_id: shop.productWith(variation_id).productId,
            variation_id,
          })
        : shop.press(`${path}/treat-as-sold/`, { variation_id });
    shop.tell(`answer: ${externalItemId} was ${variation_id}: ${answer.outcome}`);
  }
}

function bringBackCancelledPieces(shop: Shop): void {
  const trades = shop.server.seller.products.flatMap((product) =>
    product.trades.map((trade) => ({ product, trade })),
  );
  for (const place of trades) {
    const question = cancellationQuestionOf(shop.server.seller, place);
    const { cancellation, quantity, variationId } = place.trade;
    if (!question || !cancellation) continue;
    // A size that is no longer sold gives its piece to another one.
    const destinationId = question.return_destinations[0]?.variation_id ?? null;
    const isOnlyAboutListing = question.question === 'ASK_WHETHER_TO_RELIST';
    const isThere = !isUnfilled(shop, place.trade);
    const isBroken = isThere && !isOnlyAboutListing && shop.random.happens(0.2);
    const isGone = !isOnlyAboutListing && (!isThere || isBroken);
    const choice = isGone ? 'KEEP_STOCK' : 'RETURN_STOCK';
    const { isDone, outcome } = shop.press(
      `api/sale-cancellations/${cancellation.saleCancellationId}/answer-stock-return/`,
      {
        stock_return_choice: isOnlyAboutListing ? null : choice,
        return_destination_variation_id: isGone ? null : destinationId,
        listing_switch_ids_to_list: isGone
          ? []
          : question.listing_switch_choices
              .filter(({ variation }) => variation.variation_id === (destinationId ?? variationId))
              .map(({ listing_switch_id }) => listing_switch_id),
        component_return_destinations: [],
      },
    );
    if (isDone && (isBroken || (!isGone && destinationId !== null))) {
      shop.addPieces(variationId, -quantity);
    }
    if (isDone && !isGone && destinationId !== null) shop.addPieces(destinationId, quantity);
    shop.tell(`answer: ${variationId} ${isGone ? 'is not there' : 'is back'}: ${outcome}`);
  }
}

/** Whether two had bought the piece. */
function isUnfilled(
  { marketplaces, server }: Shop,
  { externalSaleId, listingPageId }: Trade,
): boolean {
  const page = server.seller.products
    .flatMap(({ listingSettings }) => listingSettings)
    .flatMap(({ pages }) => pages)
    .find((one) => one.listingPageId === listingPageId);
  return marketplaces
    .flatMap(({ orders }) => orders)
    .some(
      (one) =>
        one.isUnfilled &&
        one.listing.externalItemId === page?.externalItemId &&
        [null, one.externalSaleId].includes(externalSaleId),
    );
}

function settleUncertainListings(shop: Shop): void {
  const settings = shop.server.seller.products.flatMap((product) => product.listingSettings);
  for (const setting of settings) {
    const { platformCode, switches, tasks } = setting;
    for (const task of tasks) {
      const { listingSwitchIds, listingTaskId, state } = task;
      if (state !== 'UNCERTAIN') continue;
      const variationIds = switches
        .filter(({ listingSwitchId }) => listingSwitchIds.includes(listingSwitchId))
        .map(({ variationId }) => variationId);
      const listing = shop
        .marketplaceOf(platformCode)
        .offers.find(
          (offer) =>
            variationIds.includes(offer.variant.variationId) &&
            !shop.isKnownToSelvio(offer.listing),
        )?.listing;
      const answer = shop.press(`api/listing-tasks/${listingTaskId}/resolve-uncertain/`, {
        resolution_choice: listing ? 'LINK_LISTING' : 'RELIST',
        is_relist_confirmed: !listing,
        listing_to_link: listing
          ? {
              external_item_id: listing.externalItemId,
              url_id: null,
              listed_variations: listingSwitchIds.map((id) => ({
                listing_switch_id: id,
                external_variant_id: null,
              })),
            }
          : null,
      });
      const found = listing ? `is ${listing.externalItemId}` : 'was not listed';
      shop.tell(`answer: on ${platformCode} it ${found}: ${answer.outcome}`);
    }
  }
}

/** What a PC has left undone goes on only when the seller still wants it. */
function continueBulkOperations(shop: Shop): void {
  for (const operation of bulkOperationsOf(shop.server.seller).operations) {
    if (!isHeld(operation, shop.clock.now())) continue;
    const answer = shop.press(`api/bulk-operations/${operation.bulkOperationId}/resume-answer/`, {
      answer: 'CONTINUE_SENDING',
      answering_device_id: null,
    });
    shop.tell(`answer: ${operation.kind} goes on: ${answer.outcome}`);
  }
}

/** Somebody has changed them on the marketplace. */
function settlePrices(shop: Shop): void {
  const { seller } = shop.server;
  for (const product of seller.products) {
    for (const setting of product.listingSettings) {
      for (const page of setting.pages.filter(({ state }) => state !== 'ENDED')) {
        const changed = priceMismatchesOf(product, setting, page, sellerSettingsOf(seller));
        if (changed.length === 0) continue;
        const isTakenOver = shop.random.happens(0.5);
        const answer = shop.press(
          `api/listing-pages/${page.listingPageId}/resolve-price-mismatch/`,
          {
            choice: isTakenOver ? 'COPY_PLATFORM_PRICE' : 'REVERT_TO_SELVIO_PRICE',
            observed_prices: changed.map((one) => ({
              variation_id: one.variationId,
              observed_price: one.observedPrice,
            })),
            copy_destination: isTakenOver ? 'PLATFORM_PRICE' : null,
            is_warned_content_sending_confirmed: false,
            is_origin_price_change_confirmed: true,
          },
        );
        const choice = isTakenOver ? 'holds' : "gives way to Selvio's";
        shop.tell(`answer: the price of ${page.externalItemId} ${choice}: ${answer.outcome}`);
      }
    }
  }
}
