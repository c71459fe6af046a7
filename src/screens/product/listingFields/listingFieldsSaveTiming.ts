import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { ListingPage } from '#screens/catalogue/product/productDetail.ts';

export enum ListingFieldsSaveTiming {
  /** A typed text when the seller leaves its field, everything else as soon as it is chosen. */
  ON_CHOOSING = 'ON_CHOOSING',
  ON_SAVE_PRESSED = 'ON_SAVE_PRESSED',
}

/** What is on sale at the marketplace is never changed by a mere choice. */
export function listingFieldsSaveTimingOf({
  isOpenedPlatformLine,
  listingPages,
}: {
  /** The form stands in the line of a marketplace that opens in place. */
  readonly isOpenedPlatformLine: boolean;
  readonly listingPages: readonly Pick<ListingPage, 'state'>[];
}): ListingFieldsSaveTiming {
  return isOpenedPlatformLine && listingPages.every((page) => page.state === PageState.ENDED)
    ? ListingFieldsSaveTiming.ON_CHOOSING
    : ListingFieldsSaveTiming.ON_SAVE_PRESSED;
}

/** An opened line marks the missing fields themselves. */
export function isMissingFieldsNoticeShown(isOpenedPlatformLine: boolean): boolean {
  return !isOpenedPlatformLine;
}
