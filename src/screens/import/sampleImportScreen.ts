import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  type ListingSnapshot,
  SimilarCandidateCheckState,
  type SimilarExistingProduct,
  type SimilarListingSnapshot,
  SnapshotListingState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { SnapshotRefreshPort } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import { NO_REVIEW_DRAFT_MEMORY } from './sameItemReview/reviewDraft.ts';

/** For samples and tests of the import screen. */
export const SAMPLE_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
] as const;

export const SAMPLE_TRAITS = SAMPLE_PLATFORMS.map(({ platformCode }) => {
  const isShop = platformCode === 'MERCARI_SHOPS';
  return { platformCode, hasVariants: isShop, hasQuantity: isShop };
});

const SAMPLE_ACCOUNTS = SAMPLE_PLATFORMS.map(({ platformCode }, index) => ({
  platformAccountId: index + 1,
  platformCode,
  displayName: null,
}));

type SamplePlatformCode = (typeof SAMPLE_PLATFORMS)[number]['platformCode'];

export function sampleListing(
  listingSnapshotId: number,
  platformCode: SamplePlatformCode = 'MERCARI',
  changes: Partial<ListingSnapshot> = {},
): ListingSnapshot {
  const account = SAMPLE_ACCOUNTS.find((one) => one.platformCode === platformCode);
  return {
    listingSnapshotId,
    platformAccountId: account?.platformAccountId ?? 0,
    platformCode,
    externalItemId: `item-${listingSnapshotId}`,
    title: 'デニムジャケット M',
    price: 4800,
    firstImageUrl: SAMPLE_PHOTOS.coat,
    platformListedAt: new Date(Date.UTC(2026, 2, listingSnapshotId % 28)),
    listingState: SnapshotListingState.OPEN,
    isImported: false,
    isImportInProgress: false,
    nearCertainSameItemListingSnapshotId: null,
    similarExistingProducts: [],
    similarListingSnapshots: [],
    ...changes,
  } as ListingSnapshot; // `changes` may hold some of the fields that come all or none
}

export const similarProduct = (
  productId: number,
  name: string,
  isPreviouslyLinkedProduct = false,
): SimilarExistingProduct => ({
  productId,
  name,
  isPreviouslyLinkedProduct,
  differingAttributes: [],
});

export const similarListing = (listingSnapshotId: number): SimilarListingSnapshot => ({
  listingSnapshotId,
});

export const done = async <DoneBody>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

/** A server that knows these listings and has imported whatever was started. */
export function sampleImportPorts(
  listingSnapshots: readonly ListingSnapshot[] = [],
  serverPort: Partial<ImportScreenPorts['serverPort']> = {},
): ImportScreenPorts {
  return {
    serverPort: {
      readImportScreenSetup: () =>
        done({ platforms: SAMPLE_PLATFORMS, platformAccounts: SAMPLE_ACCOUNTS }),
      readPlatformTraits: () => done(SAMPLE_TRAITS),
      readListingSnapshots: () =>
        done({
          searchKind: SnapshotSearchKind.EVERYTHING,
          listingSnapshots,
          similarCandidateCheck: SAMPLE_CHECK,
        }),
      advanceSimilarCandidateCheck: () => done(SAMPLE_CHECK),
      readLinkTargetProduct: (productId) =>
        done({
          productId,
          name: 'デニムジャケット',
          variations: [{ variationId: 11, name: null, stock: 1 }],
        }),
      previewBundledTitles: ({ importRequests }) =>
        done(
          importRequests.map(({ externalItemId, platformAccountId }, index) => ({
            platformAccountId,
            externalItemId,
            title: 'デニムジャケット M',
            isTitleShortened: index > 0,
          })),
        ),
      startImport: () => done({ bulkOperationId: 9, isAlreadyStarted: false, declinedItems: [] }),
      readBulkImportItems: () =>
        done({
          isFinished: true,
          wasAborted: false,
          importItems: [
            {
              bulkOperationItemId: 1,
              targetName: 'デニムジャケット M',
              state: BulkOperationItemState.SUCCEEDED,
              worstOutcome: null,
              worstOutcomeReason: null,
              errorNumber: null,
            },
          ],
        }),
      readAwaitingImportConfirmations: () => done([]),
      answerImportConfirmation: () => done(null),
      ...serverPort,
    },
    snapshotRefreshPort: sampleRefreshPort(ALL_READ),
    listingVariationsPort: {
      readListingVariations: async () => ({
        isRead: true,
        variations: [
          { externalVariationId: 'm', variationName: 'M', quantity: 1 },
          { externalVariationId: 'l', variationName: null, quantity: 2 },
        ],
      }),
    },
    thisDeviceId: 'pc',
    reviewDraftMemory: NO_REVIEW_DRAFT_MEMORY,
  };
}

/** An executor that has come this far with the accounts' lists. */
export function sampleRefreshPort(statuses: SnapshotRefreshStatusesOnScreen): SnapshotRefreshPort {
  return {
    latestStatuses: () => statuses,
    listenForStatusChange: () => () => {},
    requestSnapshotRefresh: async () => {},
    rereadStatuses: async () => {},
  };
}

export const ALL_READ: SnapshotRefreshStatusesOnScreen = new Map(
  SAMPLE_ACCOUNTS.map(({ platformAccountId }) => [
    platformAccountId,
    { kind: SnapshotRefreshStatusKind.READ },
  ]),
);

const SAMPLE_CHECK = {
  state: SimilarCandidateCheckState.CHECKED,
  errorNumber: null,
  requestedRevision: 1,
  indexedThroughListingSnapshotId: 9,
};
