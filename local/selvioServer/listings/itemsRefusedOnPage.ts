import { isDeepStrictEqual } from 'node:util';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { type ListingPage, type ListingSetting, variationIdsOn } from './listing.ts';
import { type PageContent, pageContentOf, shownContentOf } from './pageContent.ts';

/**
 * What the marketplace takes on an open page is on its way, and no refusal. Of texts and photos only a
 * hash is kept: any of them may be the one that differs.
 */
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
  const hashWith = (listingFields: PageContent['listingFields']) =>
    shownContentOf(product, setting, { ...content, listingFields }).textsHash;
  const listed = lastSent?.textsHash ? lastSent : null;
  const areTextsRefused = listed !== null && hashWith(listed.listingFields) !== listed.textsHash;
  const areFieldsRefused =
    listed !== null && !isDeepStrictEqual(content.listingFields, listed.listingFields);
  return [
    ...(areTextsRefused ? ['TITLE', 'DESCRIPTION', 'IMAGES', 'CONDITION', 'SHIPPING'] : []),
    ...(areFieldsRefused ? ['LISTING_FIELDS'] : []),
    ...(isPriceRefused ? ['PRICE'] : []),
  ];
}
