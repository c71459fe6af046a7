import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { listingFieldsWithSellerDefaultsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { listMissingRequiredFields } from '#screens/catalogue/product/listingFieldValues.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import { needsSettingLinesOf } from '#screens/catalogue/product/needsSettingLines.ts';
import {
  NEEDS_SETTING_REASON_GUIDES,
  type NeedsSettingDestination,
  NeedsSettingDestinationKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { isVariationNameRequired } from '#screens/productFields/productContentCheck.ts';
import { VARIATION_TEXT_LABELS } from '#screens/productFields/variationTextFields.ts';
import { isStartCandidate, type ListingDestinationState } from './listingDestinationState.ts';

/** One thing that the seller still has to set before the product can be listed. */
export type NeedsSettingItem = {
  readonly itemName: string;
  readonly destination: NeedsSettingDestination;
};

type ProductWithNeeds = Pick<
  ProductDetail,
  'needsSettings' | 'listingSettings' | 'variations' | 'detailPlatforms'
>;

type DestinationToCheck = {
  readonly platformCode: string;
  readonly isChecked: boolean;
  readonly state: ListingDestinationState;
};

/** Of all marketplaces on which a start would list the product, each thing once. */
export function needsSettingItemsOf(
  destinations: readonly DestinationToCheck[],
  product: ProductWithNeeds,
): readonly NeedsSettingItem[] {
  const platformCodes = destinations.filter(isStartCandidate).map((one) => one.platformCode);
  return distinctItemsOf(product, platformCodes, platformCodes);
}

/** Of one marketplace. What the server hasn't looked at yet is checked where a start would list. */
export function needsSettingItemsOfDestination(
  destination: DestinationToCheck,
  product: ProductWithNeeds,
): readonly NeedsSettingItem[] {
  const platformCodes = [destination.platformCode];
  return distinctItemsOf(
    product,
    platformCodes,
    isStartCandidate(destination) ? platformCodes : [],
  );
}

/** The same place serves all marketplaces. */
export function isProductLevelNeedsSetting({ destination }: NeedsSettingItem): boolean {
  return (
    destination.kind === NeedsSettingDestinationKind.PRODUCT_CONDITION ||
    destination.kind === NeedsSettingDestinationKind.PRODUCT_CONTENT
  );
}

export function isListingPlatformCode(platformCode: string): boolean {
  return Object.hasOwn(LISTING_FIELD_INPUTS_BY_PLATFORM, platformCode);
}

const ITEM_NAME_BY_DESTINATION: Readonly<Record<NeedsSettingDestinationKind, string>> = {
  PLATFORM_LISTING_FIELDS: '出品項目',
  PLATFORM_CATEGORY_ATTRIBUTES: '商品の詳細',
  PLATFORM_PRICE: '価格',
  VARIATION_PRICES: '種類の価格',
  PLATFORM_SHIPPING: '配送',
  PRODUCT_CONDITION: '商品の状態',
  PRODUCT_CONTENT: '商品名と説明',
  PLATFORM_SECTION: 'フリマの設定',
};

const ITEM_NAME_BY_GUIDE_TEXT: ReadonlyMap<string, string> = new Map([
  [NEEDS_SETTING_REASON_GUIDES.PRODUCT_NAME_EMPTY.text, '商品名'],
  [NEEDS_SETTING_REASON_GUIDES.DESCRIPTION_EMPTY.text, '説明'],
]);

function distinctItemsOf(
  product: ProductWithNeeds,
  platformCodes: readonly string[],
  checkedPlatformCodes: readonly string[],
): readonly NeedsSettingItem[] {
  const { needsSettings, listingSettings } = product;
  const serverItems = needsSettingLinesOf(needsSettings, listingSettings, []).flatMap(
    ({ destination, text }) =>
      destination && platformCodes.includes(destination.platformCode)
        ? itemsOfLine(product, destination, text)
        : [],
  );
  const fieldItems = checkedPlatformCodes.flatMap((code) => [
    ...missingFieldItemsOf(product, code),
    ...missingVariationNameItemsOf(product, code),
  ]);
  const itemByIdentity = new Map<string, NeedsSettingItem>();
  for (const [identity, item] of [...serverItems, ...fieldItems]) {
    if (!itemByIdentity.has(identity)) itemByIdentity.set(identity, item);
  }
  return [...itemByIdentity.values()];
}

type IdentifiedItem = readonly [identity: string, item: NeedsSettingItem];

/** The names of missing fields tell more than the server's reason. */
function itemsOfLine(
  product: ProductWithNeeds,
  destination: NeedsSettingDestination,
  text: string,
): readonly IdentifiedItem[] {
  const { kind, platformCode } = destination;
  const isAboutFields =
    kind === NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS ||
    kind === NeedsSettingDestinationKind.PLATFORM_CATEGORY_ATTRIBUTES;
  const fieldItems = isAboutFields ? missingFieldItemsOf(product, platformCode) : [];
  if (fieldItems.length > 0) return fieldItems;
  const itemName = ITEM_NAME_BY_GUIDE_TEXT.get(text) ?? ITEM_NAME_BY_DESTINATION[kind];
  const item = { itemName, destination };
  const identity = `${kind}:${text}`;
  return [[isProductLevelNeedsSetting(item) ? identity : `${platformCode}:${identity}`, item]];
}

function missingFieldItemsOf(
  { listingSettings }: ProductWithNeeds,
  platformCode: string,
): readonly IdentifiedItem[] {
  const listingSetting = findListingSettingOf(listingSettings, platformCode);
  if (!listingSetting) return [];
  const kind = NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS;
  const itemOf = ({ fieldName, label }: ListingFieldInput): IdentifiedItem => [
    `${platformCode}:${kind}:${fieldName}`,
    { itemName: label, destination: { kind, platformCode } },
  ];
  const fieldValues = listingFieldsWithSellerDefaultsOf(listingSetting);
  return listMissingRequiredFields(platformCode, fieldValues).map(itemOf);
}

/** A page of several variations takes no change while one has no name: what is sold would stay on sale. */
function missingVariationNameItemsOf(
  { detailPlatforms, variations }: ProductWithNeeds,
  platformCode: string,
): readonly IdentifiedItem[] {
  const platform = detailPlatforms?.find((one) => one.platformCode === platformCode);
  const isNamed =
    !platform?.hasVariants ||
    !isVariationNameRequired(variations.length) ||
    variations.every(({ name }) => name?.trim());
  if (isNamed) return [];
  const kind = NeedsSettingDestinationKind.VARIATION_PRICES;
  const itemName = VARIATION_TEXT_LABELS.VARIATION_NAME;
  return [
    [`${platformCode}:${kind}:${itemName}`, { itemName, destination: { kind, platformCode } }],
  ];
}
