import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { LinkCandidatesServerPort } from '../product/attentionServerPorts.ts';
import { SelvioListingScreenServer } from '../product/listingScreenServer.ts';
import { ScreenServerPort } from '../screenServerPort.ts';
import {
  awaitingConfirmationOf,
  bulkImportItemsOf,
  bulkImportStartedOf,
} from './bulkImportReading.ts';
import type { LinkedGroupTitlesRequest } from './importItems.ts';
import type { BulkImportStart, ImportConfirmationAnswer } from './importRecords.ts';
import {
  confirmationAnswerBodyOf,
  importStartBodyOf,
  linkedGroupTitlesBodyOf,
} from './importRequestBodies.ts';
import type { LinkTargetProduct } from './linkVariationPlan.ts';
import {
  differingAttributesOf,
  listingSnapshotsOf,
  searchKindOf,
  similarCandidateCheckOf,
  snapshotFieldsOf,
} from './listingSnapshotReading.ts';
import type { ImportScreenSetup } from './listingSnapshots.ts';

/** Brings listings that already stand on the marketplaces into the catalogue. */
export class SelvioImportScreenServer extends ScreenServerPort implements LinkCandidatesServerPort {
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
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'selected_platforms').map((platform) => ({
          platformCode: reading.textOf(platform, 'platform_code'),
          hasVariants: reading.booleanOf(platform, 'has_variants'),
          hasQuantity: reading.booleanOf(platform, 'has_quantity'),
        })),
    });

  readonly readListingSnapshots = (searchText: string) =>
    this.ask({
      operationId: 'read_listing_snapshots',
      get: 'api/listing-snapshots/',
      query: { search: searchText || undefined },
      readDoneBody: listingSnapshotsOf,
    });

  /** Has the server go on looking for products and listings that are the same thing. */
  readonly advanceSimilarCandidateCheck = () =>
    this.ask({
      operationId: 'advance_similar_candidate_check',
      post: 'api/listing-snapshots/similar-candidate-check/advance/',
      readDoneBody: similarCandidateCheckOf,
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
      readDoneBody: (body, reading) => ({
        searchKind: searchKindOf(body, reading),
        linkCandidates: objectsOf(reading, body, 'link_candidates').map((candidate) => ({
          ...snapshotFieldsOf(candidate, reading),
          similarity: reading.nullableNumberOf(candidate, 'similarity'),
          isPreviouslyLinkedListing: reading.booleanOf(candidate, 'is_previously_linked_listing'),
          differingAttributes: differingAttributesOf(candidate, reading),
        })),
      }),
    });

  readonly readLinkTargetProduct = async (
    productId: number,
    screenOperation: ScreenOperationReference,
  ): Promise<ServerAnswer<LinkTargetProduct>> => {
    const answer = await this.#listingServer.readProduct(productId, screenOperation);
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
    const { name, variations } = answer.doneBody;
    return { kind: answer.kind, doneBody: { productId, name, variations } };
  };

  /** The titles that the listings of a bundle would get. */
  readonly previewBundledTitles = (request: LinkedGroupTitlesRequest) =>
    this.ask({
      operationId: 'preview_linked_group_titles',
      post: 'api/listing-snapshots/linked-group-titles/',
      body: linkedGroupTitlesBodyOf(request),
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'linked_group_titles').map((title) => ({
          platformAccountId: reading.integerOf(title, 'platform_account_id'),
          externalItemId: reading.textOf(title, 'external_item_id'),
          title: reading.textOf(title, 'title'),
          isTitleShortened: reading.booleanOf(title, 'is_title_shortened'),
        })),
    });

  readonly startImport = (start: BulkImportStart, screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'start_bulk_import',
      screenOperation,
      post: 'api/bulk-operations/import/',
      body: importStartBodyOf(start),
      readDoneBody: bulkImportStartedOf,
    });

  readonly readBulkImportItems = (bulkOperationId: number) =>
    this.ask({
      operationId: 'read_bulk_import_items',
      get: `api/bulk-operations/${bulkOperationId}/import-items/`,
      readDoneBody: bulkImportItemsOf,
    });

  readonly readAwaitingImportConfirmations = () =>
    this.ask({
      operationId: 'read_awaiting_import_confirmations',
      get: 'api/import-requests/awaiting-confirmation/',
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'awaiting_import_confirmations').map((confirmation) =>
          awaitingConfirmationOf(confirmation, reading),
        ),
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
      readDoneBody: (body, reading) => ({
        productId: reading.nullableIntegerOf(body, 'product_id'),
      }),
    });
}
