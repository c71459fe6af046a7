import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import {
  missingFieldsOf,
  type NeedsSettingLine,
  needsSettingLinesOf,
} from '#screens/catalogue/product/needsSettingLines.ts';
import {
  type NeedsSettingDestination,
  NeedsSettingDestinationKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { isVariationNameRequired } from '#screens/productFields/productContentCheck.ts';
import { VARIATION_TEXT_LABELS } from '#screens/productFields/variationTextFields.ts';
import { type DestinationToStart, isStartCandidate } from './listingDestinationState.ts';

/** One thing that the seller still has to set before the product can be listed. */
export type NeedsSettingItem = {
  readonly itemName: string;
  /** Null where the name says it: the field is empty. */
  readonly reasonText: string | null;
  readonly destination: NeedsSettingDestination;
};

type ProductWithNeeds = Pick<
  ProductDetail,
  'basePrice' | 'bundlePage' | 'needsSettings' | 'listingSettings' | 'variations'
>;

type DestinationToCheck = DestinationToStart & { readonly platformCode: string };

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

/** Whether the item is set at one place for all marketplaces. */
export function isProductLevelNeedsSetting({ destination }: NeedsSettingItem): boolean {
  return (
    destination.kind === NeedsSettingDestinationKind.PRODUCT_CONDITION ||
    destination.kind === NeedsSettingDestinationKind.PRODUCT_CONTENT
  );
}

export function isListingPlatformCode(platformCode: string): boolean {
  return Object.hasOwn(LISTING_FIELD_INPUTS_BY_PLATFORM, platformCode);
}

function distinctItemsOf(
  product: ProductWithNeeds,
  platformCodes: readonly string[],
  checkedPlatformCodes: readonly string[],
): readonly NeedsSettingItem[] {
  const { basePrice, bundlePage, listingSettings, needsSettings, variations } = product;
  const serverLines = needsSettingLinesOf(needsSettings, listingSettings, [], variations);
  const serverItems = serverLines.flatMap((line) =>
    line.destinations.some((one) => platformCodes.includes(one.platformCode))
      ? itemsOfLine(line, basePrice)
      : [],
  );
  // A bundle can't be listed from here, so no field is missing for it.
  const fieldItems = (bundlePage ? [] : checkedPlatformCodes).flatMap((code) => [
    ...missingFieldItemsOf(product, code),
    ...missingVariationNameItemsOf(product.variations, code),
  ]);
  const itemByIdentity = new Map<string, NeedsSettingItem>();
  for (const [identity, item] of [...serverItems, ...fieldItems]) {
    if (!itemByIdentity.has(identity)) itemByIdentity.set(identity, item);
  }
  return [...itemByIdentity.values()];
}

/** A missing price leads here: a marketplace's own price field would set it there alone. */
const BASE_PRICE_DESTINATION: NeedsSettingDestination = {
  kind: NeedsSettingDestinationKind.PRODUCT_CONTENT,
  platformCode: '',
};

type IdentifiedItem = readonly [identity: string, item: NeedsSettingItem];

function itemsOfLine(
  { destinations: [destination], itemName, missingFields, text }: NeedsSettingLine,
  basePrice: number,
): readonly IdentifiedItem[] {
  if (!destination) return [];
  const { kind, platformCode } = destination;
  if (missingFields.length > 0) return fieldItemsOf(platformCode, missingFields);
  // Without a base price, one item for all marketplaces says that the price is missing, and nothing more.
  const isPriceMissing = kind === NeedsSettingDestinationKind.PLATFORM_PRICE && basePrice === 0;
  const item = isPriceMissing
    ? { itemName, reasonText: null, destination: BASE_PRICE_DESTINATION }
    : { itemName, reasonText: text, destination };
  const identity = `${item.destination.kind}:${text}`;
  return [[isProductLevelNeedsSetting(item) ? identity : `${platformCode}:${identity}`, item]];
}

function missingFieldItemsOf(
  { listingSettings }: ProductWithNeeds,
  platformCode: string,
): readonly IdentifiedItem[] {
  const listingSetting = findListingSettingOf(listingSettings, platformCode);
  return listingSetting ? fieldItemsOf(platformCode, missingFieldsOf(listingSetting)) : [];
}

function fieldItemsOf(
  platformCode: string,
  missingFields: readonly ListingFieldInput[],
): readonly IdentifiedItem[] {
  const kind = NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS;
  return missingFields.map(({ fieldName, label }) => [
    `${platformCode}:${kind}:${fieldName}`,
    { itemName: label, reasonText: null, destination: { kind, platformCode } },
  ]);
}

/**
 * A variation without a name is mostly the piece that the product began with, before the seller added
 * sizes: that piece isn't there, and would be sold.
 */
function missingVariationNameItemsOf(
  variations: ProductWithNeeds['variations'],
  platformCode: string,
): readonly IdentifiedItem[] {
  const isNamed =
    !isVariationNameRequired(variations.length) || variations.every(({ name }) => name?.trim());
  if (isNamed) return [];
  const kind = NeedsSettingDestinationKind.VARIATION_PRICES;
  const itemName = VARIATION_TEXT_LABELS.VARIATION_NAME;
  return [
    [`${kind}:${itemName}`, { itemName, reasonText: null, destination: { kind, platformCode } }],
  ];
}
