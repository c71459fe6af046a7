import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';

/** For changes without a field: `account.enqueue(PHOTOS_LANE, …)`. */
export const PHOTOS_LANE = 'photos';
export const ORGANIZATION_LANE = 'organization';
/** Carries a saved brand or size over to other marketplaces, whose own lanes take the writing. */
export const FIELD_REFLECTION_LANE = 'field-reflection';
/** Writing takes the AI long, and nothing else waits for it. */
export const AI_WRITING_LANE = 'ai-writing';
/** Listing, withdrawing and relisting go one at a time, and never wait for a text that is being saved. */
export const LISTING_OPERATION_LANE = 'listing-operation';

/**
 * Where the fields of a product keep what is typed. A field has one id wherever it is drawn, so that two
 * places show one text and send it once.
 */
export function productSavingPlacesOf(account: SavingAccount) {
  const content = placesInLane(account, 'content');
  const settings = placesInLane(account, 'settings');
  return {
    name: content('name'),
    description: content('description'),
    basePrice: content('base-price'),
    variationName: (variationId: number) => content(`variation-name:${variationId}`),
    skuCode: (variationId: number) => content(`sku:${variationId}`),
    janCode: (variationId: number) => content(`jan:${variationId}`),
    variationPrice: (variationId: number) => content(`variation-price:${variationId}`),
    variationTitle: (variationId: number) => content(`variation-title:${variationId}`),
    variationDescription: (variationId: number) => content(`variation-description:${variationId}`),
    platformPrice: (listingSwitchId: number) => content(`platform-price:${listingSwitchId}`),

    condition: settings('condition'),
    shippingPayer: settings('shipping-payer'),
    shippingDuration: settings('shipping-duration'),
    shippingOrigin: settings('shipping-origin'),

    memo: placesInLane(account, ORGANIZATION_LANE)('memo'),

    /** The fields of one stock, which change what the others mean. */
    stockOf: (variationId: number) => {
      const stock = placesInLane(account, stockLaneOf(variationId));
      return {
        stock: stock(`stock:${variationId}`),
        apparentStock: stock(`apparent-stock:${variationId}`),
        allocation: stock(`allocation:${variationId}`),
      };
    },
    /** The fields of one marketplace. */
    listingSettingOf: (listingSettingId: number) => {
      const listing = placesInLane(account, listingSettingLaneOf(listingSettingId));
      return {
        listingField: (fieldName: string) => listing(`field:${listingSettingId}:${fieldName}`),
        title: listing(`listing-title:${listingSettingId}`),
        description: listing(`listing-description:${listingSettingId}`),
        selectedImages: listing(`listing-images:${listingSettingId}`),
        shippingPayer: listing(`listing-shipping-payer:${listingSettingId}`),
        shippingDuration: listing(`listing-shipping-duration:${listingSettingId}`),
        shippingOrigin: listing(`listing-shipping-origin:${listingSettingId}`),
        autoRelist: listing(`auto-relist:${listingSettingId}`),
      };
    },
  };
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
