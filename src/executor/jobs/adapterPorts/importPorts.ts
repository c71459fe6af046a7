import type { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { ListingFields } from '../shared/listingTaskRecords.ts';
import type { ShippingRead } from '../shared/reconcileRecords.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type ListingInSellingList = {
  readonly externalItemId: string;
  readonly title: string;
  readonly price: number;
  readonly firstImageUrl: string | null;
  readonly platformListedAt: Date | null;
  readonly listingState: ListingStateInSellingList;
};

export type SellingListPage<Listing> = {
  readonly listingsSeen: readonly Listing[];
  readonly nextPagePosition: string | null;
  readonly totalListingCount: number | null;
};

export type SellingListPageReadingPort<Listing = ListingInSellingList> = {
  readonly pageLimit: number;
  readonly readSellingListPage: (
    pagePosition: string | null,
  ) => Promise<PlatformCallOutcome<SellingListPage<Listing>>>;
};

/** For marketplaces whose page address holds another id than the item's. */
export type ListingIdentifiers = { readonly externalItemId: string; readonly urlId: string };

export enum ImportedListingState {
  OPEN = 'OPEN',
  STOPPED = 'STOPPED',
  SOLD = 'SOLD',
  TRADING = 'TRADING',
  ENDED = 'ENDED',
}

export type ListingToImport = {
  readonly externalItemId: string;
  readonly urlId: string | null;
  readonly shouldReadPrice: boolean;
  /** True where 0 yen stands for a listing without a price, such as an auction for bids alone. */
  readonly canBeWithoutPrice?: boolean;
};

export type ListingVariationRead = {
  readonly externalVariationId: string;
  readonly variationName: string | null;
  readonly quantity: number;
};

export type ImportedListingDetails = {
  readonly title: string;
  readonly description: string | null;
  readonly imageUrls: readonly string[];
  readonly price: number | null;
  readonly condition: string | null;
  readonly shipping: ShippingRead;
  readonly listingFields: ListingFields;
  readonly variations:
    | readonly (ListingVariationRead & {
        readonly skuCode: string | null;
        readonly janCode: string | null;
      })[]
    | null;
  readonly quantity: number | null;
  readonly urlId: string | null;
  readonly numericItemId: string | null;
  readonly auctionResubmit: {
    readonly remainingResubmitCount: number | null;
    readonly hasBids: boolean;
  } | null;
};

export type ImportDetail =
  | {
      readonly listingState: ImportedListingState.OPEN | ImportedListingState.STOPPED;
      readonly listingDetails: ImportedListingDetails;
    }
  | {
      readonly listingState: Exclude<
        ImportedListingState,
        ImportedListingState.OPEN | ImportedListingState.STOPPED
      >;
    };

export type ImportDetailReadingPort = {
  readonly readImportDetail: (
    listing: ListingToImport,
  ) => Promise<PlatformCallOutcome<ImportDetail>>;
};

export type ListingVariationsReadingPort = {
  readonly readListingVariations: (listing: {
    readonly externalItemId: string;
    readonly urlId: string | null;
  }) => Promise<PlatformCallOutcome<readonly ListingVariationRead[]>>;
};
