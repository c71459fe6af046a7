import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { BundledTitle, LinkedGroupTitlesRequest } from './importItems.ts';
import type { BulkImportStart, BulkImportStarted } from './importRecords.ts';
import type { SelvioImportScreenServer } from './importScreenServer.ts';
import type { LinkTargetProduct } from './linkVariationPlan.ts';
import type { LinkCandidates } from './listingSnapshots.ts';

type Answer<DoneBody> = Promise<ServerAnswer<DoneBody>>;

export type ImportStartPorts = {
  readonly serverPort: {
    readonly readLinkTargetProduct: (
      productId: number,
      screenOperation: ScreenOperationReference,
    ) => Answer<LinkTargetProduct>;
    readonly startImport: (
      start: BulkImportStart,
      screenOperation: ScreenOperationReference,
    ) => Answer<BulkImportStarted>;
  };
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
  readonly serverPort: {
    readonly previewBundledTitles: (
      request: LinkedGroupTitlesRequest,
    ) => Answer<readonly BundledTitle[]>;
  };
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
  readonly serverPort: AwaitingConfirmationPorts['serverPort'] & {
    readonly readLinkCandidates: (
      productId: number,
      searchText: string,
      screenOperation: ScreenOperationReference,
    ) => Answer<LinkCandidates>;
  };
};
