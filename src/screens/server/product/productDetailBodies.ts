import type {
  ListingSettingEdit,
  ProductContentEdit,
  VariationToAdd,
} from '#screens/catalogue/product/productEdits.ts';

// What an edit doesn't hold is undefined here, and so isn't sent. Null is a value.

export function productContentBodyOf(
  { basePrice, platformPrices, productFields, variationPrices, variations }: ProductContentEdit,
  isCodeClearingConfirmed: boolean,
): object {
  return {
    product: productFields && {
      name: productFields.name,
      description: productFields.description,
      condition: productFields.condition,
      shipping_payer: productFields.shippingPayer,
      shipping_duration: productFields.shippingDuration,
      shipping_origin_prefecture: productFields.shippingOriginPrefecture,
    },
    variations: variations?.map((variation) => ({
      variation_id: variation.variationId,
      name: variation.name,
      title_override: variation.titleOverride,
      description_override: variation.descriptionOverride,
      sku_code: variation.skuCode,
      jan_code: variation.janCode,
    })),
    base_price: basePrice,
    variation_prices: variationPrices?.map(({ price, variationId }) => ({
      variation_id: variationId,
      price,
    })),
    platform_prices: platformPrices?.map(({ listingSwitchId, price }) => ({
      listing_switch_id: listingSwitchId,
      price,
    })),
    is_code_clearing_confirmed: isCodeClearingConfirmed,
  };
}

export function variationAdditionBodyOf(variation: VariationToAdd): object {
  return {
    name: variation.name,
    stock: variation.stock,
    sku_code: variation.skuCode,
    jan_code: variation.janCode,
    chosen_listing_switches: variation.chosenListingSwitches.map(({ isOn, listingSettingId }) => ({
      listing_setting_id: listingSettingId,
      is_on: isOn,
    })),
    variation_price: variation.variationPrice,
    platform_prices: variation.platformPrices.map(({ listingSettingId, price }) => ({
      listing_setting_id: listingSettingId,
      price,
    })),
  };
}

export function listingSettingEditBodyOf(edit: ListingSettingEdit): object {
  const overrides = {
    title_override: edit.titleOverride,
    description_override: edit.descriptionOverride,
    shipping_payer: edit.shippingPayer,
    shipping_duration: edit.shippingDuration,
    shipping_origin_prefecture: edit.shippingOriginPrefecture,
  };
  const hasOverrides = Object.values(overrides).some((value) => value !== undefined);
  return {
    overrides: hasOverrides ? overrides : undefined,
    selected_product_image_ids: edit.selectedProductImageIds,
    auto_relist: edit.autoRelistChoice,
  };
}
