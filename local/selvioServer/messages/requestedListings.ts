import { z } from 'zod';
import { listingSnapshotsOf } from '../imports/listingSnapshots.ts';
import { variationIdsOn } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import {
  listingFieldsToSendOf,
  shippingToSendOf,
  titleOfVariation,
} from '../listings/pageContent.ts';
import { SHIPPING_METHOD_FIELDS } from '../masters/shippingMethods.ts';
import type { Variation } from '../products/product.ts';
import { type Refusal, refused } from '../routeAnswer.ts';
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

const SALE_OBSTACLE_ERROR_NUMBERS = {
  REQUESTED_LISTING_NOT_IMPORTED: 'E-BUNDLE-526',
  REQUESTED_LISTING_PAGE_NOT_SINGLE_VARIATION: 'E-BUNDLE-527',
  REQUESTED_PRODUCT_TRASHED_OR_DELETED: 'E-BUNDLE-528',
  REQUESTED_VARIATION_DELETED: 'E-BUNDLE-529',
  REQUESTED_LISTING_NOT_OPEN: 'E-BUNDLE-530',
  BUNDLE_SELLABLE_QUANTITY_ZERO: 'E-BUNDLE-531',
  SHIPPING_VALUES_TO_CHOOSE: 'E-BUNDLE-532',
} as const;

type SaleObstacle = keyof typeof SALE_OBSTACLE_ERROR_NUMBERS;

export const saleObstacle = z.enum(
  Object.keys(SALE_OBSTACLE_ERROR_NUMBERS) as SaleObstacle[], // the record names each once
);

/** Why each of them can't be sold together with the others, in their order. Null where it can. */
export function saleObstaclesOf(
  seller: SellerState,
  listings: readonly RequestedListing[],
): readonly (SaleObstacle | null)[] {
  return listings.map((listing) => {
    const { place, variation } = listing;
    if (!place) return 'REQUESTED_LISTING_NOT_IMPORTED';
    if (!variation) return 'REQUESTED_LISTING_PAGE_NOT_SINGLE_VARIATION';
    if (place.product.isTrashed) return 'REQUESTED_PRODUCT_TRASHED_OR_DELETED';
    if (variation.isDeleted) return 'REQUESTED_VARIATION_DELETED';
    if (place.page.state !== 'OPEN') return 'REQUESTED_LISTING_NOT_OPEN';
    const isSame = (one: RequestedListing) => one.variation?.variationId === variation.variationId;
    if (variation.stock < listings.filter(isSame).length) return 'BUNDLE_SELLABLE_QUANTITY_ZERO';
    const isSentAlike = sharedShippingOf(seller, [...listings.slice(0, 1), listing]) !== null;
    return isSentAlike ? null : 'SHIPPING_VALUES_TO_CHOOSE';
  });
}

export function refusalOfObstacle(obstacle: SaleObstacle): Refusal {
  return refused(obstacle, SALE_OBSTACLE_ERROR_NUMBERS[obstacle]);
}

/** Tells one request from another. */
export function contentTextOf(seller: SellerState, request: BundleRequest): string {
  const { snapshots } = listingSnapshotsOf(seller);
  const names = requestedListingsOf(seller, request).map(({ externalItemId, place, variation }) => {
    if (place) {
      return variation ? titleOfVariation(place.product, variation) : place.product.name;
    }
    return snapshots.find((one) => one.externalItemId === externalItemId)?.title ?? externalItemId;
  });
  const price = request.suggestedPrice;
  return `${names.map((name) => `「${name}」`).join('')}${price === null ? '' : ` 希望価格 ${price.toLocaleString('ja-JP')} 円`}`;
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
