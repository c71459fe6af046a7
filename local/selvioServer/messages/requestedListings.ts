import { variationIdsOn } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { listingFieldsToSendOf, shippingToSendOf } from '../listings/pageContent.ts';
import { SHIPPING_METHOD_FIELDS } from '../masters/shippingMethods.ts';
import type { Variation } from '../products/product.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import type { BundleRequest } from './bundleRequests.ts';

export type RequestedListing = {
  readonly externalItemId: string;
  /** Null where the listing was never imported. */
  readonly place: ReturnType<typeof findPageOfItem>;
  /** Null also where the listing offers several. */
  readonly variation: Variation | null;
};

export function requestedListingsOf(
  seller: SellerState,
  { platformAccountId, requestedExternalItemIds }: BundleRequest,
): readonly RequestedListing[] {
  return requestedExternalItemIds.map((externalItemId) => {
    const place = findPageOfItem(seller, platformAccountId, externalItemId);
    const [variationId, ...others] = place ? variationIdsOn(place.page) : [];
    const variation = place?.product.variations.find((one) => one.variationId === variationId);
    return { externalItemId, place, variation: others.length === 0 ? (variation ?? null) : null };
  });
}

/** Why they can't be sold together, with the number of the refusal. Null where they can. */
export function saleObstacleOf(
  listings: readonly RequestedListing[],
): readonly [reason: string, errorNumber: string] | null {
  for (const { place, variation } of listings) {
    if (!place) return ['REQUESTED_LISTING_NOT_IMPORTED', 'E-BUNDLE-526'];
    if (!variation) return ['REQUESTED_LISTING_PAGE_NOT_SINGLE_VARIATION', 'E-BUNDLE-527'];
    if (place.product.isTrashed) return ['REQUESTED_PRODUCT_TRASHED_OR_DELETED', 'E-BUNDLE-528'];
    if (variation.isDeleted) return ['REQUESTED_VARIATION_DELETED', 'E-BUNDLE-529'];
    if (place.page.state !== 'OPEN') return ['REQUESTED_LISTING_NOT_OPEN', 'E-BUNDLE-530'];
    const isSame = (one: RequestedListing) => one.variation?.variationId === variation.variationId;
    if (variation.stock < listings.filter(isSame).length) {
      return ['BUNDLE_SELLABLE_QUANTITY_ZERO', 'E-BUNDLE-531'];
    }
  }
  return null;
}

/** How they are all sent, so that one parcel can be. Null where they differ, or where something is open. */
export function sharedShippingOf(seller: SellerState, listings: readonly RequestedListing[]) {
  const settings = sellerSettingsOf(seller);
  const [first, ...others] = listings.map(({ place }) => {
    if (!place) return null;
    const { product, setting } = place;
    const { duration, originPrefecture, payer } = shippingToSendOf(product, setting, settings);
    const method = listingFieldsToSendOf(setting, settings)[
      SHIPPING_METHOD_FIELDS[setting.platformCode]
    ];
    if (payer === 'INHERIT' || duration === 'INHERIT' || originPrefecture === 'INHERIT')
      return null;
    if (typeof method !== 'string' || method === '') return null;
    return {
      shipping_payer: payer,
      shipping_duration: duration,
      shipping_origin_prefecture: originPrefecture as string,
      shipping_method: method,
    };
  });
  const isShared = others.every((one) => JSON.stringify(one) === JSON.stringify(first));
  return first && isShared ? first : null;
}
