import { z } from 'zod';
import { notePagesInStep } from '../bulkOperations/bulkKind.ts';
import { changeProductPrices } from '../bulkOperations/changeProductPrices.ts';
import { replacingFailedItems } from '../bulkOperations/replacingFailedItems.ts';
import { letPricesHold } from '../bulkOperations/startBulkOperation.ts';
import { platformCode, variationIdsOn } from '../listings/listing.ts';
import {
  priceOutsideRangeFields,
  pricesLeavingRange,
  pricesOutsideRangeOf,
} from '../listings/priceRange.ts';
import { shippingDuration, shippingOriginPrefecture, shippingPayer } from '../listings/shipping.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { ownPriceOf, type Product, productCondition, type Variation } from './product.ts';
import { productToChange } from './productLookup.ts';
import { requireFreeSkuCode } from './skuCodes.ts';
import { requireOwnVariationName } from './variationNames.ts';

const text = z.string().nullable();
const price = z.int().min(0);

const variationEdit = z.strictObject({
  variation_id: z.int(),
  name: text.optional(),
  title_override: text.optional(),
  description_override: text.optional(),
  sku_code: text.optional(),
  jan_code: text.optional(),
});

const codeClearingPage = z.strictObject({
  listing_page_id: z.int(),
  listing_switch_id: z.int(),
  platform_code: platformCode,
  variation_id: z.int(),
  content_item: z.enum(['SKU_CODE', 'JAN_CODE']),
  cleared_code: z.string(),
});

