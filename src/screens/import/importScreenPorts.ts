import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioImportScreenServer } from '#screens/server/imports/importScreenServer.ts';
import type { ListingVariationsPort } from '#screens/server/imports/importStartPorts.ts';
import {
  ExecutorListingVariationsScreenPort,
  ExecutorSnapshotRefreshScreenPort,
} from '#screens/session/executorRequests/executorScreenPorts.ts';
import type { SnapshotRefreshPort } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import { isScreenServerDisconnection } from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { createReviewDraftMemory } from './reviewDraftMemory.ts';
import type { SameItemReviewDraftMemoryPort } from './sameItemReview/reviewDraft.ts';

export type ImportScreenPorts = {
  readonly serverPort: Pick<
    SelvioImportScreenServer,
    | 'readImportScreenSetup'
    | 'readPlatformTraits'
    | 'readListingSnapshots'
    | 'advanceSimilarCandidateCheck'
    | 'readLinkTargetProduct'
    | 'previewBundledTitles'
    | 'startImport'
    | 'readBulkImportItems'
    | 'readAwaitingImportConfirmations'
    | 'answerImportConfirmation'
  >;
  /** Null where the screen can't ask the executor. */
  readonly snapshotRefreshPort: SnapshotRefreshPort | null;
  readonly listingVariationsPort: ListingVariationsPort | null;
  readonly thisDeviceId: string | null;
  readonly reviewDraftMemory: SameItemReviewDraftMemoryPort;
};

export function createImportScreenPorts(
  host: ScreenHost,
): ImportScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(host, '[importScreen] サーバの答えが宣言の形でなかった');
  if (isScreenServerDisconnection(connection)) return connection;
  const { executorRequestSending: requestSending } = host;
  return {
    serverPort: new SelvioImportScreenServer(connection),
    snapshotRefreshPort:
      requestSending && new ExecutorSnapshotRefreshScreenPort({ requestSending }),
    listingVariationsPort:
      requestSending && new ExecutorListingVariationsScreenPort({ requestSending }),
    thisDeviceId: connection.thisDevice?.deviceId ?? null,
    reviewDraftMemory: createReviewDraftMemory(),
  };
}
