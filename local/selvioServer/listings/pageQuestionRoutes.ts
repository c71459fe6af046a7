import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { notePagesInStep } from '../bulkOperations/bulkKind.ts';
import { replacingFailedItems } from '../bulkOperations/replacingFailedItems.ts';
import { letPricesHold } from '../bulkOperations/startBulkOperation.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { dropPricesThatFollow } from '../products/unselectedPlatformPrices.ts';
import { type Route, route } from '../route.ts';
import { type Refusal, refused } from '../routeAnswer.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { listingFieldValues, variationIdsOn } from './listing.ts';
import { shownHashOf } from './listingAttentions.ts';
import { findPage } from './listingLookup.ts';
import { fieldMismatchesOf, priceMismatchesOf } from './mismatches.ts';
import { finalPriceOf } from './pageContent.ts';
import { priceOutsideRangeFields, pricesLeavingRange, pricesOutsideRangeOf } from './priceRange.ts';

type PagePlace = NonNullable<ReturnType<typeof findPage>>;

/** What the marketplace shows or says differently, and the seller decides. */
export const pageQuestionRoutes: readonly Route[] = [
  route(
    'POST api/listing-pages/{listing_page_id}/answer-content-warning/',
    { body: { choice: z.enum(['SEND_AS_IS', 'WITHHOLD']), content_hash: z.string() } },
    ({ body, seller, slots }) => {
      const found = findPage(seller, slots.listing_page_id);
      if (!found) throw refused('WARNED_LISTING_PAGE_ABSENT', 'E-LISTINGTASK-706');
      const { page, product, setting } = found;
      if (page.contentIssue?.state !== 'AWAITING_REPLY') {
        throw refused('CONTENT_ISSUE_NOT_AWAITING_REPLY', 'E-LISTINGTASK-708');
      }
      const { contentHash } = page.contentIssue;
      const shownHash = shownHashOf(product, setting, page, sellerSettingsOf(seller));
      if (body.content_hash !== contentHash || shownHash !== contentHash) {
        throw refused('CONTENT_ISSUE_REWRITTEN', 'E-LISTINGTASK-709');
      }
      page.contentIssue.state = body.choice === 'SEND_AS_IS' ? 'ACCEPTED' : 'WITHHELD';
      return {};
    },
  ),

  route(
    'POST api/listing-pages/{listing_page_id}/resolve-price-mismatch/',
    {
      body: {
        choice: z.enum(['REVERT_TO_SELVIO_PRICE', 'COPY_PLATFORM_PRICE']),
        observed_prices: z.array(
          z.strictObject({ variation_id: z.int(), observed_price: z.int() }),
        ),
        copy_destination: z.enum(['PLATFORM_PRICE', 'ORIGIN_PRICE']).nullable(),
        is_warned_content_sending_confirmed: z.boolean(),
        is_origin_price_change_confirmed: z.boolean(),
      },
      refusal: {
        warned_content_issue: z
          .strictObject({
            error_number: z.string(),
            platform_error_code: z.string().nullable(),
            platform_message: z.string().nullable(),
          })
          .nullable(),
        origin_price_changing_page_count: z.int(),
        final_prices_outside_platform_range: z.array(priceOutsideRangeFields).optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const refusedWith = (reason: string, errorNumber: string, details: object = {}): Refusal =>
        refused(reason, errorNumber, {
          warned_content_issue: null,
          origin_price_changing_page_count: 0,
          ...details,
        });
      const place = pageToResolve(seller, slots.listing_page_id, refusedWith);
      const { page, product, setting } = place;
      const settings = sellerSettingsOf(seller);
      const mismatches = priceMismatchesOf(product, setting, page, settings);
      if (mismatches.length === 0) throw refusedWith('PRICE_MISMATCH_ABSENT', 'E-MISMATCH-005');
      const isAsSeen =
        mismatches.length === body.observed_prices.length &&
        mismatches.every((one) =>
          body.observed_prices.some(
            (seen) =>
              seen.variation_id === one.variationId && seen.observed_price === one.observedPrice,
          ),
        );
      if (!isAsSeen) throw refusedWith('OBSERVED_PRICE_CHANGED', 'E-MISMATCH-006');

      const contentHash = shownHashOf(product, setting, page, settings);
      if (body.choice === 'REVERT_TO_SELVIO_PRICE') {
        const issue = page.contentIssue?.contentHash === contentHash ? page.contentIssue : null;
        if (issue?.state === 'REJECTED_BY_PLATFORM') {
          throw refusedWith('CONTENT_REJECTED_BY_PLATFORM', 'E-MISMATCH-007');
        }
        if (issue && issue.state !== 'ACCEPTED') {
          if (!body.is_warned_content_sending_confirmed) {
            throw refusedWith('WARNED_CONTENT_SENDING_NOT_CONFIRMED', 'E-MISMATCH-008', {
              warned_content_issue: {
                error_number: issue.errorNumber,
                platform_error_code: issue.platformErrorCode,
                platform_message: issue.platformMessage,
              },
            });
          }
          issue.state = 'ACCEPTED';
        }
        takeAsShown(place, mismatches);
        return {};
      }

      const destination = settings.isPlatformPriceEnabled ? 'PLATFORM_PRICE' : 'ORIGIN_PRICE';
      if (body.copy_destination !== destination) {
        throw refusedWith('COPY_DESTINATION_NOT_CURRENT_SETTING', 'E-MISMATCH-011');
      }
      const wasInStep = page.lastSent?.contentHash === contentHash;
      const before = shownPricesOf(place, settings);
      const outsideBefore = pricesOutsideRangeOf(seller, product);
      replacingFailedItems(surroundings, () =>
        takeOverPrices(place, mismatches, destination, refusedWith),
      );
      const outside = pricesLeavingRange(outsideBefore, pricesOutsideRangeOf(seller, product));
      if (outside.length > 0) {
        throw refusedWith('FINAL_PRICE_OUTSIDE_PLATFORM_RANGE', 'E-MISMATCH-121', {
          final_prices_outside_platform_range: outside,
        });
      }
      const after = shownPricesOf(place, settings);
      const changingCount = [...after].filter(
        ([id, prices]) => id !== page.listingPageId && !isDeepStrictEqual(prices, before.get(id)),
      ).length;
      if (changingCount > 0 && !body.is_origin_price_change_confirmed) {
        throw refusedWith('ORIGIN_PRICE_CHANGE_NOT_CONFIRMED', 'E-MISMATCH-122', {
          origin_price_changing_page_count: changingCount,
        });
      }
      letPricesHold(surroundings, product);
      takeAsShown(place, mismatches);
      if (wasInStep) keepAsSent(place, settings);
      notePagesInStep(surroundings, product);
      return {};
    },
  ),

  route(
    'POST api/listing-pages/{listing_page_id}/resolve-listing-field-mismatch/',
    {
      body: {
        choice: z.enum(['MATCH_PLATFORM_TO_SELVIO', 'IMPORT_TO_SELVIO']),
        observed_field_values: listingFieldValues,
      },
    },
    ({ body, seller, slots }) => {
      const place = pageToResolve(seller, slots.listing_page_id, refused);
      const { page, product, setting } = place;
      const settings = sellerSettingsOf(seller);
      const mismatches = fieldMismatchesOf(setting, page, settings);
      if (mismatches.length === 0) throw refused('LISTING_FIELD_MISMATCH_ABSENT', 'E-MISMATCH-123');
      const observed = Object.fromEntries(
        mismatches.map(({ fieldName, observedValue }) => [fieldName, observedValue]),
      );
      if (!isDeepStrictEqual(observed, body.observed_field_values)) {
        throw refused('OBSERVED_LISTING_FIELDS_CHANGED', 'E-MISMATCH-124');
      }
      const { changesOnlyPriceWhileOpen } = PLATFORMS[setting.platformCode];
      if (body.choice === 'MATCH_PLATFORM_TO_SELVIO' && changesOnlyPriceWhileOpen) {
        throw refused('LISTING_FIELDS_NOT_SENDABLE_TO_PAGE', 'E-MISMATCH-125');
      }
      const wasInStep =
        page.lastSent?.contentHash === shownHashOf(product, setting, page, settings);
      if (page.lastSent) {
        page.lastSent.listingFields = { ...page.lastSent.listingFields, ...observed };
        page.lastSent.contentHash = '';
      }
      page.observed.fields = null;
      if (body.choice === 'IMPORT_TO_SELVIO') {
        setting.listingFields = { ...setting.listingFields, ...observed };
        if (wasInStep) keepAsSent(place, settings);
      }
      return {};
    },
  ),
];

function pageToResolve(
  seller: SellerState,
  id: number,
  refusedWith: (reason: string, errorNumber: string) => Refusal,
): PagePlace {
  const found = findPage(seller, id);
  if (!found) throw refusedWith('LISTING_PAGE_ABSENT', 'E-MISMATCH-001');
  if (found.product.isTrashed) throw refusedWith('PRODUCT_NOT_ACTIVE', 'E-MISMATCH-002');
  if (found.page.state === 'ENDED') throw refusedWith('LISTING_PAGE_ENDED', 'E-MISMATCH-003');
  if (isReleased(seller, found.setting)) {
    throw refusedWith('PLATFORM_ACCOUNT_RELEASED', 'E-MISMATCH-004');
  }
  return found;
}

/** The prices that the page shows become the marketplace's own, or those of the product. */
function takeOverPrices(
  { product, setting }: PagePlace,
  mismatches: ReturnType<typeof priceMismatchesOf>,
  destination: 'PLATFORM_PRICE' | 'ORIGIN_PRICE',
  refusedWith: (reason: string, errorNumber: string) => Refusal,
): void {
  if (destination === 'PLATFORM_PRICE') {
    const [anyMismatch] = PLATFORMS[setting.platformCode].hasVariants ? mismatches : [];
    for (const ownSwitch of setting.switches) {
      // A page has one price there: a variation that isn't on it yet could not join with another one.
      const mismatch =
        anyMismatch ?? mismatches.find((one) => one.variationId === ownSwitch.variationId);
      if (mismatch) ownSwitch.platformPrice = mismatch.observedPrice;
    }
    dropPricesThatFollow(product);
  } else {
    const ownPriced = new Set(
      product.variations.flatMap((one) => (one.price === null ? [] : [one.variationId])),
    );
    const basePrices = new Set(
      mismatches
        .filter(({ variationId }) => !ownPriced.has(variationId))
        .map(({ observedPrice }) => observedPrice),
    );
    if (basePrices.size > 1) throw refusedWith('BASE_PRICE_NOT_SINGLE', 'E-MISMATCH-120');
    for (const basePrice of basePrices) product.basePrice = basePrice;
    for (const { observedPrice, variationId } of mismatches) {
      const variation = product.variations.find((one) => one.variationId === variationId);
      if (variation && variation.price !== null) variation.price = observedPrice;
    }
  }
}

/** The page is known to show the observed prices from now on, so what differs is sent. */
function takeAsShown(
  { page }: PagePlace,
  mismatches: readonly { readonly variationId: number; readonly observedPrice: number }[],
): void {
  page.observed.prices = [];
  if (!page.lastSent) return;
  page.lastSent.contentHash = '';
  for (const one of page.lastSent.variations) {
    const seen = mismatches.find(({ variationId }) => variationId === one.variationId);
    if (seen) one.price = seen.observedPrice;
  }
}

/** What the seller has taken over needs no sending: the page shows it already. */
function keepAsSent({ page, product, setting }: PagePlace, settings: SellerSettings): void {
  if (page.lastSent) page.lastSent.contentHash = shownHashOf(product, setting, page, settings);
}

function shownPricesOf(
  { product }: PagePlace,
  settings: SellerSettings,
): ReadonlyMap<number, readonly number[]> {
  return new Map(
    product.listingSettings.flatMap((setting) =>
      setting.pages
        .filter(({ state }) => state !== 'ENDED')
        .map((page) => [
          page.listingPageId,
          variationIdsOn(page).map((id) => finalPriceOf(product, setting, id, settings)),
        ]),
    ),
  );
}