/** Texts and prices. The pages follow by themselves. */
export const contentEditRoutes: readonly Route[] = [
  route(
    'POST api/products/{product_id}/edit-content/',
    {
      body: {
        product: z
          .strictObject({
            name: z.string(),
            description: z.string(),
            condition: productCondition,
            shipping_payer: shippingPayer,
            shipping_duration: shippingDuration,
            shipping_origin_prefecture: shippingOriginPrefecture,
          })
          .partial()
          .optional(),
        variations: z.array(variationEdit).optional(),
        base_price: price.optional(),
        variation_prices: z
          .array(z.strictObject({ variation_id: z.int(), price: price.nullable() }))
          .optional(),
        platform_prices: z
          .array(z.strictObject({ listing_switch_id: z.int(), price: price.nullable() }))
          .optional(),
        is_code_clearing_confirmed: z.boolean(),
      },
      answer: {
        removed_platform_prices: z.array(
          z.strictObject({
            listing_switch_id: z.int(),
            platform_code: platformCode,
            difference_from_origin_price_yen: z.int(),
          }),
        ),
      },
      refusal: {
        code_clearing_pages: z.array(codeClearingPage).optional(),
        final_prices_outside_platform_range: z.array(priceOutsideRangeFields).optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const product = productToChange(seller, slots.product_id);
      const { base_price, platform_prices = [], variation_prices = [], variations = [] } = body;
      // Another device has given up the marketplaces' own prices: the listing would go on at the base price.
      const { isPlatformPriceEnabled } = sellerSettingsOf(seller);
      if (!isPlatformPriceEnabled && platform_prices.some((one) => one.price)) {
        throw refused('PLATFORM_PRICE_NOT_ENABLED', 'E-CONTENTEDIT-109');
      }

      const edits = variations.map((edit) => ({
        edit,
        variation: ownVariationOf(seller, product, edit.variation_id),
      }));
      const clearedPages = edits.flatMap(({ edit, variation }) =>
        codeClearingPagesOf(product, variation, edit),
      );
      if (clearedPages.length > 0 && !body.is_code_clearing_confirmed) {
        const details = { code_clearing_pages: clearedPages };
        throw refused('CODE_CLEARING_NOT_CONFIRMED', 'E-CONTENTEDIT-104', details);
      }
      for (const { edit, variation } of edits) editVariation(seller, product, variation, edit);
      editTexts(product, body.product ?? {});

      const typedPrices = [base_price, ...variation_prices, ...platform_prices];
      const isPriceTyped = typedPrices.some((one) => one !== undefined);
      if (isPriceTyped) letPricesHold(surroundings, product);

      const outsideBefore = pricesOutsideRangeOf(seller, product);
      const newBasePrice = base_price ?? product.basePrice;
      const prices = {
        base_price: base_price ?? null,
        variation_prices: Object.fromEntries(
          variation_prices.map((one) => [
            ownVariationOf(seller, product, one.variation_id).variationId,
            ownPriceOf(one.price, newBasePrice),
          ]),
        ),
        platform_prices: Object.fromEntries(
          platform_prices.map((one) => [one.listing_switch_id, one.price || null]),
        ),
      };
      const change = () => {
        const removedPrices = changeProductPrices(seller, product, prices, now);
        notePagesInStep(surroundings, product);
        return removedPrices;
      };
      const removed = isPriceTyped ? replacingFailedItems(surroundings, change) : change();
      const outside = pricesLeavingRange(outsideBefore, pricesOutsideRangeOf(seller, product));
      if (outside.length > 0) {
        throw refused('FINAL_PRICE_OUTSIDE_PLATFORM_RANGE', 'E-CONTENTEDIT-107', {
          final_prices_outside_platform_range: outside,
        });
      }
      return { removed_platform_prices: removed };
    },
  ),
];

function ownVariationOf(seller: SellerState, product: Product, id: number): Variation {
  const isIt = ({ variationId }: Variation) => variationId === id;
  const variation = product.variations.find(isIt);
  if (variation && !variation.isDeleted) return variation;
  throw !variation && seller.products.some(({ variations }) => variations.some(isIt))
    ? refused('VARIATION_NOT_OF_PRODUCT', 'E-CONTENTEDIT-108')
    : refused('VARIATION_ABSENT', 'E-PRODUCT-503');
}

function editTexts(
  product: Product,
  edit: {
    readonly name?: string;
    readonly description?: string;
    readonly condition?: Product['condition'];
    readonly shipping_payer?: Product['shipping']['payer'];
    readonly shipping_duration?: Product['shipping']['duration'];
    readonly shipping_origin_prefecture?: Product['shipping']['originPrefecture'];
  },
): void {
  const { shipping } = product;
  product.name = edit.name ?? product.name;
  product.description = edit.description ?? product.description;
  product.condition = edit.condition ?? product.condition;
  shipping.payer = edit.shipping_payer ?? shipping.payer;
  shipping.duration = edit.shipping_duration ?? shipping.duration;
  shipping.originPrefecture = edit.shipping_origin_prefecture ?? shipping.originPrefecture;
}

/** Null takes a text away; what is not named stays. */
function editVariation(
  seller: SellerState,
  product: Product,
  variation: Variation,
  edit: z.infer<typeof variationEdit>,
): void {
  if (edit.name !== undefined && edit.name !== variation.name) {
    requireOwnVariationName(product, edit.name, variation.variationId);
    variation.name = edit.name;
  }
  if (edit.sku_code !== undefined && edit.sku_code !== variation.skuCode) {
    requireFreeSkuCode(seller, edit.sku_code, product.productId);
    variation.skuCode = edit.sku_code || null;
  }
  if (edit.jan_code !== undefined) variation.janCode = edit.jan_code || null;
  if (edit.title_override !== undefined) variation.titleOverride = edit.title_override;
  if (edit.description_override !== undefined) {
    variation.descriptionOverride = edit.description_override;
  }
}

/** Pages on which a code disappears together with the seller's own. */
function codeClearingPagesOf(
  { listingSettings }: Product,
  { janCode, skuCode, variationId }: Variation,
  edit: z.infer<typeof variationEdit>,
): readonly z.infer<typeof codeClearingPage>[] {
  const codes = [
    { content_item: 'SKU_CODE' as const, cleared_code: skuCode, next: edit.sku_code },
    { content_item: 'JAN_CODE' as const, cleared_code: janCode, next: edit.jan_code },
  ];
  return listingSettings
    .filter((setting) => PLATFORMS[setting.platformCode].hasVariants)
    .flatMap(({ pages, platformCode: code, switches }) => {
      const ownSwitch = switches.find((one) => one.variationId === variationId);
      const shown = pages.filter(
        (page) => page.state !== 'ENDED' && variationIdsOn(page).includes(variationId),
      );
      return shown.flatMap(({ listingPageId }) =>
        codes.flatMap(({ cleared_code, content_item, next }) =>
          ownSwitch && cleared_code && next !== undefined && !next
            ? [
                {
                  listing_page_id: listingPageId,
                  listing_switch_id: ownSwitch.listingSwitchId,
                  platform_code: code,
                  variation_id: variationId,
                  content_item,
                  cleared_code,
                },
              ]
            : [],
        ),
      );
    });
}
