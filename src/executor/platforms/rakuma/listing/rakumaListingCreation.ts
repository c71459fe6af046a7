import type { ListingCreationPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  listingSearchWindowOf,
  SEARCH_WINDOW_MARGIN_SECONDS,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import {
  type ListingCreationOutcome,
  type ListingFields,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { triageResponseChanged } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { RakumaAdapterErrorNumber } from '#executor/platforms/rakuma/errors/rakumaAdapterErrorNumber.ts';
import {
  listPageRequestOf,
  type RakumaItemCard,
  readListedItemCards,
} from '#executor/platforms/rakuma/readings/rakumaListPages.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import {
  sendAndRead,
  sendServerAction,
} from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { listingCreationRequestOf } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type CreatedListingSearch,
  createdListingCardOf,
  listingsToReadImageMarkAfterCreationOf,
} from './rakumaImageMarkPolicy.ts';
import {
  deliveryAreaOf,
  itemRequestBodyOf,
  type RakumaMasterValues,
  temporaryImageIdsInDisplayOrder,
} from './rakumaItemRequestBody.ts';
import type { RakumaListedImageMarkReading } from './rakumaListedImageMarkReading.ts';
import type {
  RakumaCreatedListingIds,
  RakumaServerActionSetupKeeper,
} from './rakumaListingMemory.ts';

/** Null for what the master lacks. */
export type RakumaListingMaster = {
  readonly parentCategoryIdOf: (categoryId: string) => string | null;
  readonly sizeNameOf: (sizeId: string) => string | null;
};

type ListingCreationInputs = {
  readonly session: PlatformSession;
  readonly setupKeeper: RakumaServerActionSetupKeeper;
  readonly listingMaster: RakumaListingMaster;
  readonly createdListingIds: RakumaCreatedListingIds;
  readonly imageMarkReading: RakumaListedImageMarkReading;
};

export function rakumaListingCreationOf(inputs: ListingCreationInputs): ListingCreationPort {
  const { createdListingIds, listingMaster, session, setupKeeper } = inputs;
  return {
    createListing: async (listing) => {
      checkListing(listing);
      const masterValues = rakumaMasterValuesOf(listingMaster, listing.listingFields);
      const setup = await setupKeeper.setupOfCurrentListing();
      if (!setup.isSucceeded) {
        return {
          kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
          responseTriage: setup.triage,
        };
      }
      const request = listingCreationRequestOf(
        setup.succeededValue,
        itemRequestBodyOf(listing, masterValues),
        temporaryImageIdsInDisplayOrder(listing),
      );
      const created = await sendServerAction(session, {
        ...request,
        isStillToSend: listing.isStillToCreate,
      });
      if (!created.isSucceeded) return creationNotSucceeded(created.triage);
      const { card, readingClue } = await findCreatedListing(inputs, listing);
      if (!card?.externalItemId) {
        return creationNotSucceeded(triageResponseChanged(created.succeededValue, readingClue));
      }
      createdListingIds.remember(card.externalItemId);
      return {
        kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
        externalItemId: card.externalItemId,
        urlId: card.urlId,
      };
    },
  };
}

function checkListing({ shipping: { originPrefecture }, variants }: ListingToCreate): void {
  const { ORIGIN_PREFECTURE_UNDECIDED, VARIANT_COUNT_NOT_ONE } = RakumaAdapterErrorNumber;
  if (variants.length !== 1) {
    throw new CallerMistakeError(VARIANT_COUNT_NOT_ONE, { variantCount: variants.length });
  }
  if (deliveryAreaOf(originPrefecture) === null) {
    throw new CallerMistakeError(ORIGIN_PREFECTURE_UNDECIDED, { originPrefecture });
  }
}

function creationNotSucceeded(responseTriage: PlatformTriage): ListingCreationOutcome {
  return {
    kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
    responseTriage,
    receivedWarning: null,
  };
}

type CreatedListingFound = {
  readonly card: RakumaItemCard | null;
  /** For developers. */
  readonly readingClue: string | null;
};

