import { isStockFieldInStockSection } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
} from '#screens/navigation/screenPaths/productScreenPath.ts';

/** For changes without a field: `account.enqueue(PHOTOS_LANE, …)`. */
export const PHOTOS_LANE = 'photos';
export const ORGANIZATION_LANE = 'organization';
/** Carries a saved brand or size over to other marketplaces, whose own lanes take the writing. */
export const FIELD_REFLECTION_LANE = 'field-reflection';
/** Writing takes the AI long, and nothing else waits for it. */
export const AI_WRITING_LANE = 'ai-writing';

/** Names the product's saving account among those of the login. */
export function productRecordIdOf(productId: number): string {
  return `product:${productId}`;
}

/** Begins the id of a field that belongs to a part of the product. The part's own id follows. */
enum FieldOwner {
  VARIATION = 'variation',
  LISTING_SETTING = 'listing-setting',
  LISTING_SWITCH = 'listing-switch',
}

/**
 * Where the fields of a product keep what is typed. A field has one id wherever it is drawn, so that two
 * places show one text and send it once.
 */
export function productSavingPlacesOf(account: SavingAccount) {
  const content = placesInLane(account, 'content');
  const settings = placesInLane(account, 'settings');
  const ofVariation = (name: string) => (variationId: number) =>
    content(`${FieldOwner.VARIATION}:${variationId}:${name}`);
  return {
    name: content('name'),
    description: content('description'),
    basePrice: content('base-price'),
    variationName: ofVariation('name'),
    skuCode: ofVariation('sku'),
    janCode: ofVariation('jan'),
    variationPrice: ofVariation('price'),
    variationTitle: ofVariation('title'),
    variationDescription: ofVariation('description'),
    platformPrice: (listingSwitchId: number) =>
      content(`${FieldOwner.LISTING_SWITCH}:${listingSwitchId}:price`),

    condition: settings('condition'),
    shippingPayer: settings('shipping-payer'),
    shippingDuration: settings('shipping-duration'),
    shippingOrigin: settings('shipping-origin'),

    memo: placesInLane(account, ORGANIZATION_LANE)('memo'),

    /** The fields of one stock, which change what the others mean. */
    stockOf: (variationId: number) => {
      const inLane = placesInLane(account, stockLaneOf(variationId));
      const stock = (name: string) => inLane(`${FieldOwner.VARIATION}:${variationId}:${name}`);
      return {
        stock: stock('stock'),
        apparentStock: stock('apparent-stock'),
        allocation: stock('allocation'),
      };
    },
    /** The fields of one marketplace. */
    listingSettingOf: (listingSettingId: number) => {
      const inLane = placesInLane(account, listingSettingLaneOf(listingSettingId));
      const listing = (name: string) =>
        inLane(`${FieldOwner.LISTING_SETTING}:${listingSettingId}:${name}`);
      return {
        listingField: (fieldName: string) => listing(`field:${fieldName}`),
        title: listing('title'),
        description: listing('description'),
        selectedImages: listing('images'),
        shippingPayer: listing('shipping-payer'),
        shippingDuration: listing('shipping-duration'),
        shippingOrigin: listing('shipping-origin'),
        autoRelist: listing('auto-relist'),
      };
    },
  };
}

/** Where the seller finds the field. Null where the product no longer has what it belongs to. */
export function productFieldFocusOf(
  fieldId: string,
  { variations, listingSettings }: Pick<ProductDetail, 'variations' | 'listingSettings'>,
): ProductScreenFocus | null {
  const [owner = '', ownerId, name] = fieldId.split(':');
  const isOwner = (id: number) => String(id) === ownerId;
  const focusOnPlatform = (
    kind: ProductScreenFocusKind.PRICE_SECTION | ProductScreenFocusKind.LISTING_FIELDS_SECTION,
    isIt: (listingSetting: ProductDetail['listingSettings'][number]) => boolean,
  ) => {
    const platformCode = listingSettings.find(isIt)?.platformCode;
    return platformCode === undefined ? null : { kind, platformCode };
  };
  switch (owner) {
    case FieldOwner.VARIATION: {
      const variation = variations.find((one) => isOwner(one.variationId));
      // A single variation has no price field, and only an apparent stock has an allocation.
      const isGone =
        (name === 'price' && variations.length < 2) ||
        (name === 'allocation' && variation?.apparentStockQuantity === null);
      if (!variation || isGone) return null;
      const isInOverview = name === 'stock' && !isStockFieldInStockSection(variations.length);
      return {
        kind: isInOverview
          ? ProductScreenFocusKind.PRODUCT_CONTENT
          : ProductScreenFocusKind.STOCK_AND_VARIATIONS,
      };
    }
    case FieldOwner.LISTING_SETTING:
      return focusOnPlatform(ProductScreenFocusKind.LISTING_FIELDS_SECTION, (one) =>
        isOwner(one.listingSettingId),
      );
    case FieldOwner.LISTING_SWITCH:
      return focusOnPlatform(ProductScreenFocusKind.PRICE_SECTION, ({ listingSwitches }) =>
        listingSwitches.some((one) => isOwner(one.listingSwitchId)),
      );
    case 'condition':
    case 'shipping-payer':
    case 'shipping-duration':
    case 'shipping-origin':
      return { kind: ProductScreenFocusKind.COMMON_SETTINGS };
    default:
      return { kind: ProductScreenFocusKind.PRODUCT_CONTENT };
  }
}

export function isPlatformPriceField(fieldId: string): boolean {
  return fieldId.startsWith(`${FieldOwner.LISTING_SWITCH}:`);
}

export function stockLaneOf(variationId: number): string {
  return `stock:${variationId}`;
}

export function listingSettingLaneOf(listingSettingId: number): string {
  return `listing:${listingSettingId}`;
}

function placesInLane(account: SavingAccount, lane: string): (fieldId: string) => SavingPlace {
  return (fieldId) => ({ account, fieldId, lane });
}
