import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  bodyFieldOf,
  fieldOf,
  firstOf,
  idOf,
  listOf,
  listOrEmptyOf,
  textOf,
  wholeNumberOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';

export type ShopsAttributeOption = {
  readonly optionId: string;
  readonly optionTitle: string;
  readonly legacyId: number;
};

/** An attribute that products of a category may have. */
export type ShopsCategoryAttribute = {
  readonly attributeId: string;
  readonly attributeTitle: string;
  readonly isRequired: boolean;
  readonly attributeType: string;
  readonly attributeFlags: readonly string[];
  readonly attributeOptions: readonly ShopsAttributeOption[];
};

/** An attribute with what was chosen for a variant. */
export type ShopsVariantAttribute = ShopsCategoryAttribute & { readonly inputValue: string };

export type ShopsVariant = {
  readonly variantId: string;
  readonly variantName: string;
  readonly quantity: number;
  readonly stockSnapshotId: string;
  readonly skuCode: string | null;
  readonly janCode: string | null;
  readonly optionId: string | null;
  readonly optionTypeId: string | null;
  readonly attributes: readonly ShopsVariantAttribute[];
};

export type ShopsMercariBinSetting = {
  readonly settingId: string;
  readonly coolType: string;
  readonly shippingFeeType: string;
};

/** All that a deletion has to name. */
export type ShopsProductVersion = {
  readonly productId: string;
  readonly shopId: string;
  readonly productSnapshotId: string;
};

/** A product whole, with the versions that an update has to name. */
export type ShopsProductSnapshot = ShopsProductVersion & {
  readonly statusId: string;
  readonly price: number;
  readonly variants: readonly ShopsVariant[];
  readonly brandIds: readonly string[];
  readonly categoryIds: readonly string[];
  readonly assetIds: readonly string[];
  readonly productName: string;
  readonly description: string;
  /** Null when one of them can't be read. */
  readonly thumbnailImageUrls: readonly string[] | null;
  /** The regular price while a time sale runs. */
  readonly dualPriceOriginalPrice: number | null;
  readonly conditionId: string | null;
  readonly shippingFromStateId: string | null;
  readonly shippingDurationType: string | null;
  readonly shippingMethodType: string | null;
  readonly shippingPayerType: string | null;
  readonly mercariBinSetting: ShopsMercariBinSetting | null;
};

export type ShopsUpdatedVariant = { readonly variantId: string; readonly variantName: string };

export function readProductVersion(bodyText: string): ShopsProductVersion | null {
  const product = bodyFieldOf(bodyText, 'data', 'shopProduct');
  const productId = idAt(product, 'id');
  const shopId = idAt(product, 'shop', 'id');
  const productSnapshotId = idAt(product, 'snapshotId');
  return productId === null || shopId === null || productSnapshotId === null
    ? null
    : { productId, shopId, productSnapshotId };
}

export function readProductSnapshot(bodyText: string): ShopsProductSnapshot | null {
  const version = readProductVersion(bodyText);
  const product = bodyFieldOf(bodyText, 'data', 'shopProduct');
  const statusId = idAt(product, 'status', 'id');
  const price = wholeNumberOf(fieldOf(product, 'price'));
  const productName = textOf(fieldOf(product, 'name'));
  const description = textOf(fieldOf(product, 'description'));
  if (!version || statusId === null || price === null) return null;
  if (productName === null || description === null) return null;
  const thumbnails = fieldOf(product, 'thumbnails');
  const variants = listOrEmptyOf(fieldOf(product, 'variants'), variantOf);
  const brandIds = listOrEmptyOf(fieldOf(product, 'brands'), ownIdOf);
  const categoryIds = listOrEmptyOf(fieldOf(product, 'categories'), lowestCategoryIdOf);
  const assetIds = listOrEmptyOf(thumbnails, ownIdOf);
  if (!variants || !brandIds || !categoryIds || !assetIds) return null;
  return {
    ...version,
    statusId,
    price,
    variants,
    brandIds,
    categoryIds,
    assetIds,
    productName,
    description,
    thumbnailImageUrls: listOrEmptyOf(thumbnails, (thumbnail) => idAt(thumbnail, 'imageUrl')),
    dualPriceOriginalPrice: wholeNumberOf(fieldOf(product, 'currentDualPrice', 'originalPrice')),
    conditionId: idAt(product, 'condition', 'id'),
    shippingFromStateId: idAt(product, 'shippingFromState', 'id'),
    shippingDurationType: idAt(product, 'shippingDurationType', 'id'),
    shippingMethodType: idAt(product, 'shippingMethodType', 'id'),
    shippingPayerType: idAt(product, 'shippingPayerType', 'id'),
    mercariBinSetting: mercariBinSettingOf(fieldOf(product, 'mercaribinForBusinessSetting')),
  };
}

