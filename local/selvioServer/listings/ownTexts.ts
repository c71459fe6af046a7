import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, type Variation, variationsInUse } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { type ListingPage, type ListingSetting, variationIdsOn } from './listing.ts';
import { hasUnendedPage } from './listSwitches.ts';
import { pageContentOf } from './pageContent.ts';

type Place = { readonly product: Product; readonly setting: ListingSetting };

type Texts = { readonly title: string; readonly description: string | null };

/**
 * What a listing says stays as it is when it is linked to a product: a title and a text of its own become those
 * of the marketplace, or of the size that it sells.
 */
export function keepOwnTexts(
  { product, setting }: Place,
  variationIds: readonly number[],
  { description, title }: Texts,
  settings: SellerSettings,
): void {
  const place = placeOfTexts(product, setting, variationIds);
  if (!place) return;
  const content = pageContentOf(product, setting, variationIds, settings);
  if (content.title !== title) {
    // The product's own name lacks nothing but the size.
    place.titleOverride = title === product.name ? null : title;
  }
  if (description !== null && content.description !== description) {
    place.descriptionOverride = description;
  }
}

/** Beside other sizes, the product may have no place for what a linked listing says. */
export function ownTextsOf(
  { page, product, setting }: Place & { readonly page: ListingPage },
  settings: SellerSettings,
): Texts {
  if (page.linkedTexts && variationsInUse(product).length > 1) return page.linkedTexts;
  const { description, title } = pageContentOf(product, setting, variationIdsOn(page), settings);
  return { title, description };
}

/**
 * What goes with a listing to its right product. A description that was the same as the wrong one's has followed
 * that since: two things may share one, but no title.
 */
export function textsToTakeAlong(
  place: Place & { readonly page: ListingPage },
  settings: SellerSettings,
): Texts {
  const { description, title } = ownTextsOf(place, settings);
  const { linkedTexts } = place.page;
  const hasFollowed = linkedTexts && place.setting.descriptionOverride === null;
  return { title, description: hasFollowed ? linkedTexts.description || null : description };
}

/** The product's next listing there would say what the listing that leaves it has brought. */
export function dropOwnTexts({
  page,
  product,
  setting,
}: Place & { readonly page: ListingPage }): void {
  const { linkedTexts } = page;
  if (!linkedTexts) return;
  const onPage = variationIdsOn(page);
  const sizes = product.variations.filter(({ variationId }) => onPage.includes(variationId));
  for (const place of [setting, ...sizes]) {
    if (place.titleOverride === linkedTexts.title) place.titleOverride = null;
    if (place.descriptionOverride === linkedTexts.description) place.descriptionOverride = null;
  }
}

/**
 * What the listing of one size says is true of that size alone: the marketplace's own title would go to the
 * others' listings there, too. Null where it would change other listings.
 */
function placeOfTexts(
  product: Product,
  setting: ListingSetting,
  variationIds: readonly number[],
): ListingSetting | Variation | null {
  const hasSeveral = variationsInUse(product).length > 1;
  if (hasSeveral && PLATFORMS[setting.platformCode].hasVariants) return null;
  const isListed = (hasSeveral ? product.listingSettings : [setting]).some(
    (one) =>
      !(hasSeveral && PLATFORMS[one.platformCode].hasVariants) &&
      one.switches.some(
        (ownSwitch) =>
          variationIds.includes(ownSwitch.variationId) && hasUnendedPage(one, ownSwitch),
      ),
  );
  if (isListed) return null;
  return hasSeveral
    ? (product.variations.find(({ variationId }) => variationIds.includes(variationId)) ?? null)
    : setting;
}
