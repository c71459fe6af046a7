import type { ImportDetail, ListingToImport } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { DraftSeen } from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  draftOriginOf,
  isOriginOf,
  type RakumaDraftSearch,
} from '#executor/platforms/rakuma/listing/rakumaDraftSearch.ts';
import { readRakumaDraftFlight } from '#executor/platforms/rakuma/pages/rakumaListingFlight.ts';
import type { RakumaListingEditFlightReading } from '#executor/platforms/rakuma/pages/rakumaPageFlightReading.ts';
import { triageOfChangedPage } from '#executor/platforms/rakuma/pages/rakumaPageScriptReading.ts';
import { rakumaDraftEditPageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { importDetailReadingOfDraftFlight } from './rakumaImportDetail.ts';

export enum ListingSearchOutcomeKind {
  SETTLED = 'SETTLED',
  ABSENT_FROM_LIST = 'ABSENT_FROM_LIST',
}

export type ListingSearchOutcome =
  | {
      readonly kind: ListingSearchOutcomeKind.SETTLED;
      readonly reading: PlatformCallOutcome<ImportDetail>;
    }
  | { readonly kind: ListingSearchOutcomeKind.ABSENT_FROM_LIST; readonly isSearchedWhole: boolean };

export type DraftsToSearch = {
  readonly draftSearch: RakumaDraftSearch;
  readonly listingEditFlightReading: Pick<RakumaListingEditFlightReading, 'readDraftEditFlight'>;
  readonly operationUnits: Pick<PlatformRequestPacing, 'startNextOperationUnit'>;
};

export async function searchListingInDrafts(
  { draftSearch, listingEditFlightReading, operationUnits }: DraftsToSearch,
  listing: ListingToImport,
): Promise<ListingSearchOutcome> {
  const list = await draftSearch.readDraftList();
  if (!list.isSucceeded) return settledSearchOf(list);
  const { draftsSeen, isWholeList } = list.succeededValue;
  for (const { draftUrlId } of draftsToOpenOf(draftsSeen, listing.externalItemId)) {
    operationUnits.startNextOperationUnit('RAKUMA');
    const flight = await listingEditFlightReading.readDraftEditFlight(draftUrlId);
    if (!flight.isSucceeded) return settledSearchOf(flight);
    const draft = readRakumaDraftFlight(flight.succeededValue);
    if (!draft) return unreadableDraft(draftUrlId);
    await draftSearch.rememberDraftOrigin(draftUrlId, draftOriginOf(draft.itemId));
    if (draft.itemId !== listing.externalItemId) continue;
    const detail = importDetailReadingOfDraftFlight(flight.succeededValue, listing);
    return detail
      ? settledSearchOf({ isSucceeded: true, succeededValue: detail })
      : unreadableDraft(draftUrlId);
  }
  return { kind: ListingSearchOutcomeKind.ABSENT_FROM_LIST, isSearchedWhole: isWholeList };
}

/** Opening one takes long: the likely ones come first. */
function draftsToOpenOf(
  draftsSeen: readonly DraftSeen[],
  externalItemId: string,
): readonly DraftSeen[] {
  const unknown = draftsSeen.filter(({ knownOrigin }) => knownOrigin === null);
  return [
    ...draftsSeen.filter(({ knownOrigin }) => isOriginOf(knownOrigin, externalItemId)),
    ...unknown.filter((draft) => draft.isNewSinceLastReading),
    ...unknown.filter((draft) => !draft.isNewSinceLastReading),
  ];
}

function unreadableDraft(draftUrlId: string): ListingSearchOutcome {
  const triage = triageOfChangedPage(rakumaDraftEditPageUrlOf(draftUrlId));
  return settledSearchOf({ isSucceeded: false, triage });
}

export function settledSearchOf(reading: PlatformCallOutcome<ImportDetail>): ListingSearchOutcome {
  return { kind: ListingSearchOutcomeKind.SETTLED, reading };
}
