import { parseExactDecimal } from '#shared/priceChange/exactDecimal.ts';
import { adjustPrice, PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { derivedOnce } from '../derivedOnce.ts';
import { type ListingSetting, type PlatformCode, variationIdsOn } from '../listings/listing.ts';
import { finalPriceOf } from '../listings/pageContent.ts';
import { pricesOutsideRangeOf } from '../listings/priceRange.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product, Variation } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import {
  type PlatformPreference,
  preferenceOf,
  type SellerSettings,
  sellerSettingsOf,
} from './sellerSettings.ts';

type InitialPriceAdjustment = PlatformPreference['initialPriceAdjustment'];

/** The price on a marketplace that the adjustment makes of one that holds everywhere. Null: that very one. */
function initialPriceOf(
  price: number,
  adjustment: InitialPriceAdjustment,
  { priceRoundingUnitYen }: SellerSettings,
): number | null {
  const adjustmentValue = adjustment && parseExactDecimal(adjustment.adjustmentValue);
  // A draft may have no price yet. The adjustment comes with its first one.
  if (!adjustmentValue || price === 0) return null;
  const kind = PriceAdjustmentKind[adjustment.kind];
  return adjustPrice(price, { kind, adjustmentValue }, priceRoundingUnitYen);
}

/** For a marketplace where the product has not been before, or for what had no price yet. */
export function enterInitialPrices(
  seller: SellerState,
  product: Product,
  setting: ListingSetting,
  switches = setting.switches,
): void {
  const { basePrice, variations } = product;
  const settings = sellerSettingsOf(seller);
  const { initialPriceAdjustment } = preferenceOf(settings, setting.platformCode);
  if (!settings.isPlatformPriceEnabled || !initialPriceAdjustment) return;
  for (const one of switches) {
    const variation = variations.find(({ variationId }) => variationId === one.variationId);
    const price = variation?.price ?? basePrice;
    one.platformPrice = initialPriceOf(price, initialPriceAdjustment, settings);
  }
}

/**
 * The price of its own that a variation gets on a marketplace where the product is already: as the others of
 * the same price have it there, and none where they do without. The settings say how a product begins.
 */
export function priceOfAddedVariation(
  { basePrice, variations }: Product,
  { platformCode, switches }: ListingSetting,
  added: Variation,
  settings: SellerSettings,
): number | null {
  const price = added.price ?? basePrice;
  const others = variations
    .filter((one) => !one.isDeleted && one.variationId !== added.variationId)
    .flatMap((one) => {
      const onPlatform = switches.find(({ variationId }) => variationId === one.variationId);
      return onPlatform
        ? [{ price: one.price ?? basePrice, platformPrice: onPlatform.platformPrice }]
        : [];
    })
    .filter((one) => one.price > 0);
  const example =
    others.find((one) => one.price === price) ??
    others.find(({ platformPrice }) => platformPrice === null);
  const { initialPriceAdjustment } = preferenceOf(settings, platformCode);
  return example ? example.platformPrice : initialPriceOf(price, initialPriceAdjustment, settings);
}

/**
 * Where all variations have one price, one that costs something else took over that of the others. Once these
 * are deleted, what is left costs there what it costs everywhere.
 */
export function giveUpPriceOfDeleted(
  { basePrice, listingSettings, variations }: Product,
  deleted: Variation,
): void {
  const priceOf = ({ price }: Variation) => price ?? basePrice;
  const left = variations.filter((one) => !one.isDeleted && one !== deleted);
  if (new Set(left.map(priceOf)).size !== 1) return;
  for (const { platformCode, switches } of listingSettings) {
    const own = switches.find(({ variationId }) => variationId === deleted.variationId);
    if (!PLATFORMS[platformCode].hasVariants || own?.platformPrice !== null) continue;
    for (const one of switches) {
      if (one.platformPrice === priceOf(deleted)) one.platformPrice = null;
    }
  }
}

