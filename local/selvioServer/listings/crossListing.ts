import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { preferenceOf, type SellerSettings } from '../seller/sellerSettings.ts';
import { type ListingSetting, type PlatformCode, platformCode, variationIdsOn } from './listing.ts';

export const crossListingDisplay = z.strictObject({
  state: z.literal('CROSS_LISTING_CONFIRMED'),
  source_platform_code: platformCode,
});

/**
 * The other marketplace whose listing of the variation this one shows by itself: one more would be the second. Null
 * also where the seller wants both, and as soon as she withdraws that listing.
 */
export function crossListingSourceOf(
  { listingSettings }: Pick<Product, 'listingSettings'>,
  { platformCode: code }: Pick<ListingSetting, 'platformCode'>,
  variationId: number,
  settings: SellerSettings,
): PlatformCode | null {
  const source = listingSettings.find(
    (one) =>
      PLATFORMS[one.platformCode].crossListingTarget === code &&
      !preferenceOf(settings, one.platformCode).shouldListIndependentlyOnCrossListingTarget &&
      one.switches.some((it) => it.isOn && it.variationId === variationId) &&
      one.pages.some(
        (page) =>
          page.state !== 'ENDED' &&
          page.crossListingCheck === 'CROSS_LISTED' &&
          variationIdsOn(page).includes(variationId),
      ),
  );
  return source?.platformCode ?? null;
}

export function crossListingDisplayOf(
  ...place: Parameters<typeof crossListingSourceOf>
): z.infer<typeof crossListingDisplay> | null {
  const source = crossListingSourceOf(...place);
  return source && { state: 'CROSS_LISTING_CONFIRMED', source_platform_code: source };
}

/** By marketplace, the switches whose variations it shows through another one. */
export function switchesShownThroughOthers({ listingSettings }: Product, settings: SellerSettings) {
  return listingSettings.map((setting) => ({
    setting,
    switchIds: setting.switches
      .filter((one) =>
        crossListingSourceOf({ listingSettings }, setting, one.variationId, settings),
      )
      .map(({ listingSwitchId }) => listingSwitchId),
  }));
}
