import type { Product } from '../products/product.ts';
import type { Listing } from './marketplace.ts';
import type { Shop } from './shop.ts';

/** Something that the seller has listed on several marketplaces before Selvio came. */
export async function importListings(shop: Shop): Promise<void> {
  const listings = shop.marketplaces
    .filter(({ platform }) => !platform.hasVariants)
    .map((marketplace) =>
      marketplace.list({
        title: '鞄',
        isMadeByHand: true,
        variants: [{ variationId: 0, price: 100 * shop.random.between(20, 22), quantity: 1 }],
      }),
    );
  if (listings.length === 0) return;
  const isOneProduct = shop.random.happens(0.5);
  const groups = isOneProduct ? [listings] : listings.map((listing) => [listing]);
  const { outcome } = shop.press('api/bulk-operations/import/', {
    creating_request_id: shop.newId(),
    device_id: null,
    import_items: groups.map((group) => importItemOf(shop, group)),
  });
  shop.tell(`${listings.length} listings become ${groups.length} products: ${outcome}`);
  await shop.pass(10);
  const products = shop.server.seller.products.filter(({ listingSettings }) =>
    listingSettings.some(({ pages }) =>
      pages.some((page) => listings.some((one) => one.externalItemId === page.externalItemId)),
    ),
  );
  const [kept, ...others] = products;
  const [variation] = kept?.variations ?? [];
  if (!kept || !variation) throw new Error('Nothing was imported.');
  for (const other of others) merge(shop, other, kept);
  for (const { variants } of listings) {
    for (const variant of variants) variant.variationId = variation.variationId;
  }
  shop.addPieces(variation.variationId, 1);
}

function importItemOf(shop: Shop, listings: readonly Listing[]) {
  const placeOf = ({ externalItemId, platformCode }: Listing) => ({
    platform_account_id: shop.accountIdOn(platformCode),
    external_item_id: externalItemId,
  });
  return {
    import_requests: listings.map((listing) => ({
      ...placeOf(listing),
      link_target_product_id: null,
      link_variations: [],
      assigned_external_variant_id: null,
    })),
    source_listing: listings.length > 1 ? listings.slice(0, 1).map(placeOf)[0] : null,
    is_new_product_confirmed: true,
    zero_stock_link_answers: [],
    is_previously_linked_listing_confirmed: false,
  };
}

/** Both stand for the same piece. */
function merge(shop: Shop, absorbed: Product, kept: Product): void {
  for (const page of absorbed.listingSettings.flatMap(({ pages }) => pages)) {
    const { outcome } = shop.press(`api/listing-pages/${page.listingPageId}/relink/`, {
      link_target_product_id: kept.productId,
      link_targets: page.listedVariations.map((one) => ({
        listed_variation_id: one.listedVariationId,
        seen_variation_id: one.variationId,
        variation_id: null,
      })),
      zero_stock_choices: [],
      is_page_ending_confirmed: false,
      should_turn_off_source_listing_switches: true,
      is_duplicate_product_merge: true,
      device_id: null,
    });
    shop.tell(`${page.externalItemId} joins ${kept.productId}: ${outcome}`);
  }
  const { outcome } = shop.press(`api/products/${absorbed.productId}/trash/`, {
    is_page_ending_confirmed: false,
    merged_into_product_id: kept.productId,
  });
  shop.absorbedProductIds.add(absorbed.productId);
  shop.tell(`${absorbed.productId} is ${kept.productId}: ${outcome}`);
}
