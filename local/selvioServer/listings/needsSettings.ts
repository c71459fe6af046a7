import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import type { ListingSetting } from './listing.ts';
import { pageContentOf } from './pageContent.ts';

export type NeedsSettingReason =
  | 'PRODUCT_NAME_EMPTY'
  | 'DESCRIPTION_EMPTY'
  | 'CONDITION_NOT_ACCEPTED'
  | 'REQUIRED_LISTING_FIELD_MISSING'
  | 'PRICE_BELOW_PLATFORM_MINIMUM'
  | 'SHIPPING_SETTING_MISSING';

/** What the seller has to fill in before the marketplace takes the product. */
export function needsSettingReasonsOf(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): readonly NeedsSettingReason[] {
  const platform = PLATFORMS[setting.platformCode];
  const variationIds = variationsInUse(product).map(({ variationId }) => variationId);
  const content = pageContentOf(product, setting, variationIds, settings);
  const isMissing = (name: string) => (content.listingFields[name] ?? '') === '';
  const isUnmet: Readonly<Record<NeedsSettingReason, boolean>> = {
    PRODUCT_NAME_EMPTY: content.title.trim() === '',
    DESCRIPTION_EMPTY: content.description.trim() === '',
    CONDITION_NOT_ACCEPTED: content.condition === 'UNSET',
    REQUIRED_LISTING_FIELD_MISSING: platform.requiredListingFields.some(isMissing),
    PRICE_BELOW_PLATFORM_MINIMUM: content.variations.some(
      ({ price }) => price < platform.lowestPrice,
    ),
    SHIPPING_SETTING_MISSING: Object.values(content.shipping).includes('INHERIT'),
  };
  const reasons = Object.keys(isUnmet) as NeedsSettingReason[]; // the record names each once
  return reasons.filter((reason) => isUnmet[reason]);
}
