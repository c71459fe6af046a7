import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { productNameOnScreenOf } from '#screens/catalogue/product/productName.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { SelvioListingScreenServer } from '../product/listingScreenServer.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';
import { bundledTitle, type LinkedGroupTitlesRequest } from './importItems.ts';
import {
  awaitingImportConfirmation,
  type BulkImportStart,
  bulkImportItems,
  bulkImportStarted,
  type ImportConfirmationAnswer,
} from './importRecords.ts';
import {
  confirmationAnswerBodyOf,
  importStartBodyOf,
  linkedGroupTitlesBodyOf,
} from './importRequestBodies.ts';
import { type LinkTargetProduct, platformTraits } from './linkVariationPlan.ts';
import {
  type ImportScreenSetup,
  type LinkCandidate,
  linkCandidates,
  listingSnapshotList,
  similarCandidateCheck,
} from './listingSnapshots.ts';

/** Brings listings that already stand on the marketplaces into the catalogue. */
export class SelvioImportScreenServer extends ScreenServerPort {
  readonly #listingServer = new SelvioListingScreenServer(this.parts);

  readonly readImportScreenSetup = async (
    screenOperation: ScreenOperationReference,
  ): Promise<ServerAnswer<ImportScreenSetup>> => {
    const [platforms, accounts] = await Promise.all([
      this.#listingServer.readSelectedPlatforms(),
      this.#listingServer.readPlatformAccounts(screenOperation),
    ]);
    if (platforms.kind !== ServerAnswerKind.DONE) return platforms;
    if (accounts.kind !== ServerAnswerKind.DONE) return accounts;
    return {
      kind: ServerAnswerKind.DONE,
      doneBody: {
        platforms: platforms.doneBody.map(({ platformCode, platformName }) => ({
          platformCode,
          platformName,
        })),
        platformAccounts: accounts.doneBody
          .filter(({ accountState }) => accountState === PlatformAccountState.IN_USE)
          .map(({ displayName, platformAccountId, platformCode }) => ({
            platformAccountId,
            platformCode,
            displayName,
          })),
      },
    };
  };

  readonly readPlatformTraits = () =>
    this.ask({
      operationId: 'read_selected_platforms',
      get: 'api/selected-platforms/',
      readDoneBody: fieldAs('selected_platforms', listOf(platformTraits)),
    });

  readonly readListingSnapshots = (searchText: string) =>
    this.ask({
      operationId: 'read_listing_snapshots',
      get: 'api/listing-snapshots/',
      query: { search: searchText || undefined },
      readDoneBody: bodyAs(listingSnapshotList),
    });

  /** Has the server go on looking for products and listings that are the same thing. */
  readonly advanceSimilarCandidateCheck = () =>
    this.ask({
      operationId: 'advance_similar_candidate_check',
      post: 'api/listing-snapshots/similar-candidate-check/advance/',
      readDoneBody: bodyAs(similarCandidateCheck),
    });

  readonly readLinkCandidates = (
    productId: number,
    searchText: string,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'read_link_candidates',
      screenOperation,
      get: `api/products/${productId}/link-candidates/`,
      query: { search: searchText || undefined },
      readDoneBody: bodyAs(linkCandidates),
    });

  readonly readLinkTargetProduct = async (
    productId: number,
    screenOperation: ScreenOperationReference,
  ): Promise<ServerAnswer<LinkTargetProduct>> => {
    const answer = await this.#listingServer.readProduct(productId, screenOperation);
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
    const { bundlePage, listingSettings, name, variations } = answer.doneBody;
    const listedAccountIdsOf = (variationId: number) =>
      listingSettings
        .filter(({ listingPages }) =>
          listingPages.some(
            ({ listedVariations = [], state }) =>
              state !== PageState.ENDED &&
              listedVariations.some((one) => one.variationId === variationId && !one.isRemoved),
          ),
        )
        .map(({ platformAccountId }) => platformAccountId);
    return {
      kind: answer.kind,
      doneBody: {
        productId,
        name: productNameOnScreenOf(name),
        isBundle: bundlePage !== null,
        variations: variations.map((one) => ({
          ...one,
          listedAccountIds: listedAccountIdsOf(one.variationId),
        })),
      },
    };
  };

  /** The titles that the listings of a bundle would get. */
  readonly previewBundledTitles = (request: LinkedGroupTitlesRequest) =>
    this.ask({
      operationId: 'preview_linked_group_titles',
      post: 'api/listing-snapshots/linked-group-titles/',
      body: linkedGroupTitlesBodyOf(request),
      readDoneBody: fieldAs('linked_group_titles', listOf(bundledTitle)),
    });

  readonly startImport = (start: BulkImportStart, screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'start_bulk_import',
      screenOperation,
      post: 'api/bulk-operations/import/',
      body: importStartBodyOf(start),
      readDoneBody: bodyAs(bulkImportStarted),
    });

  readonly readBulkImportItems = (bulkOperationId: number) =>
    this.ask({
      operationId: 'read_bulk_import_items',
      get: `api/bulk-operations/${bulkOperationId}/import-items/`,
      readDoneBody: bodyAs(bulkImportItems),
    });

  readonly readAwaitingImportConfirmations = () =>
    this.ask({
      operationId: 'read_awaiting_import_confirmations',
      get: 'api/import-requests/awaiting-confirmation/',
      readDoneBody: fieldAs('awaiting_import_confirmations', listOf(awaitingImportConfirmation)),
    });

  readonly answerImportConfirmation = (
    importRequestId: number,
    answer: ImportConfirmationAnswer,
    deviceId: string | null,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'answer_import_confirmation',
      screenOperation,
      post: `api/import-requests/${importRequestId}/answer-confirmation/`,
      body: confirmationAnswerBodyOf(answer, deviceId),
      readDoneBody: readNothing,
    });
}

/** For whoever shows only which listings there are. */
export type LinkCandidatesServerPort = {
  readonly readLinkCandidates: (
    ...asked: Parameters<SelvioImportScreenServer['readLinkCandidates']>
  ) => Promise<ServerAnswer<{ readonly linkCandidates: readonly NamedLinkCandidate[] }>>;
};

export type NamedLinkCandidate = Pick<
  LinkCandidate,
  'platformAccountId' | 'externalItemId' | 'title'
>;
