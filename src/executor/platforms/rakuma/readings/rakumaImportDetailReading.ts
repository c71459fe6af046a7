import {
  type ImportDetail,
  type ImportDetailReadingPort,
  ImportedListingState,
  type ListingToImport,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { generalTriageOf } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { RakumaImportReadingErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import type { RakumaListingEditFlightReading } from '#executor/platforms/rakuma/pages/rakumaPageFlightReading.ts';
import { triageOfChangedPage } from '#executor/platforms/rakuma/pages/rakumaPageScriptReading.ts';
import { rakumaEditPagePathOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  type DraftsToSearch,
  type ListingSearchOutcome,
  ListingSearchOutcomeKind,
  searchListingInDrafts,
  settledSearchOf,
} from './listingSearchInDrafts.ts';
import { importDetailReadingOfEditFlight } from './rakumaImportDetail.ts';
import { listPageRequestOf, type RakumaItemCard, sellingCardsOfPage } from './rakumaListPages.ts';
import { RAKUMA_SELLING_LIST_PAGE_LIMIT } from './rakumaSellingListReading.ts';

type ImportDetailInputs = DraftsToSearch & {
  /** Of listings that a search has passed: the next sought one is mostly among them. */
  readonly urlIdByItemId: Map<string, string>;
  readonly session: PlatformSession;
  readonly listingEditFlightReading: Pick<
    RakumaListingEditFlightReading,
    'readDraftEditFlight' | 'readListingEditFlight'
  >;
};

export function rakumaImportDetailReadingOf(inputs: ImportDetailInputs): ImportDetailReadingPort {
  return {
    readImportDetail: (listing) =>
      listing.urlId === null
        ? searchListing(inputs, listing)
        : readEditPage(inputs, listing, listing.urlId),
  };
}

async function readEditPage(
  { listingEditFlightReading }: ImportDetailInputs,
  listing: ListingToImport,
  urlId: string,
): Promise<PlatformCallOutcome<ImportDetail>> {
  const flight = await listingEditFlightReading.readListingEditFlight(urlId);
  if (!flight.isSucceeded) return flight;
  const detail = importDetailReadingOfEditFlight(flight.succeededValue, listing, urlId);
  if (detail) return { isSucceeded: true, succeededValue: detail };
  const pageUrl = `${marketplaceOrigins().rakumaWeb}${rakumaEditPagePathOf(urlId)}`;
  return { isSucceeded: false, triage: triageOfChangedPage(pageUrl) };
}

/** A listing whose address isn't known is on sale, stopped, or was bought a moment ago. */
async function searchListing(
  inputs: ImportDetailInputs,
  listing: ListingToImport,
): Promise<PlatformCallOutcome<ImportDetail>> {
  const draftUrlId = await inputs.draftSearch.rememberedDraftUrlIdOf(listing.externalItemId);
  const searches = [searchListingInSellingList, searchListingInDrafts];
  let isSearchedWhole = true;
  for (const search of draftUrlId === null ? searches : searches.toReversed()) {
    const outcome = await search(inputs, listing);
    if (outcome.kind === ListingSearchOutcomeKind.SETTLED) return outcome.reading;
    isSearchedWhole &&= outcome.isSearchedWhole;
  }
  const sold = await findCard(inputs, RakumaEndpoint.TRADING_LIST, listing);
  if (!sold.isSucceeded) return sold;
  if (sold.succeededValue) {
    return { isSucceeded: true, succeededValue: { listingState: ImportedListingState.TRADING } };
  }
  const { ALREADY_GONE, UNKNOWN } = PlatformResponseMeaning;
  const { DRAFT_LIST_NOT_ASSURED_WHOLE, LISTING_NOT_IN_SELLING_LIST } =
    RakumaImportReadingErrorNumber;
  return {
    isSucceeded: false,
    triage: isSearchedWhole
      ? generalTriageOf(ALREADY_GONE, LISTING_NOT_IN_SELLING_LIST)
      : generalTriageOf(UNKNOWN, DRAFT_LIST_NOT_ASSURED_WHOLE),
  };
}

async function searchListingInSellingList(
  inputs: ImportDetailInputs,
  listing: ListingToImport,
): Promise<ListingSearchOutcome> {
  const knownUrlId = inputs.urlIdByItemId.get(listing.externalItemId);
  inputs.urlIdByItemId.delete(listing.externalItemId);
  if (knownUrlId !== undefined) {
    const reading = await readEditPage(inputs, listing, knownUrlId);
    if (reading.isSucceeded) return settledSearchOf(reading);
  }
  const found = await findCard(inputs, RakumaEndpoint.SELLING_LIST, listing);
  if (!found.isSucceeded) return settledSearchOf(found);
  const card = found.succeededValue;
  return card
    ? settledSearchOf(await readEditPage(inputs, listing, card.urlId))
    : { kind: ListingSearchOutcomeKind.ABSENT_FROM_LIST, isSearchedWhole: true };
}

/** Null where the whole list lacks the listing. */
async function findCard(
  { session, urlIdByItemId }: ImportDetailInputs,
  list: RakumaEndpoint.SELLING_LIST | RakumaEndpoint.TRADING_LIST,
  listing: ListingToImport,
): Promise<PlatformCallOutcome<RakumaItemCard | null>> {
  for (let pageNumber = 1; pageNumber <= RAKUMA_SELLING_LIST_PAGE_LIMIT; pageNumber += 1) {
    const request = listPageRequestOf(list, pageNumber);
    const page = await sendAndRead(session, request, (answerText) =>
      sellingCardsOfPage(answerText, pageNumber),
    );
    if (!page.isSucceeded) return page;
    const cards = page.succeededValue;
    for (const { externalItemId, urlId } of cards) {
      if (externalItemId !== null) urlIdByItemId.set(externalItemId, urlId);
    }
    const card = cards.find(({ externalItemId }) => externalItemId === listing.externalItemId);
    if (card || cards.length === 0) return { isSucceeded: true, succeededValue: card ?? null };
  }
  const triage = generalTriageOf(
    PlatformResponseMeaning.RESPONSE_CHANGED,
    RakumaImportReadingErrorNumber.SELLING_LIST_SEARCH_PAGE_LIMIT_REACHED,
  );
  return { isSucceeded: false, triage };
}
