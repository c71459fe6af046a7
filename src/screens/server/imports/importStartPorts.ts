import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { SelvioImportScreenServer } from './importScreenServer.ts';

export type ImportStartPorts = {
  readonly serverPort: Pick<SelvioImportScreenServer, 'readLinkTargetProduct' | 'startImport'>;
  /** Null where the screen can't ask the executor. */
  readonly listingVariationsPort: ListingVariationsPort | null;
  readonly thisDeviceId: string | null;
};

export type ListingVariationsPort = {
  readonly readListingVariations: (
    platformAccountId: number,
    externalItemId: string,
  ) => Promise<ListingVariationsReading>;
};

/** Also makes one product of several listings. */
export type BundleStartPorts = ImportStartPorts & {
  readonly serverPort: Pick<SelvioImportScreenServer, 'previewBundledTitles'>;
};

/** Imports and links that go on only after the seller has answered. */
export type AwaitingConfirmationPorts = Pick<ImportStartPorts, 'thisDeviceId'> & {
  readonly serverPort: Pick<
    SelvioImportScreenServer,
    'readAwaitingImportConfirmations' | 'answerImportConfirmation'
  >;
};

/** Finds the listings that can be linked to a product, and links them. */
export type IdLinkingPorts = ImportStartPorts & {
  readonly serverPort: AwaitingConfirmationPorts['serverPort'] &
    Pick<SelvioImportScreenServer, 'readBulkImportItems' | 'readLinkCandidates'>;
};
