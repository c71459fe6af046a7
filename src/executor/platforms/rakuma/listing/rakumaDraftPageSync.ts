import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type PageSyncSendingPlan,
  PageSyncSendingSide,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  type PageSyncSendingOutcome,
  SENT_WITHOUT_ADDED_VARIATIONS,
} from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  generalTriageOf,
  triagePlatformExchange,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { RakumaDraftPageSyncErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import {
  csrfTokenOf,
  draftDeletionRequestOf,
  isDraftDeletionAccepted,
  topPageRequestOf,
} from '#executor/platforms/rakuma/pages/rakumaAccountPages.ts';
import type {
  RakumaDraftEditPageReading,
  RakumaDraftPublishingPage,
} from '#executor/platforms/rakuma/pages/rakumaDraftEditPageReading.ts';
import { triageOfChangedPage } from '#executor/platforms/rakuma/pages/rakumaPageScriptReading.ts';
import { rakumaDraftEditPageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import {
  sendAndRead,
  sendServerAction,
} from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { draftPublishingRequestOf } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { isOriginOf, type RakumaDraftSearch } from './rakumaDraftSearch.ts';

export type RakumaDraftPorts = {
  readonly session: PlatformSession;
  readonly draftEditPageReading: Pick<RakumaDraftEditPageReading, 'readDraftPublishingPage'>;
  readonly draftSearch: RakumaDraftSearch;
};

const triageOf = (entry: { readonly number: string }) =>
  generalTriageOf(PlatformResponseMeaning.UNKNOWN, entry);

export const DRAFT_OF_LISTING_UNKNOWN_TRIAGE = triageOf(
  RakumaDraftPageSyncErrorNumber.DRAFT_OF_LISTING_UNKNOWN,
);
export const URL_ID_UNKNOWN_FOR_ENDING_TRIAGE = triageOf(
  RakumaDraftPageSyncErrorNumber.URL_ID_UNKNOWN_FOR_ENDING,
);
export const CONTENT_WAITING_FOR_URL_ID_TRIAGE = triageOf(
  RakumaDraftPageSyncErrorNumber.CONTENT_WAITING_FOR_URL_ID,
);
const DRAFT_REMAINED_AFTER_DELETION_TRIAGE = triageOf(
  RakumaDraftPageSyncErrorNumber.DRAFT_REMAINED_AFTER_DELETION,
);

/** Null when no draft that is listed now is known to hold the listing. */
export async function listedDraftOfListing(
  { draftSearch }: Pick<RakumaDraftPorts, 'draftSearch'>,
  externalItemId: string,
): Promise<PlatformCallOutcome<string | null>> {
  if ((await draftSearch.rememberedDraftUrlIdOf(externalItemId)) === null) {
    return { isSucceeded: true, succeededValue: null };
  }
  const list = await draftSearch.readDraftList();
  if (!list.isSucceeded) return list;
  const draft = list.succeededValue.draftsSeen.find(({ knownOrigin }) =>
    isOriginOf(knownOrigin, externalItemId),
  );
  return { isSucceeded: true, succeededValue: draft?.draftUrlId ?? null };
}

export async function deleteDraftOfListing(
  { draftSearch, session }: Pick<RakumaDraftPorts, 'draftSearch' | 'session'>,
  draftUrlId: string,
): Promise<PageSyncSendingOutcome> {
  const failed = (triage: PlatformTriage) =>
    sendingFailedOn([PageSyncSendingSide.PROTECTING], triage);
  const token = await sendAndRead(session, topPageRequestOf(), csrfTokenOf);
  if (!token.isSucceeded) return failed(token.triage);
  const request = draftDeletionRequestOf(draftUrlId, token.succeededValue);
  const exchange = await session.sendRequest(request);
  if (exchange.isReceived) {
    const { headers, httpStatus } = exchange.response;
    if (isDraftDeletionAccepted(httpStatus, headers.location ?? null)) {
      return SENT_WITHOUT_ADDED_VARIATIONS;
    }
  }
  const triage = triagePlatformExchange(request, exchange, RAKUMA_RESPONSE_TRIAGE_TABLE);
  if (!exchange.isReceived || triage.meaning === PlatformResponseMeaning.RATE_LIMITED) {
    return failed(triage);
  }
  // The answer to the deletion leaves open whether the draft is gone: the list of drafts tells.
  const list = await draftSearch.readDraftList();
  if (!list.isSucceeded) return failed(list.triage);
  return list.succeededValue.draftsSeen.some((draft) => draft.draftUrlId === draftUrlId)
    ? failed(DRAFT_REMAINED_AFTER_DELETION_TRIAGE)
    : SENT_WITHOUT_ADDED_VARIATIONS;
}

export async function publishDraftOfListing(
  { draftEditPageReading, draftSearch, session }: RakumaDraftPorts,
  externalItemId: string,
  { isStillToSend, sendingSides }: Pick<PageSyncSendingPlan, 'isStillToSend' | 'sendingSides'>,
): Promise<PageSyncSendingOutcome> {
  const failed = (triage: PlatformTriage) => sendingFailedOn(sendingSides, triage);
  const draftUrlId = await draftSearch.rememberedDraftUrlIdOf(externalItemId);
  if (draftUrlId === null) return failed(DRAFT_OF_LISTING_UNKNOWN_TRIAGE);
  const read = await draftEditPageReading.readDraftPublishingPage(draftUrlId);
  if (!read.isSucceeded) return failed(read.triage);
  const page = read.succeededValue;
  const isPageOfDraft =
    page.pagePath === `/drafts/${draftUrlId}/edit` &&
    String(page.currentListing.itemId) === externalItemId;
  if (!isPageOfDraft) return failed(triageOfChangedPage(rakumaDraftEditPageUrlOf(draftUrlId)));
  const request = draftPublishingRequestOf(page.draftPublishingSetup, {
    draftUrlId,
    draftsBody: draftsBodyOf(page),
    itemImageIds: page.currentListing.itemImageIds,
  });
  const published = await sendServerAction(session, { ...request, isStillToSend });
  return published.isSucceeded ? SENT_WITHOUT_ADDED_VARIATIONS : failed(published.triage);
}

export function draftsBodyOf({
  currentListing: { currentFields, itemId, sellPrice },
  draftId,
}: Pick<RakumaDraftPublishingPage, 'currentListing' | 'draftId'>) {
  return {
    item_id: itemId,
    draft_id: draftId,
    detail: currentFields.detail,
    sell_price: sellPrice,
    status: currentFields.status,
    carriage: currentFields.carriage,
    delivery_method: currentFields.delivery_method,
    delivery_date: currentFields.delivery_date,
    delivery_area: currentFields.delivery_area,
    request_required: currentFields.request_required,
    title: currentFields.title,
    category: currentFields.category,
    p_category: currentFields.p_category,
    brand: currentFields.brand,
    size: currentFields.size,
    size_name: currentFields.size_name,
  };
}

export function sendingFailedOn(
  failedSendingSides: readonly PageSyncSendingSide[],
  triage: PlatformTriage,
): Extract<PageSyncSendingOutcome, { readonly isSent: false }> {
  return {
    isSent: false,
    triage,
    failedSendingSides,
    receivedWarning: null,
    pageOperationSentBeforeFailure: null,
  };
}