export function readCategoryAttributes(bodyText: string): readonly ShopsCategoryAttribute[] | null {
  return listOf(bodyFieldOf(bodyText, 'data', 'categoryAttributes'), (attribute) =>
    attributeOf(attribute, 'attributeType', 'attributeOptions'),
  );
}

export function readCreatedImageAssetId(bodyText: string): string | null {
  return idOf(bodyFieldOf(bodyText, 'data', 'createImageAsset', 'id'));
}

export function readCreatedProductDraftId(bodyText: string): string | null {
  return idOf(bodyFieldOf(bodyText, 'data', 'createProductDraft', 'id'));
}

export function readCreatedProductId(bodyText: string): string | null {
  return idOf(bodyFieldOf(bodyText, 'data', 'createProduct', 'id'));
}

export function readUpdatedProductId(bodyText: string): string | null {
  return idOf(bodyFieldOf(bodyText, 'data', 'updateProductV2', 'id'));
}

export function readUpdatedVariants(bodyText: string): readonly ShopsUpdatedVariant[] | null {
  return listOf(bodyFieldOf(bodyText, 'data', 'updateProductV2', 'variants'), (variant) => {
    const variantId = idAt(variant, 'id');
    const variantName = textOf(fieldOf(variant, 'name'));
    return variantId === null || variantName === null ? null : { variantId, variantName };
  });
}

export function readProductDeleted(bodyText: string): true | null {
  return bodyFieldOf(bodyText, 'data', 'updateProductStatus') === true ? true : null;
}

function variantOf(variant: unknown): ShopsVariant | null {
  const variantId = idAt(variant, 'id');
  const variantName = textOf(fieldOf(variant, 'name'));
  const quantity = wholeNumberOf(fieldOf(variant, 'quantity'));
  const stockSnapshotId = idAt(variant, 'stockSnapshotId');
  const attributes = listOrEmptyOf(fieldOf(variant, 'attributes'), variantAttributeOf);
  if (variantId === null || variantName === null || quantity === null) return null;
  if (stockSnapshotId === null || !attributes) return null;
  const optionType = firstOf(fieldOf(variant, 'optionTypes'));
  return {
    variantId,
    variantName,
    quantity,
    stockSnapshotId,
    skuCode: textOf(fieldOf(variant, 'skuCode')),
    janCode: textOf(fieldOf(variant, 'janCode')),
    optionId: idAt(firstOf(fieldOf(optionType, 'options')), 'id'),
    optionTypeId: idAt(optionType, 'id'),
    attributes,
  };
}

function variantAttributeOf(value: unknown): ShopsVariantAttribute | null {
  const attribute = attributeOf(value, 'type', 'options');
  return attribute && { ...attribute, inputValue: textOf(fieldOf(value, 'inputValue')) ?? '' };
}

function attributeOf(
  attribute: unknown,
  typeName: string,
  optionsName: string,
): ShopsCategoryAttribute | null {
  const attributeId = idAt(attribute, 'id');
  const attributeTitle = textOf(fieldOf(attribute, 'title'));
  const attributeType = idAt(attribute, typeName);
  const attributeFlags = listOrEmptyOf(fieldOf(attribute, 'flags'), textOf);
  const attributeOptions = listOrEmptyOf(fieldOf(attribute, optionsName), attributeOptionOf);
  if (attributeId === null || attributeTitle === null || attributeType === null) return null;
  if (!attributeFlags || !attributeOptions) return null;
  const isRequired = fieldOf(attribute, 'required') === true;
  return {
    attributeId,
    attributeTitle,
    isRequired,
    attributeType,
    attributeFlags,
    attributeOptions,
  };
}

function attributeOptionOf(option: unknown): ShopsAttributeOption | null {
  const optionId = idAt(option, 'id');
  const optionTitle = textOf(fieldOf(option, 'title'));
  if (optionId === null || optionTitle === null) return null;
  return { optionId, optionTitle, legacyId: wholeNumberOf(fieldOf(option, 'legacyId')) ?? 0 };
}

function mercariBinSettingOf(setting: unknown): ShopsMercariBinSetting | null {
  if (!isJsonObject(setting)) return null;
  const settingId = idAt(setting, 'id');
  const coolType = idAt(setting, 'mercaribinForBusinessCoolType', 'id');
  const shippingFeeType = idAt(setting, 'mercaribinForBusinessShippingFeeType', 'id');
  if (settingId === null || coolType === null || shippingFeeType === null) return null;
  return { settingId, coolType, shippingFeeType };
}

/** A category comes as the way to it, from the topmost one down. */
function lowestCategoryIdOf(category: unknown): string | null {
  const path = fieldOf(category, 'category');
  return Array.isArray(path) ? idAt(path.at(-1), 'id') : null;
}

const idAt = (value: unknown, ...path: readonly string[]): string | null =>
  idOf(fieldOf(value, ...path));

const ownIdOf = (value: unknown): string | null => idAt(value, 'id');
