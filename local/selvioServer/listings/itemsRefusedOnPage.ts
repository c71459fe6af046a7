import { isDeepStrictEqual } from 'node:util';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { type ListingPage, type ListingSetting, textItem, variationIdsOn } from './listing.ts';
import { pageContentOf, shownContentOf } from './pageContent.ts';

/** What the marketplace takes on an open page is on its way, and no refusal. */
export function itemsRefusedOnPage(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): string[] {
  const { changesOnlyPriceWhileOpen } = PLATFORMS[setting.platformCode];
  const { isForBidsAlone, lastSent, state } = page;
  if (!changesOnlyPriceWhileOpen || state !== 'OPEN') return [];
  const content = pageContentOf(product, setting, variationIdsOn(page), settings);
  const isPriceRefused = isForBidsAlone && content.variations.some(({ price }) => price > 0);
  const listed = lastSent?.textHashes ? lastSent : null;
  const { textHashes } = shownContentOf(product, setting, content);
  const areFieldsRefused =
    listed !== null && !isDeepStrictEqual(content.listingFields, listed.listingFields);
  return [
    ...textItem.options.filter(
      (item) => listed && listed.textHashes?.[item] !== textHashes?.[item],
    ),
    ...(areFieldsRefused ? ['LISTING_FIELDS'] : []),
    ...(isPriceRefused ? ['PRICE'] : []),
  ];
}
