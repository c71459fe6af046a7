import { variationIdsOn } from '../listings/listing.ts';
import { priceMismatchesOf } from '../listings/mismatches.ts';
import { finalPriceOf } from '../listings/pageContent.ts';
import type { Product } from '../products/product.ts';
import { attentionsOf } from '../products/productAttentions.ts';
import { preferenceOf, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { isAskedAboutSales } from './answers.ts';
import { OrderState } from './marketplace.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;
const LONGEST_WAIT_OF_TASK = 15 * MINUTE;

/** The first thing that doesn't hold though nothing has happened for a while, or null. */
export function findBroken(shop: Shop): string | null {
  const isAsked = isAskedAboutSales(shop);
  const found = [
    ...(isAsked ? [] : [salesCountedWrongly(shop), ...stocksThatAreNot(shop)]),
    ...placesOf(shop).flatMap((place) => INVARIANTS.map((find) => find(shop, place, isAsked))),
  ];
  return found.find((one) => one !== null) ?? null;
}

/** A variation on a marketplace where it may be sold. */
type Place = ReturnType<typeof placesOf>[number];

function placesOf(shop: Shop) {
  return shop.products.flatMap((product) =>
    product.listingSettings.flatMap((setting) =>
      setting.switches.map((ownSwitch) => {
        const { variationId } = ownSwitch;
        const { offers, platform } = shop.marketplaceOf(setting.platformCode);
        return {
          name: `${setting.platformCode} ${variationId}`,
          product,
          setting,
          ownSwitch,
          platform,
          variationId,
          offers: offers
            .filter(({ variant }) => variant.variationId === variationId)
            .map((offer) => ({
              ...offer,
              page: setting.pages.find(
                ({ externalItemId }) => externalItemId === offer.listing.externalItemId,
              ),
            }))
            // Of a listing made by hand that belongs to no product yet, Selvio knows nothing.
            .filter(({ listing, page }) => page || !listing.isMadeByHand),
          task: setting.tasks.find(({ listingSwitchIds }) =>
            listingSwitchIds.includes(ownSwitch.listingSwitchId),
          ),
        };
      }),
    ),
  );
}

type Invariant = (shop: Shop, place: Place, isAsked: boolean) => string | null;

/** Something waits for an answer. */
const isSellerTold = ({ clock, server }: Shop, product: Product): boolean =>
  attentionsOf(server.seller, product, clock.now()).length > 0;

const isOnSaleOnce: Invariant = (_shop, { name, offers }) =>
  offers.length > 1
    ? `${name} is on sale twice: ${offers.map(({ listing }) => listing.externalItemId)}`
    : null;

const isThereToBeSold: Invariant = (shop, { name, offers, variationId }, isAsked) =>
  offers.length > 0 && !isAsked && shop.piecesOf(variationId) <= 0
    ? `${name} is on sale and gone`
    : null;

const isMeantToBeSold: Invariant = (_shop, { name, offers, ownSwitch }) =>
  offers.length > 0 && !ownSwitch.isOn ? `${name} is on sale and was withdrawn` : null;

/** Whether an auction shows the piece there already, which is enough unless the seller wants both. */
const isShownThroughAuction = (shop: Shop, { setting, variationId }: Place): boolean =>
  shop.marketplaces.some(
    ({ offers, platform, platformCode }) =>
      platform.crossListingTarget === setting.platformCode &&
      !preferenceOf(sellerSettingsOf(shop.server.seller), platformCode)
        .shouldListIndependentlyOnCrossListingTarget &&
      offers.some(
        ({ listing, variant }) =>
          listing.isCrossListed &&
          variant.variationId === variationId &&
          shop.isKnownToSelvio(listing),
      ),
  );

const isShownOnce: Invariant = (shop, place) =>
  place.offers.some(({ listing }) => !listing.isMadeByHand) && isShownThroughAuction(shop, place)
    ? `${place.name} is on sale beside the auction that shows it`
    : null;

const isSoldWhereWanted: Invariant = (shop, place, isAsked) => {
  const { name, offers, ownSwitch, product, setting, task, variationId } = place;
  const isWanted =
    ownSwitch.isOn &&
    !ownSwitch.isLeftOut &&
    !product.isTrashed &&
    // What an auction has shown there is not listed again after its end, as the settings say.
    !(shop.areAuctionsCrossListed && setting.platformCode === 'YAHOO_FURIMA') &&
    quantityOnPageOf(product, setting, variationId) > 0;
  if (!isWanted || offers.length > 0 || task || isAsked) return null;
  const pages = setting.pages.filter((page) => variationIdsOn(page).includes(variationId));
  const latest = pages.find(({ state }) => state !== 'ENDED') ?? pages.at(-1);
  // The seller has ended or stopped it on the marketplace, or an auction has run out.
  const isLeftToSeller = ['EXTERNAL', 'EXPIRED', 'TRADE_CANCELLED', 'BUNDLE_ACCEPTED'].includes(
    latest?.stopCause ?? '',
  );
  const isGivenUp =
    shop.codesGivenUp.has(setting.platformCode) || shop.missedVariationIds.has(variationId);
  if (isLeftToSeller || isGivenUp || isSellerTold(shop, product)) return null;
  return `${name} is there and on sale nowhere, after ${latest?.state} ${latest?.stopCause}`;
};

const waitsOnlyForItsTime: Invariant = (shop, { name, task }) =>
  task?.state === 'WAITING' && shop.time.now() - Date.parse(task.scheduledAt) > LONGEST_WAIT_OF_TASK
    ? `${name} waits for its listing since ${task.scheduledAt}`
    : null;

const costsWhatSelvioSays: Invariant = (shop, { name, offers, product, setting, variationId }) => {
  const settings = sellerSettingsOf(shop.server.seller);
  const price = finalPriceOf(product, setting, variationId, settings);
  const wrong = offers.find(
    ({ page, variant }) =>
      variant.price !== price &&
      !(page && priceMismatchesOf(product, setting, page, settings).length > 0),
  );
  return wrong ? `${name} costs ${wrong.variant.price} instead of ${price} yen` : null;
};

const showsPiecesThatAreThere: Invariant = (shop, place) => {
  const { name, offers, platform, product, setting, variationId } = place;
  const quantity = quantityOnPageOf(product, setting, variationId);
  const shown = offers.map(({ variant }) => variant.quantity);
  const isWrong = shown.some(
    (one) => one > quantity || (one < quantity && !isSellerTold(shop, product)),
  );
  return platform.hasQuantity && isWrong
    ? `${name} shows ${shown} instead of ${quantity} pieces`
    : null;
};

const INVARIANTS: readonly Invariant[] = [
  isOnSaleOnce,
  isShownOnce,
  isThereToBeSold,
  isMeantToBeSold,
  isSoldWhereWanted,
  waitsOnlyForItsTime,
  costsWhatSelvioSays,
  showsPiecesThatAreThere,
];

function stocksThatAreNot(shop: Shop): readonly (string | null)[] {
  return shop.products
    .flatMap(({ variations }) => variations)
    .map(({ stock, variationId }) =>
      stock === Math.max(0, shop.piecesOf(variationId))
        ? null
        : `${variationId} has ${shop.piecesOf(variationId)} pieces, and Selvio says ${stock}`,
    );
}

function salesCountedWrongly({ marketplaces, returnCount, server }: Shop): string | null {
  const known = server.seller.products
    .flatMap(({ trades }) => trades)
    .filter(({ cancellation }) => !cancellation).length;
  const sold =
    marketplaces
      .flatMap(({ orders }) => orders)
      .filter(({ state }) => state !== OrderState.CANCELLED).length - returnCount;
  return known === sold ? null : `Selvio knows ${known} of ${sold} sales`;
}
