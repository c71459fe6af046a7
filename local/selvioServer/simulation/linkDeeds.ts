import type { Deed } from './deed.ts';
import type { Listing } from './marketplace.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;

/** The seller tells Selvio what a listing is that was made by hand. */
export const linkByHand: Deed = (shop) => {
  const unknown = shop.marketplaces
    .flatMap(({ offers }) => offers)
    .filter(
      ({ listing }) =>
        listing.isMadeByHand &&
        !shop.isKnownToSelvio(listing) &&
        shop.isLoggedInto(listing.platformCode),
    );
  if (unknown.length === 0) return null;
  const { listing, variant } = shop.random.pick(unknown);
  return linkTo(shop, listing, variant.variationId);
};

/** Two things look alike, and the seller notices a while later. */
export const linkWrongly: Deed = (shop) => {
  const marketplace = shop.random.pick(shop.marketplaces);
  const free = shop.products
    .filter(
      ({ isTrashed, listingSettings }) =>
        listingSettings.every(
          ({ pages, platformCode, tasks }) =>
            platformCode !== marketplace.platformCode ||
            (tasks.length === 0 && pages.every(({ state }) => state === 'ENDED')),
        ) && !isTrashed,
    )
    .map(({ variations }) => variations.find((one) => one.stock > 0 && !one.isDeleted));
  const [real, taken] = shop.random.happens(0.5) ? free : free.toReversed();
  const isListed = marketplace.offers.some(
    ({ variant }) => variant.variationId === real?.variationId,
  );
  const { platform, platformCode } = marketplace;
  if (!real || !taken || isListed || platform.hasVariants) return null;
  if (!shop.isLoggedInto(platformCode)) return null;
  if (shop.piecesOf(real.variationId) <= 0) return null;
  const listing = marketplace.list({
    title: 'よく似たもの',
    isMadeByHand: true,
    variants: [{ variationId: real.variationId, price: 1500, quantity: 1 }],
  });
  shop.troubleFor(shop.random.between(5, 20), () => correctLink(shop, listing, real.variationId));
  return `${real.variationId}, but ${linkTo(shop, listing, taken.variationId)}`;
};

function linkTo(shop: Shop, listing: Listing, variation_id: number): string {
  const { externalItemId: external_item_id, platformCode } = listing;
  const product = shop.productWith(variation_id);
  const isSoldOut = product.variations.some(
    ({ stock, variationId }) => variationId === variation_id && stock === 0,
  );
  const { outcome } = shop.press('api/bulk-operations/import/', {
    creating_request_id: shop.newId(),
    device_id: null,
    import_items: [
      {
        import_requests: [
          {
            platform_account_id: shop.accountIdOn(platformCode),
            external_item_id,
            link_target_product_id: product.productId,
            link_variations: [{ external_variant_id: external_item_id, variation_id }],
            assigned_external_variant_id: null,
          },
        ],
        source_listing: null,
        is_new_product_confirmed: false,
        zero_stock_link_answers: isSoldOut
          ? [{ variation_id, choice: 'KEEP_ZERO_AND_END_LISTING', restock_quantity: null }]
          : [],
        is_previously_linked_listing_confirmed: true,
      },
    ],
  });
  return `${external_item_id} is ${variation_id}: ${outcome}`;
}

function correctLink(shop: Shop, listing: Listing, variation_id: number): void {
  const { externalItemId } = listing;
  const page = shop.server.seller.products
    .flatMap(({ listingSettings }) => listingSettings)
    .flatMap(({ pages }) => pages)
    .find((one) => one.externalItemId === externalItemId);
  if (!page) {
    // Its import is still under way.
    shop.time.runAfter(MINUTE, () => correctLink(shop, listing, variation_id));
    return;
  }
  // What its sale has ended elsewhere, the seller lists again: the product stands among those that are missed.
  if (page.state === 'ENDED') {
    for (const id of [variation_id, ...page.listedVariations.map((one) => one.variationId)]) {
      shop.missedVariationIds.add(id);
    }
  }
  const { isTrashed, productId } = shop.productWith(variation_id);
  if (isTrashed) shop.press(`api/products/${productId}/restore/`);
  const relink = (emptyIds: readonly unknown[]) =>
    shop.press(`api/listing-pages/${page.listingPageId}/relink/`, {
      link_target_product_id: productId,
      link_targets: page.listedVariations.map((one) => ({
        listed_variation_id: one.listedVariationId,
        seen_variation_id: one.variationId,
        variation_id,
      })),
      zero_stock_choices: emptyIds.map((id) => ({
        variation_id: id,
        choice: 'END_WITH_ZERO_STOCK',
        entered_stock: null,
      })),
      is_page_ending_confirmed: true,
      should_turn_off_source_listing_switches: shop.random.happens(0.5),
      is_duplicate_product_merge: false,
      device_id: null,
    });
  const asked = relink([]);
  const { zero_stock_variation_ids: emptyIds } = asked.fields;
  const isAsked = asked.outcome === 'ZERO_STOCK_CHOICE_MISSING' && Array.isArray(emptyIds);
  const { isDone, outcome } = isAsked ? relink(emptyIds) : asked;
  shop.tell(`${externalItemId} is ${variation_id} after all: ${outcome}`);
  // Its account may be given up for the moment.
  if (!isDone) shop.time.runAfter(MINUTE, () => correctLink(shop, listing, variation_id));
}
