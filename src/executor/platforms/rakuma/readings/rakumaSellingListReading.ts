import type {
  ListingIdentifiers,
  ListingInSellingList,
  SellingListPage,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { RakumaImportReadingErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import type { RakumaDraftSearch } from '#executor/platforms/rakuma/listing/rakumaDraftSearch.ts';
import { triageOfChangedPage } from '#executor/platforms/rakuma/pages/rakumaPageScriptReading.ts';
import { rakumaDraftEditPageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  listingIdentifiersOfSellingPage,
  listPageRequestOf,
  pageNumberOf,
  type RakumaItemCard,
  sellingCardsOfPage,
} from './rakumaListPages.ts';

export const RAKUMA_SELLING_LIST_PAGE_LIMIT = 100;
/** High, since the list is read one page a turn and keeps nothing waiting. */
const IMPORT_LIST_PAGE_LIMIT = 500;

const SELLING_POSITION_PREFIX = 'SELLING:';

type SellingListInputs = {
  /** For the import that follows, which asks for each listing by its item id alone. */
  readonly urlIdByItemId: Map<string, string>;
  readonly session: PlatformSession;
  readonly draftSearch: RakumaDraftSearch;
  readonly operationUnits: Pick<PlatformRequestPacing, 'startNextOperationUnit'>;
};

/** The stopped listings, which Rakuma keeps as drafts, are the last page. */
export function rakumaSellingListPageReadingOf(
  inputs: SellingListInputs,
): SellingListPageReadingPort {
  return {
    pageLimit: IMPORT_LIST_PAGE_LIMIT,
    readSellingListPage: async (pagePosition) => {
      const pageNumber = pageNumberOfSellingPosition(pagePosition);
      if (pageNumber === null) {
        throw new CallerMistakeError(
          RakumaImportReadingErrorNumber.SELLING_LIST_PAGE_POSITION_MALFORMED,
          { nextPagePosition: pagePosition },
        );
      }
      const request = listPageRequestOf(RakumaEndpoint.SELLING_LIST, pageNumber);
      const page = await sendAndRead(inputs.session, request, (answerText) =>
        openListingsOf(sellingCardsOfPage(answerText, pageNumber), inputs),
      );
      if (!page.isSucceeded) return page;
      return page.succeededValue.length === 0
        ? readStoppedListings(inputs)
        : pageOf(page.succeededValue, `${SELLING_POSITION_PREFIX}${pageNumber + 1}`);
    },
  };
}

function pageNumberOfSellingPosition(pagePosition: string | null): number | null {
  if (pagePosition === null) return 1;
  return pagePosition.startsWith(SELLING_POSITION_PREFIX)
    ? pageNumberOf(pagePosition.slice(SELLING_POSITION_PREFIX.length))
    : null;
}

function openListingsOf(
  cards: readonly RakumaItemCard[] | null,
  { urlIdByItemId }: Pick<SellingListInputs, 'urlIdByItemId'>,
): readonly ListingInSellingList[] | null {
  for (const { externalItemId, urlId } of cards ?? []) {
    if (externalItemId !== null) urlIdByItemId.set(externalItemId, urlId);
  }
  const listings = cards?.map(openListingOf).filter((listing) => listing !== null);
  return listings && listings.length === cards?.length ? listings : null;
}

function openListingOf(card: RakumaItemCard): ListingInSellingList | null {
  const { externalItemId, firstImageUrl, itemName, price } = card;
  if (externalItemId === null || itemName === null || price === null) return null;
  return {
    externalItemId,
    title: itemName,
    price,
    firstImageUrl,
    platformListedAt: null,
    listingState: ListingStateInSellingList.OPEN,
  };
}

async function readStoppedListings({
  draftSearch,
  operationUnits,
}: SellingListInputs): Promise<PlatformCallOutcome<SellingListPage<ListingInSellingList>>> {
  const list = await draftSearch.readDraftList();
  if (!list.isSucceeded) return list;
  const listings: ListingInSellingList[] = [];
  for (const { draftUrlId } of list.succeededValue.draftsSeen) {
    operationUnits.startNextOperationUnit('RAKUMA');
    const draft = await draftSearch.openDraftEditPage(draftUrlId);
    if (!draft.isSucceeded) return draft;
    const { firstImageUrl, itemId, itemName, sellPrice } = draft.succeededValue;
    if (itemId === null) continue;
    if (sellPrice === null) {
      const triage = triageOfChangedPage(rakumaDraftEditPageUrlOf(draftUrlId));
      return { isSucceeded: false, triage };
    }
    listings.push({
      externalItemId: itemId,
      title: itemName,
      price: sellPrice,
      firstImageUrl,
      platformListedAt: null,
      listingState: ListingStateInSellingList.PAUSED,
    });
  }
  return pageOf(listings, null);
}

function pageOf(
  listingsSeen: readonly ListingInSellingList[],
  nextPagePosition: string | null,
): PlatformCallOutcome<SellingListPage<ListingInSellingList>> {
  return {
    isSucceeded: true,
    succeededValue: { listingsSeen, nextPagePosition, totalListingCount: null },
  };
}

export function rakumaListingIdentifierPageReadingOf(
  session: PlatformSession,
): SellingListPageReadingPort<ListingIdentifiers> {
  return {
    pageLimit: RAKUMA_SELLING_LIST_PAGE_LIMIT,
    readSellingListPage: async (pagePosition) => {
      const pageNumber = pageNumberOf(pagePosition);
      if (pageNumber === null) {
        throw new CallerMistakeError(
          RakumaImportReadingErrorNumber.LISTING_IDENTIFIER_PAGE_POSITION_MALFORMED,
          { nextPagePosition: pagePosition },
        );
      }
      const request = listPageRequestOf(RakumaEndpoint.SELLING_LIST, pageNumber);
      return sendAndRead(session, request, (answerText) =>
        listingIdentifiersOfSellingPage(answerText, pageNumber),
      );
    },
  };
}
