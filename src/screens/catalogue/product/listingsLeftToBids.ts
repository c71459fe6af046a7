import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { hasClosingTime } from './listingClosingNotices.ts';
import { ContentItem } from './listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from './productDetail.ts';

type ListedAtPrice = Pick<ListingSetting, 'listingPages' | 'listingSwitches' | 'platformCode'>;

type PricedProduct = Pick<ProductDetail, 'basePrice'> & {
  readonly variations: readonly Pick<
    ProductDetail['variations'][number],
    'variationId' | 'variationPrice'
  >[];
};

/** An auction left to bids takes no price, or has brought none when it was imported. */
export function isLeftToBids(
  { listingPages, listingSwitches, platformCode }: ListedAtPrice,
  { basePrice, variations }: PricedProduct,
): boolean {
  if (!hasClosingTime(platformCode)) return false;
  const livePages = listingPages.filter(({ state }) => state !== PageState.ENDED);
  const isPriceRefused = livePages.some(({ itemsNotReflectedOnOpenPage: items }) =>
    items.includes(ContentItem.PRICE),
  );
  const isPriced = listingSwitches.some(({ platformPrice, variationId }) => {
    const variation = variations.find((one) => one.variationId === variationId);
    return variation && (platformPrice ?? variation.variationPrice ?? basePrice) > 0;
  });
  return isPriceRefused || (livePages.length > 0 && !isPriced);
}

/** Selvio's own auctions begin at their buy-now price: the first who bids buys. */
export function areBidsLostOn(
  platformCodes: readonly string[],
  product: (PricedProduct & { readonly listingSettings: readonly ListedAtPrice[] }) | null,
): boolean {
  return !!product?.listingSettings.some(
    (setting) => platformCodes.includes(setting.platformCode) && isLeftToBids(setting, product),
  );
}