/** What happens to a product's prices when the one price holds everywhere again. */
export const platformPriceStopOf: (
  product: Product,
  settings: SellerSettings,
) => {
  readonly hasPlatformPrice: boolean;
  readonly changedPageCount: number;
} = derivedOnce((product: Product, settings: SellerSettings) => {
  const afterwards = { ...settings, isPlatformPriceEnabled: false };
  const isChanged = (setting: ListingSetting, variationId: number) =>
    finalPriceOf(product, setting, variationId, settings) !==
    finalPriceOf(product, setting, variationId, afterwards);
  const changedPages = product.listingSettings.flatMap((setting) =>
    setting.pages.filter(
      (page) =>
        page.state !== 'ENDED' && variationIdsOn(page).some((one) => isChanged(setting, one)),
    ),
  );
  return {
    hasPlatformPrice: pricedSwitchesOf(product).length > 0,
    changedPageCount: changedPages.length,
  };
});

/** What a marketplace would not take once the one price holds everywhere again. */
export function pricesOutsideRangeAfterStop(seller: SellerState, settings: SellerSettings) {
  const afterwards = { ...settings, isPlatformPriceEnabled: false };
  return seller.products.flatMap((product) => {
    const pricedSwitches = product.isTrashed ? [] : pricedSwitchesOf(product);
    if (pricedSwitches.length === 0) return [];
    return pricesOutsideRangeOf(seller, product, afterwards).flatMap((outside) =>
      pricedSwitches
        .filter(({ listingSwitchId }) => listingSwitchId === outside.listing_switch_id)
        .map(({ variationId }) => ({
          product_id: product.productId,
          variation_id: variationId,
          ...outside,
        })),
    );
  });
}

function pricedSwitchesOf({ listingSettings }: Product) {
  return listingSettings.flatMap(({ switches }) =>
    switches.filter(({ platformPrice }) => platformPrice !== null),
  );
}

/** Their own prices on the marketplaces are gone for good, those of products in the trash too. Gives who had one. */
export function stopPlatformPrices(
  { products }: SellerState,
  settings: SellerSettings,
): readonly Product[] {
  const priced = products.filter((one) => pricedSwitchesOf(one).length > 0);
  for (const one of priced.flatMap(pricedSwitchesOf)) one.platformPrice = null;
  for (const preference of Object.values(settings.preferences)) {
    preference.initialPriceAdjustment = null;
  }
  settings.isPlatformPriceEnabled = false;
  return priced;
}

/**
 * From the one price that holds everywhere. What has been entered for a marketplace since they were given up,
 * such as by a bulk price change that still ran, has never held and must not begin to.
 */
export function startPlatformPrices(seller: SellerState, settings: SellerSettings): void {
  stopPlatformPrices(seller, settings);
  settings.isPlatformPriceEnabled = true;
}

/** How the adjustment in force fits what a product costs on the marketplace now. */
export function initialPriceFitOf(
  product: Product,
  code: PlatformCode,
  platformAccountId: number | null,
  previous: InitialPriceAdjustment,
  settings: SellerSettings,
): { readonly isFollowingPrevious: boolean; readonly isChanged: boolean } {
  const { initialPriceAdjustment } = preferenceOf(settings, code);
  const switches = product.listingSettings
    .filter((one) => one.platformAccountId === platformAccountId)
    .flatMap((setting) => setting.switches);
  const prices = switches.map(({ platformPrice, variationId }) => {
    const variation = product.variations.find((one) => one.variationId === variationId);
    return { platformPrice, price: variation?.price ?? product.basePrice };
  });
  return {
    isFollowingPrevious: prices.every(
      ({ platformPrice, price }) =>
        platformPrice === null || platformPrice === initialPriceOf(price, previous, settings),
    ),
    isChanged: prices.some(
      ({ platformPrice, price }) =>
        (initialPriceOf(price, initialPriceAdjustment, settings) ?? price) !==
        (platformPrice ?? price),
    ),
  };
}
