import {
  AwaitingListingReason,
  CrossListingDisplayState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSwitch } from '#screens/catalogue/product/productDetail.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** Why a listing waits. */
export const listingTaskDisplayOf: BodyReader<NonNullable<ListingSwitch['listingTaskDisplay']>> = (
  display,
  reading,
) => ({
  awaitingListingReasons: reading.choiceListOf(
    display,
    'awaiting_listing_reasons',
    AwaitingListingReason,
  ),
  crossListingSourcePlatformCode: reading.nullableTextOf(
    display,
    'cross_listing_source_platform_code',
  ),
});

export const crossListingDisplayOf: BodyReader<
  NonNullable<ListingSwitch['crossListingDisplay']>
> = (display, reading) => ({
  state: reading.choiceOf(display, 'state', CrossListingDisplayState),
  sourcePlatformCode: reading.textOf(display, 'source_platform_code'),
});
