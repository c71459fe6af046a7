import type { ListingFields, ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariShopsAdapterErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsAdapterErrorNumber.ts';
import type { ShopsCategoryAttribute } from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';

import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  shopsConditionOf,
  shopsDurationOf,
  shopsPayerOf,
  shopsPrefectureIdOf,
} from './mercariShopsCodes.ts';
import { SALES_CHANNELS_TO_SEND, variantAttributeToResend } from './shopsProductToResend.ts';

export type ShopsProductToCreate = ReturnType<typeof shopsProductToCreateOf>;

export type VariantAttributeToSend = ReturnType<typeof variantAttributeToResend>;

/** What the marketplace has to tell or make before a product can be created. */
export type CreationReferences = {
  readonly shopId: string;
  readonly attributesToSend: readonly VariantAttributeToSend[];
  readonly productDraftId: string;
};

/** Throws for a listing that the marketplace can't take. */
export function shopsProductToCreateOf({
  condition,
  description,
  listingFields,
  sentImages,
  shipping,
  title,
  variants,
}: ListingToCreate) {
  const price = onlyPriceOf(variants);
  const shippingFromStateId = shopsPrefectureIdOf(shipping.originPrefecture);
  if (shippingFromStateId === undefined) {
    throw new CallerMistakeError(
      MercariShopsAdapterErrorNumber.SHOPS_SHIPPING_ORIGIN_NOT_SENDABLE,
      { originPrefecture: shipping.originPrefecture },
    );
  }
  return {
    productName: title,
    description,
    price,
    assetIds: sentImages
      .toSorted((one, other) => one.displayOrder - other.displayOrder)
      .map(({ imageReferenceOnPlatform }) => imageReferenceOnPlatform),
    shippingAndCondition: {
      condition: shopsConditionOf(condition),
      shippingFromStateId,
      shippingDurationType: shopsDurationOf(shipping.duration),
      shippingMethodType: listingFields.ship_method,
      shippingPayerType: shopsPayerOf(shipping.payer),
      ...SALES_CHANNELS_TO_SEND,
    },
    listingFields,
    variants,
  };
}

export function hasAttributesToSend({ attributes }: ListingFields): boolean {
  return isJsonObject(attributes) && Object.keys(attributes).length > 0;
}

/** Attributes that are not chosen from options can't be sent. */
export function variantAttributesToSend(
  categoryAttributes: readonly ShopsCategoryAttribute[],
  listingFields: ListingFields,
): readonly VariantAttributeToSend[] {
  return categoryAttributes.flatMap((attribute) => {
    const chosenIds = chosenOptionIdsOf(listingFields, attribute.attributeId);
    const attributeOptions = attribute.attributeOptions.filter(({ optionId }) =>
      chosenIds.includes(optionId),
    );
    if (!attribute.attributeType.endsWith('_SELECT') || attributeOptions.length === 0) return [];
    return [
      variantAttributeToResend({
        ...attribute,
        attributeType: 'TYPE_SELECT',
        attributeFlags: attribute.attributeFlags.map((flag) => `FLAG_${flag}`),
        attributeOptions,
        inputValue: '',
      }),
    ];
  });
}

function chosenOptionIdsOf({ attributes }: ListingFields, attributeId: string): readonly unknown[] {
  if (!isJsonObject(attributes) || !Object.hasOwn(attributes, attributeId)) return [];
  const chosen = attributes[attributeId];
  return Array.isArray(chosen) ? chosen : [chosen];
}

function onlyPriceOf(variants: ListingToCreate['variants']): number {
  const variantPrices = variants.map(({ price }) => price);
  const [price, ...otherPrices] = new Set(variantPrices);
  if (price !== undefined && otherPrices.length === 0) return price;
  throw new CallerMistakeError(MercariShopsAdapterErrorNumber.SHOPS_VARIANT_PRICES_NOT_SAME, {
    variantPrices: JSON.stringify(variantPrices),
  });
}
