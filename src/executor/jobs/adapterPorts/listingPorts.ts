import type { SelvioError } from '#shared/errors/numberedError.ts';
import type {
  ListedTimeRange,
  ListingSeen,
  OwnListingsRead,
} from '../shared/listingSearchWindow.ts';
import type {
  ImageToSend,
  ListingCreationOutcome,
  ListingFields,
  ListingToCreate,
  SentImage,
} from '../shared/listingTaskRecords.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type ImageSendingPort = {
  readonly sendImage: (image: ImageToSend) => Promise<PlatformCallOutcome<SentImage>>;
};

export type ListingCreationPort = {
  readonly createListing: (listing: ListingToCreate) => Promise<ListingCreationOutcome>;
  /** The adapter itself notes the title, right before its last request. */
  readonly isSentTitleKeptBeforeCreationRequest?: boolean;
};

export type ListingFieldMasterCheckPort = {
  /** Gives the failure, and doesn't throw it. */
  readonly findFieldMissingFromMaster: (listingFields: ListingFields) => SelvioError | null;
};

export type OwnListingReadingPort = {
  readonly readOwnListingsSince: (boundary: Date) => Promise<PlatformCallOutcome<OwnListingsRead>>;
};

export type ListedTimeReadingPort = {
  readonly readListedTime: (listing: ListingSeen) => Promise<PlatformCallOutcome<ListedTimeRange>>;
};

export type ListedImageMarkReadingPort = {
  readonly readImageMarks: (
    listing: ListingSeen,
  ) => Promise<PlatformCallOutcome<readonly string[]>>;
};

export type CrossListingMarkReadingPort = {
  readonly readCrossListingMark: (externalItemId: string) => Promise<PlatformCallOutcome<boolean>>;
};
