import { isDeepStrictEqual } from 'node:util';
import type { Product } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ShownContent,
  variationIdsOn,
} from './listing.ts';
import { hasUnendedPage } from './listSwitches.ts';
import { finalPriceOf, listingFieldsToSendOf } from './pageContent.ts';
import { retryPageSync } from './retries.ts';

export type PriceMismatch = {
  readonly variationId: number;
  readonly selvioPrice: number;
  readonly observedPrice: number;
  readonly changedAt: string;
};

export type FieldMismatch = {
  readonly fieldName: string;
  readonly selvioValue: ListingSetting['listingFields'][string];
  readonly observedValue: ListingSetting['listingFields'][string];
};

/** Prices that somebody has changed on the marketplace, as long as they differ from the seller's. */
export function priceMismatchesOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): readonly PriceMismatch[] {
  const onPage = variationIdsOn(page);
  return page.observed.prices
    .filter(({ variationId }) => onPage.includes(variationId))
    .map(({ changedAt, price, variationId }) => ({
      variationId,
      selvioPrice: finalPriceOf(product, setting, variationId, settings),
      observedPrice: price,
      changedAt,
    }))
    .filter(({ observedPrice, selvioPrice }) => observedPrice !== selvioPrice);
}

export function fieldMismatchesOf(
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): readonly FieldMismatch[] {
  const fields = listingFieldsToSendOf(setting, settings);
  return Object.entries(page.observed.fields?.values ?? {})
    .map(([fieldName, observedValue]) => ({
      fieldName,
      selvioValue: fields[fieldName] ?? null,
      observedValue,
    }))
    .filter(({ observedValue, selvioValue }) => !isDeepStrictEqual(observedValue, selvioValue));
}

/** Until the seller has decided, nothing but endings and lower quantities goes to the page. */
export function isHeldByMismatch(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): boolean {
  return (
    priceMismatchesOf(product, setting, page, settings).length > 0 ||
    fieldMismatchesOf(setting, page, settings).length > 0
  );
}

type PricesGivenOut = Pick<ListingPage, 'pricesGivenOut'>;

/** Whoever got them may have sent them without a report. */
export function keepPricesGivenOut(known: PricesGivenOut, { variations }: ShownContent): void {
  for (const { price, variationId } of variations) {
    if (price === null || isGivenOut(known, variationId, price)) continue;
    known.pricesGivenOut.push({ price, variationId });
  }
}

function isGivenOut(
  { pricesGivenOut }: PricesGivenOut,
  variationId: number,
  price: number,
): boolean {
  return pricesGivenOut.some((one) => one.variationId === variationId && one.price === price);
}

/** Takes note of what the page shows. Only what Selvio has neither sent nor is about to send counts. */
export function observePrices(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
  seen: readonly { readonly variationId: number; readonly price: number }[],
  now: Date,
): void {
  for (const { price, variationId } of seen) {
    const lastSent = page.lastSent?.variations.find((one) => one.variationId === variationId);
    const isKnown =
      lastSent?.price === price ||
      finalPriceOf(product, setting, variationId, settings) === price ||
      isGivenOut(page, variationId, price);
    // The price was sent without a report, or it was refused and the seller has set it there.
    if (lastSent && lastSent.price !== price && isGivenOut(page, variationId, price)) {
      // Compared with an older price, it would look like somebody else's.
      lastSent.price = price;
      retryPageSync(page);
    }
    const earlier = page.observed.prices.find((one) => one.variationId === variationId);
    if (isKnown ? !earlier : earlier?.price === price) continue;
    page.observed.prices = page.observed.prices.filter((one) => one.variationId !== variationId);
    if (!isKnown) page.observed.prices.push({ variationId, price, changedAt: now.toISOString() });
  }
}

/**
 * Nobody can answer the question any more once the page has ended. What a linked listing cost is then the
 * marketplace's own price: the next piece would be listed there for less.
 */
export function keepLinkedPrices(
  { page, product, setting }: PagePlace,
  settings: SellerSettings,
): void {
  if (page.state !== 'ENDED' || !settings.isPlatformPriceEnabled) return;
  const higher = priceMismatchesOf(product, setting, page, settings).filter(
    // A listing that cost less may have been linked by mistake.
    ({ observedPrice, selvioPrice }) => observedPrice > selvioPrice,
  );
  for (const { observedPrice, variationId } of higher) {
    const isLinked = page.linkedPrices.some(
      (one) => one.variationId === variationId && one.price === observedPrice,
    );
    const ownSwitch = setting.switches.find((one) => one.variationId === variationId);
    if (isLinked && ownSwitch && !hasUnendedPage(setting, ownSwitch)) {
      ownSwitch.platformPrice = observedPrice;
    }
  }
}

type PagePlace = {
  readonly page: ListingPage;
  readonly product: Product;
  readonly setting: ListingSetting;
};

export function observeFields(
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
  seen: ListingSetting['listingFields'],
  now: Date,
): void {
  const lastSent = page.lastSent?.listingFields ?? {};
  const toSend = listingFieldsToSendOf(setting, settings);
  const foreign = Object.entries(seen).filter(
    ([name, value]) =>
      name in lastSent &&
      !isDeepStrictEqual(value, lastSent[name]) &&
      !isDeepStrictEqual(value, toSend[name]),
  );
  const values = Object.fromEntries(foreign);
  if (isDeepStrictEqual(values, page.observed.fields?.values ?? {})) return;
  page.observed.fields = foreign.length > 0 ? { changedAt: now.toISOString(), values } : null;
}
