import type { ListingPage, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

type DetailedAllocation = NonNullable<ProductVariation['detailedAllocation']>;
type ListedVariation = NonNullable<ListingPage['listedVariations']>[number];

/** How a variation's stock is divided between the marketplaces. */
export const detailedAllocationOf: BodyReader<DetailedAllocation> = (view, reading) => ({
  isEnabled: reading.booleanOf(view, 'is_detailed_allocation_enabled'),
  priorityOrder: objectsOf(reading, view, 'priority_order')
    .map((entry) => ({
      position: reading.integerOf(entry, 'priority_position'),
      listingSwitchId: reading.integerOf(entry, 'listing_switch_id'),
      enteredQuantity: reading.integerOf(entry, 'entered_quantity'),
    }))
    .toSorted((one, other) => one.position - other.position)
    .map(({ listingSwitchId, enteredQuantity }) => ({ listingSwitchId, enteredQuantity })),
});

/** A variation as it stands on a listing page. */
export const listedVariationTargetOf: BodyReader<EveryFieldOf<ListedVariation>> = (
  listed,
  reading,
) => ({
  listedVariationId: reading.integerOf(listed, 'listed_variation_id'),
  variationId: reading.integerOf(listed, 'variation_id'),
  variationName: reading.nullableTextOf(listed, 'variation_name'),
  isRemoved: reading.choiceOf(listed, 'state', { LISTED: false, REMOVED: true }),
  isListingSwitchOn: reading.booleanOf(listed, 'is_listing_switch_on'),
  variationStock: reading.integerOf(listed, 'variation_stock'),
  splitStock: reading.ifPresent(listed, 'split_stock', reading.integerOf),
  hasSale: reading.ifPresent(listed, 'has_sale', reading.booleanOf),
});
