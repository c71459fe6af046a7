import { z } from 'zod';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  platformCode,
} from '../listings/listing.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import { hasPageToKeep } from '../listings/listSwitches.ts';
import { displayOrderOf } from '../masters/platforms.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { questionAfter } from './saleCancellations.ts';
import { findVariation } from './soldPieces.ts';
import type { TradePlace } from './tradeLookup.ts';

const questionedVariation = z.strictObject({
  variation_id: z.int(),
  product_name: z.string(),
  variation_name: z.string().nullable(),
  stock: z.int(),
});

type QuestionedVariation = z.infer<typeof questionedVariation>;

const cancellationQuestion = z.strictObject({
  question: z.enum([
    'ASK_WHETHER_TO_RETURN_STOCK',
    'ASK_WHETHER_TO_RELIST',
    'ASK_WHERE_TO_RETURN_STOCK',
  ]),
  cancelled_quantity: z.int(),
  sold_variation: questionedVariation,
  is_sold_variation_deleted: z.boolean(),
  is_bundle_variation: z.boolean(),
  return_destinations: z.array(questionedVariation),
  component_return_questions: z.array(
    z.strictObject({
      component_variation: questionedVariation,
      returnable_quantity: z.int(),
      return_destinations: z.array(questionedVariation),
    }),
  ),
  listing_switch_choices: z.array(
    z.strictObject({
      listing_switch_id: z.int(),
      variation: questionedVariation,
      platform_account_id: z.int(),
      platform_code: platformCode,
    }),
  ),
});

/** With all that the seller can choose. Null where nothing is asked. */
export function cancellationQuestionOf(
  seller: SellerState,
  { product, trade }: TradePlace,
): z.infer<typeof cancellationQuestion> | null {
  const question = questionAfter(product, trade);
  const sold = findVariation(seller, trade.variationId);
  if (question === 'NONE' || !sold) return null;
  const components = (product.bundleComponents ?? []).flatMap(({ quantityPerSet, variationId }) => {
    const found = findVariation(seller, variationId);
    return found ? [{ ...found, quantity: quantityPerSet * trade.quantity }] : [];
  });
  const productsToList = product.bundleComponents
    ? [...new Set(components.map((one) => one.product))]
    : [sold.product];
  // With their stock: the seller may have put a piece back by hand already.
  const returnDestinations = product.bundleComponents
    ? components
        .filter(({ variation }) => !variation.isDeleted)
        .map((one) => questionedOf(one.product, one.variation))
    : sold.variation.isDeleted
      ? destinationsIn(sold.product)
      : [];
  return cancellationQuestion.parse({
    question,
    cancelled_quantity: trade.quantity,
    sold_variation: questionedOf(sold.product, sold.variation),
    is_sold_variation_deleted: sold.variation.isDeleted,
    is_bundle_variation: product.bundleComponents !== null,
    return_destinations: returnDestinations,
    component_return_questions: components
      .filter(({ variation }) => variation.isDeleted)
      .map((one) => ({
        component_variation: questionedOf(one.product, one.variation),
        returnable_quantity: one.quantity,
        return_destinations: destinationsIn(one.product),
      })),
    listing_switch_choices: productsToList.flatMap((one) => listingSwitchChoicesOf(seller, one)),
  });
}

/** Where pieces of a deleted variation can go. Whatever they come back to leaves the trash. */
export function destinationsIn(product: Product): readonly QuestionedVariation[] {
  return variationsInUse(product).map((variation) => questionedOf(product, variation));
}

/** The marketplace has kept the page of the cancelled sale, and it can go on: nothing has taken its place. */
export function pageToResume(
  { pages }: ListingSetting,
  { variationId }: Pick<ListingSwitch, 'variationId'>,
): ListingPage | null {
  const isIt = (page: ListingPage) =>
    page.stopCause === 'TRADE_CANCELLED' &&
    page.endingCause === null &&
    page.listedVariations.some((one) => one.variationId === variationId);
  return pages.find(isIt) ?? null;
}

function listingSwitchChoicesOf(seller: SellerState, product: Product) {
  const settings = settingsInUseOf(seller, product).toSorted(
    (one, other) => displayOrderOf(one.platformCode) - displayOrderOf(other.platformCode),
  );
  return settings.flatMap((setting) =>
    setting.switches
      .filter(
        (one) =>
          !taskOfSwitch(setting, one) &&
          (!hasPageToKeep(setting, one) || pageToResume(setting, one) !== null),
      )
      .flatMap(({ listingSwitchId, variationId }) => {
        const variation = destinationsIn(product).find((one) => one.variation_id === variationId);
        return variation
          ? {
              listing_switch_id: listingSwitchId,
              variation,
              platform_account_id: setting.platformAccountId,
              platform_code: setting.platformCode,
            }
          : [];
      }),
  );
}

function questionedOf(
  product: Product,
  { name, stock, variationId }: Product['variations'][number],
): QuestionedVariation {
  return {
    variation_id: variationId,
    product_name: product.name,
    variation_name: name,
    stock,
  };
}
