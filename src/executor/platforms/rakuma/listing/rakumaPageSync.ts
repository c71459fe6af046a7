import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageToSync,
  type VariationReading,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  PublicItemPageState,
  publicItemPageAfterEndingRequestOf,
  publicItemPageRequestOf,
  publicItemPageStateAfterEndingOf,
  publicItemPageStateOf,
} from '#executor/platforms/rakuma/pages/rakumaPublicItemPage.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import {
  CONTENT_WAITING_FOR_URL_ID_TRIAGE,
  DRAFT_OF_LISTING_UNKNOWN_TRIAGE,
  listedDraftOfListing,
  URL_ID_UNKNOWN_FOR_ENDING_TRIAGE,
} from './rakumaDraftPageSync.ts';
import { isEditPageReadBeforeSending } from './rakumaListingEdit.ts';
import {
  type RakumaPageSyncPorts,
  readCheckedEditPage,
  sendRakumaPageSync,
} from './rakumaPageSyncSending.ts';

export function rakumaPageSyncOf(ports: RakumaPageSyncPorts): PageSyncPort {
  return {
    readPageBeforeSending: (page) => readPageBeforeSending(ports, page),
    sendPageSync: (page, plan, images) => sendRakumaPageSync(ports, page, plan, images),
    rereadPage: async (page) => {
      const variationReadings = variationReadingsOf(page, null);
      if (!isEnding(page) || page.urlId === null) return { isRead: true, variationReadings };
      const request = publicItemPageAfterEndingRequestOf(page.urlId);
      const state = await sendAndRead(ports.session, request, (html) =>
        observationKindOf(publicItemPageStateAfterEndingOf(html)),
      );
      return state.isSucceeded
        ? { isRead: true, variationReadings, observationKind: state.succeededValue }
        : { isRead: false, triage: state.triage };
    },
    checkPage: async (page) => {
      const { externalItemId, urlId } = page;
      const draft = await listedDraftOfListing(ports, externalItemId);
      if (!draft.isSucceeded) return { isRead: false, triage: draft.triage };
      if (draft.succeededValue !== null) {
        return { isRead: true, observationKind: PageObservationKind.STOPPED };
      }
      if (urlId === null) return { isRead: false, triage: URL_ID_UNKNOWN_FOR_ENDING_TRIAGE };
      // A missing page is gone if it was to end; otherwise it may be a draft that nobody knows yet.
      const request = isEnding(page)
        ? publicItemPageAfterEndingRequestOf(urlId)
        : publicItemPageRequestOf(urlId);
      const state = await sendAndRead(ports.session, request, (html) =>
        observationKindOf(publicItemPageStateOf(html)),
      );
      return state.isSucceeded
        ? { isRead: true, observationKind: state.succeededValue }
        : { isRead: false, triage: state.triage };
    },
  };
}

const isEnding = ({ pageSyncToSend }: PageToSync): boolean =>
  pageSyncToSend.desiredPageAction === DesiredPageAction.END;

async function readPageBeforeSending(
  ports: RakumaPageSyncPorts,
  page: PageToSync,
): ReturnType<PageSyncPort['readPageBeforeSending']> {
  const { externalItemId, pageSyncToSend, urlId } = page;
  if (pageSyncToSend.desiredPageAction === DesiredPageAction.RESUME) {
    const draft = await listedDraftOfListing(ports, externalItemId);
    if (!draft.isSucceeded) return draft;
    return draft.succeededValue === null
      ? { isSucceeded: false, triage: DRAFT_OF_LISTING_UNKNOWN_TRIAGE }
      : { isSucceeded: true, succeededValue: pageReadingOf(page, null, null) };
  }
  if (!isEditPageReadBeforeSending(pageSyncToSend)) {
    return { isSucceeded: true, succeededValue: pageReadingOf(page, null, null) };
  }
  if (urlId === null) return { isSucceeded: false, triage: CONTENT_WAITING_FOR_URL_ID_TRIAGE };
  const editPage = await readCheckedEditPage(ports, { externalItemId, urlId });
  if (!editPage.isSucceeded) return editPage;
  const { currentListing, observedListingFields } = editPage.succeededValue;
  const succeededValue = pageReadingOf(page, currentListing.sellPrice, observedListingFields);
  return { isSucceeded: true, succeededValue };
}

function pageReadingOf(
  page: PageToSync,
  price: number | null,
  observedListingFields: PageReadingBeforeSending['observedListingFields'],
): PageReadingBeforeSending {
  return {
    variationReadings: variationReadingsOf(page, price),
    quantitiesInOrdersNotYetApplied: [],
    observedListingFields,
  };
}

/** A page of Rakuma has no quantity. */
function variationReadingsOf(
  { listedVariations }: PageToSync,
  price: number | null,
): readonly VariationReading[] {
  return listedVariations.map(({ variationId }) => ({ variationId, quantity: null, price }));
}

function observationKindOf(
  state: PublicItemPageState,
): PageObservationKind.OPEN | PageObservationKind.SOLD | null {
  if (state === PublicItemPageState.UNCLEAR) return null;
  return state === PublicItemPageState.OPEN ? PageObservationKind.OPEN : PageObservationKind.SOLD;
}
