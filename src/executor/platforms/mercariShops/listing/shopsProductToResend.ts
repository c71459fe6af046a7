import type { ListedVariation } from '#executor/jobs/shared/pageSyncRecords.ts';
import type {
  ShopsProductSnapshot,
  ShopsVariant,
  ShopsVariantAttribute,
} from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import { MERCARI_BIZ_SHIPPING_METHOD } from './mercariShopsCodes.ts';

/**
 * Leaves out a variation that the product no longer has. A listing that was linked as a whole has one
 * variation without an id: it is the variant that is left over, also once others were added.
 */
export function matchListedVariations(
  { listedVariations }: { readonly listedVariations: readonly ListedVariation[] },
  { variants }: Pick<ShopsProductSnapshot, 'variants'>,
): readonly { readonly variationId: string; readonly variant: ShopsVariant }[] {
  const linkedIds = listedVariations.flatMap(({ externalVariantId }) => externalVariantId ?? []);
  const [leftOver, ...others] = variants.filter(({ variantId }) => !linkedIds.includes(variantId));
  const isOnlyOne = listedVariations.length - linkedIds.length === 1 && others.length === 0;
  return listedVariations.flatMap(({ variationId, externalVariantId }) => {
    const variant =
      externalVariantId === null
        ? isOnlyOne && leftOver
        : variants.find(({ variantId }) => variantId === externalVariantId);
    return variant ? [{ variationId, variant }] : [];
  });
}

/** None while the product has a variant that Selvio doesn't know: it may be the variation that seems gone. */
export function variationIdsGoneFrom(
  page: { readonly listedVariations: readonly ListedVariation[] },
  product: Pick<ShopsProductSnapshot, 'variants'>,
): readonly string[] {
  const idsOnPage = matchListedVariations(page, product).map(({ variationId }) => variationId);
  return idsOnPage.length < product.variants.length
    ? []
    : page.listedVariations
        .map(({ variationId }) => variationId)
        .filter((variationId) => !idsOnPage.includes(variationId));
}

/** The price that the seller set, also while a time sale runs. */
export function unchangedPriceOf({
  dualPriceOriginalPrice,
  price,
}: Pick<ShopsProductSnapshot, 'dualPriceOriginalPrice' | 'price'>): number {
  return dualPriceOriginalPrice !== null && dualPriceOriginalPrice > 0
    ? dualPriceOriginalPrice
    : price;
}

export function productContentToResend(product: ShopsProductSnapshot) {
  return {
    id: product.productId,
    name: product.productName,
    shopId: product.shopId,
    status: product.statusId,
    productSnapshotId: product.productSnapshotId,
    description: product.description,
    price: unchangedPriceOf(product),
    assetIds: product.assetIds,
    categoryIds: product.categoryIds,
    brandIds: product.brandIds,
    condition: product.conditionId,
  };
}

export function shippingToResend(product: ShopsProductSnapshot) {
  return {
    shippingFromStateId: product.shippingFromStateId,
    shippingDurationType: product.shippingDurationType,
    shippingMethodType: product.shippingMethodType,
    shippingPayerType: product.shippingPayerType,
    ...mercariBinSettingToResend(product),
    ...SALES_CHANNELS_TO_SEND,
  };
}

/** Sent with every product. */
export const SALES_CHANNELS_TO_SEND = {
  countryRestrictionTemplateId: '',
  isRefurbished: false,
  channelListingScope: 'CHANNEL_LISTING_SCOPE_ALL_CHANNELS',
} as const;

export function mercariBinSettingToResend({
  mercariBinSetting,
  shippingMethodType,
}: Pick<ShopsProductSnapshot, 'mercariBinSetting' | 'shippingMethodType'>) {
  if (shippingMethodType !== MERCARI_BIZ_SHIPPING_METHOD || !mercariBinSetting) return {};
  const { settingId, coolType, shippingFeeType } = mercariBinSetting;
  return { mercariBinForBusinessSetting: { id: settingId, coolType, shippingFeeType } };
}

export function variantToResend(variant: ShopsVariant, quantity: number) {
  return {
    name: variant.variantName,
    id: variant.variantId,
    quantity,
    optionId: variant.optionId,
    optionTypeId: variant.optionTypeId,
    stockSnapshotId: variant.stockSnapshotId,
    janCode: variant.janCode,
    skuCode: variant.skuCode,
    catalogSkuId: null,
    attributes: variant.attributes.map(variantAttributeToResend),
    maxQuantityPerOrder: null,
  };
}

export function variantAttributeToResend(attribute: ShopsVariantAttribute) {
  return {
    id: attribute.attributeId,
    title: attribute.attributeTitle,
    required: attribute.isRequired,
    type: attribute.attributeType,
    flags: attribute.attributeFlags,
    options: attribute.attributeOptions.map(({ optionId, optionTitle, legacyId }) => ({
      id: optionId,
      title: optionTitle,
      legacyId,
    })),
    inputValue: attribute.inputValue,
  };
}
