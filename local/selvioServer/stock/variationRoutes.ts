import { z } from 'zod';
import { addListingSwitch } from '../listings/addListingSetting.ts';
import { type ListingSetting, platformCode } from '../listings/listing.ts';
import { isInFlight } from '../listings/listingTasks.ts';
import { listSwitches } from '../listings/listSwitches.ts';
import { priceOutsideRangeFields, pricesOutsideRangeOf } from '../listings/priceRange.ts';
import { withdraw } from '../listings/withdraw.ts';
import { productDeletingPageCountOf } from '../listings/withdrawalChoice.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { hasPendingLinkRequest } from '../products/pendingLinkRequest.ts';
import { isDraft, ownPriceOf, productRecord, variationsInUse } from '../products/product.ts';
import { productOf, productToChange } from '../products/productLookup.ts';
import { requireFreeSkuCode } from '../products/skuCodes.ts';
import { requireOwnVariationName } from '../products/variationNames.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { giveUpPriceOfDeleted, priceOfAddedVariation } from '../seller/platformPrices.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState } from '../sellerState.ts';

/** Sizes, colours and the like of one product, as they come and go. */
export const variationRoutes: readonly Route[] = [
  route(
    'GET api/products/{product_id}/added-variation-switch-initial-values/',
    {
      answer: {
        listing_settings: z.array(
          z.strictObject({
            listing_setting_id: z.int(),
            platform_code: platformCode,
            is_on: z.boolean(),
          }),
        ),
      },
    },
    ({ seller, slots }) => {
      const product = productOf(seller, slots.product_id);
      // A draft is listed with all its variations, wherever it is to go: a choice would be lost.
      if (isDraft(product)) return { listing_settings: [] };
      return {
        listing_settings: product.listingSettings.map((setting) => ({
          listing_setting_id: setting.listingSettingId,
          platform_code: setting.platformCode,
          is_on: isMeantForSale(setting),
        })),
      };
    },
  ),

  route(
    'POST api/products/{product_id}/variations/',
    {
      body: {
        name: z.string(),
        stock: z.int().min(0),
        sku_code: z.string().nullable(),
        jan_code: z.string().nullable(),
        chosen_listing_switches: z.array(
          z.strictObject({ listing_setting_id: z.int(), is_on: z.boolean() }),
        ),
        variation_price: z.int().min(0).nullable(),
        platform_prices: z.array(
          z.strictObject({ listing_setting_id: z.int(), price: z.int().min(1) }),
        ),
      },
      answer: { variation_id: z.int() },
      refusal: {
        final_prices_outside_platform_range: z
          .array(
            priceOutsideRangeFields
              .omit({ listing_switch_id: true })
              .extend({ listing_setting_id: z.int() }),
          )
          .optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller, state } = surroundings;
      const settings = sellerSettingsOf(seller);
      const product = productToChange(seller, slots.product_id);
      if (product.bundleComponents) throw refused('BUNDLE_PRODUCT', 'E-PRODUCT-471');
      requireOwnVariationName(product, body.name, null);
      requireFreeSkuCode(seller, body.sku_code, product.productId);
      const variation = variationRecord.parse({
        variationId: newId(state),
        name: body.name,
        stock: body.stock,
        skuCode: body.sku_code,
        janCode: body.jan_code,
        price: ownPriceOf(body.variation_price, product.basePrice),
      });
      const canBeOn = !isDraft(product);
      product.variations.push(variation);
      const added = product.listingSettings.map((setting) => {
        const isForSetting = (one: { readonly listing_setting_id: number }) =>
          one.listing_setting_id === setting.listingSettingId;
        const { listingSwitchId } = addListingSwitch(state, setting, variation.variationId);
        const own = setting.switches.find((one) => one.listingSwitchId === listingSwitchId);
        if (own) {
          const choice = body.chosen_listing_switches.find(isForSetting);
          own.isOn = canBeOn && (choice?.is_on ?? false);
          // Where none of them is sold, an unticked one tells nothing about this size.
          own.isLeftOut =
            canBeOn && choice?.is_on === false && setting.switches.some(({ isOn }) => isOn);
          own.platformPrice =
            body.platform_prices.find(isForSetting)?.price ??
            priceOfAddedVariation(product, setting, variation, settings);
        }
        return { listingSwitchId, setting };
      });
      const outside = pricesOutsideRangeOf(seller, product).flatMap(
        ({ listing_switch_id, ...price }) =>
          added
            .filter(({ listingSwitchId }) => listingSwitchId === listing_switch_id)
            .map(({ setting }) => ({ ...price, listing_setting_id: setting.listingSettingId })),
      );
      if (outside.length > 0) {
        throw refused('FINAL_PRICE_OUTSIDE_PLATFORM_RANGE', 'E-PRODUCT-472', {
          final_prices_outside_platform_range: outside,
        });
      }
      for (const { listingSwitchId, setting } of added) {
        const scheduledAt = plannedTimeOf(setting) ?? now.toISOString();
        listSwitches(surroundings, product, setting, [listingSwitchId], { scheduledAt });
      }
      product.updatedAt = now.toISOString();
      return { variation_id: variation.variationId };
    },
  ),

  route(
    'POST api/variations/{variation_id}/delete/',
    {
      body: { confirmed_product_deleting_page_count: z.int().nullable() },
      answer: { deletion_method: z.enum(['PURGE', 'MARK_DELETED']) },
      refusal: { product_deleting_page_count: z.int().optional() },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const id = slots.variation_id;
      const product = seller.products.find(({ variations }) =>
        variations.some(({ variationId }) => variationId === id),
      );
      const variation = product?.variations.find(({ variationId }) => variationId === id);
      if (!product || !variation) throw refused('VARIATION_ABSENT', 'E-PRODUCT-503');
      if (product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
      if (variation.isDeleted) throw refused('VARIATION_DELETED', 'E-PRODUCT-802');
      if (product.bundleComponents) throw refused('BUNDLE_PRODUCT', 'E-PRODUCT-803');
      if (variationsInUse(product).length === 1) throw refused('LAST_VARIATION', 'E-PRODUCT-804');
      const switchIds = product.listingSettings
        .flatMap(({ switches }) => switches.filter((one) => one.variationId === id))
        .map(({ listingSwitchId }) => listingSwitchId);
      const tasks = () =>
        product.listingSettings
          .flatMap((setting) => setting.tasks)
          .filter(({ listingSwitchIds }) =>
            listingSwitchIds.some((one) => switchIds.includes(one)),
          );
      if (tasks().some((task) => isInFlight(task, now))) {
        throw refused('LISTING_IN_PROGRESS', 'E-PRODUCT-805');
      }
      if (hasPendingLinkRequest(seller, product)) {
        throw refused('LINK_REQUEST_PENDING', 'E-PRODUCT-806');
      }
      const pageCount = productDeletingPageCountOf(product, switchIds);
      if (body.confirmed_product_deleting_page_count !== pageCount) {
        const details = { product_deleting_page_count: pageCount };
        throw body.confirmed_product_deleting_page_count === null
          ? refused('DELETION_NOT_CONFIRMED', 'E-PRODUCT-808', details)
          : refused('PRODUCT_DELETING_PAGE_COUNT_CHANGED', 'E-PRODUCT-809', details);
      }
      withdraw(product, switchIds);
      giveUpPriceOfDeleted(product, variation);
      product.updatedAt = now.toISOString();
      if (tasks().length > 0 || isReferredTo(seller, id)) {
        variation.isDeleted = true;
        endIncompleteBundles(surroundings, [id]);
        return { deletion_method: 'MARK_DELETED' as const };
      }
      product.variations = product.variations.filter(({ variationId }) => variationId !== id);
      for (const setting of product.listingSettings) {
        setting.switches = setting.switches.filter(({ variationId }) => variationId !== id);
      }
      return { deletion_method: 'PURGE' as const };
    },
  ),
];

/** The seller has listed something of it there, and not withdrawn it. */
function isMeantForSale({ switches }: ListingSetting): boolean {
  return switches.some(({ isOn }) => isOn);
}

/** Null where something of it is on sale, or about to be. */
function plannedTimeOf({ pages, tasks }: ListingSetting): string | null {
  const isAllPlanned =
    tasks.every(({ isPlanned }) => isPlanned) && pages.every(({ state }) => state === 'ENDED');
  return isAllPlanned ? (tasks[0]?.scheduledAt ?? null) : null;
}

/** By a sale, a page or a bundle, also of a product that was merged: these still have to say what it was. */
function isReferredTo({ products }: SellerState, id: number): boolean {
  const isIt = ({ variationId }: { readonly variationId: number }) => variationId === id;
  return products.some(
    ({ bundleComponents, listingSettings, trades }) =>
      trades.some(isIt) ||
      bundleComponents?.some(isIt) ||
      listingSettings.some(({ pages }) =>
        // Also one that joins a page right now.
        pages.some(
          ({ listedVariations, quantitiesGivenOut }) =>
            listedVariations.some(isIt) || quantitiesGivenOut.some(isIt),
        ),
      ),
  );
}

const variationRecord = productRecord.shape.variations.element;