/** A quick buyer's listing is in trade already, while its product is still on sale elsewhere. */
async function findCreatedListing(
  inputs: ListingCreationInputs,
  listing: ListingToCreate,
): Promise<CreatedListingFound> {
  const onSale = await findCreatedListingIn(RakumaEndpoint.SELLING_LIST, inputs, listing);
  if (onSale.card) return onSale;
  const inTrade = await findCreatedListingIn(RakumaEndpoint.TRADING_LIST, inputs, listing);
  return inTrade.card ? inTrade : onSale;
}

async function findCreatedListingIn(
  list: RakumaEndpoint.SELLING_LIST | RakumaEndpoint.TRADING_LIST,
  { createdListingIds, imageMarkReading, session }: ListingCreationInputs,
  { claimedAt, sentImages, title }: ListingToCreate,
): Promise<CreatedListingFound> {
  const request = listPageRequestOf(list, 1);
  const page = await sendAndRead(session, request, readListedItemCards);
  if (!page.isSucceeded) return { card: null, readingClue: null };
  const cards = page.succeededValue;
  const search: CreatedListingSearch = {
    sentTitle: title,
    searchWindow: listingSearchWindowOf({
      claimedAt,
      becameUncertainAt: null,
      marginSeconds: SEARCH_WINDOW_MARGIN_SECONDS,
      unsettledSecondsBeforeStart: 0,
    }),
    recordedExternalItemIds: createdListingIds.externalItemIds(),
    sentImageMark: sentImages.find(({ imageMark }) => imageMark !== undefined)?.imageMark ?? null,
  };
  const marks = await readMarks(imageMarkReading, cards, search);
  if (marks.isSucceeded) {
    return { card: createdListingCardOf(cards, search, marks.succeededValue), readingClue: null };
  }
  const card = createdListingCardOf(cards, { ...search, sentImageMark: null }, new Map());
  return { card, readingClue: card ? null : marks.readingClue };
}

async function readMarks(
  imageMarkReading: RakumaListedImageMarkReading,
  cards: readonly RakumaItemCard[],
  search: CreatedListingSearch,
): Promise<
  | Extract<PlatformCallOutcome<ReadonlyMap<string, readonly string[]>>, { isSucceeded: true }>
  | { readonly isSucceeded: false; readonly readingClue: string }
> {
  const marksByItemId = new Map<string, readonly string[]>();
  for (const listing of listingsToReadImageMarkAfterCreationOf(cards, search)) {
    const marks = await imageMarkReading.readImageMarks(listing);
    if (!marks.isSucceeded) {
      const { errorNumber, meaning } = marks.triage;
      const readingClue = `作成の直後に出品 ${listing.externalItemId} の元画像の写真の印を読めなかった（${errorNumber}・${meaning}）`;
      return { isSucceeded: false, readingClue };
    }
    marksByItemId.set(listing.externalItemId, marks.succeededValue);
  }
  return { isSucceeded: true, succeededValue: marksByItemId };
}

export function findRakumaFieldMissingFromMaster(
  master: RakumaListingMaster,
  listingFields: ListingFields,
): CallerMistakeError | null {
  const values = masterValuesOrErrorOf(master, listingFields);
  return values instanceof CallerMistakeError ? values : null;
}

export function rakumaMasterValuesOf(
  master: RakumaListingMaster,
  listingFields: ListingFields,
): RakumaMasterValues {
  const values = masterValuesOrErrorOf(master, listingFields);
  if (values instanceof CallerMistakeError) throw values;
  return values;
}

function masterValuesOrErrorOf(
  master: RakumaListingMaster,
  { category_id, size }: ListingFields,
): RakumaMasterValues | CallerMistakeError {
  const parentCategoryId = master.parentCategoryIdOf(String(category_id));
  if (parentCategoryId === null) return missingFromMaster('category_id', category_id);
  const sizeName = master.sizeNameOf(String(size));
  return sizeName === null ? missingFromMaster('size', size) : { parentCategoryId, sizeName };
}

function missingFromMaster(fieldName: string, fieldValue: unknown): CallerMistakeError {
  return new CallerMistakeError(RakumaAdapterErrorNumber.LISTING_MASTER_VALUE_MISSING, {
    fieldName,
    fieldValue: String(fieldValue),
  });
}
