import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { imagesToSendOnPageOf } from '#executor/jobs/pageSync/pageSyncImages.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  type PageSyncSendingOutcome,
  SENT_WITHOUT_ADDED_VARIATIONS,
} from '#executor/jobs/shared/pageSyncReport.ts';
import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import { triagePlatformExchange } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { RakumaAdapterErrorNumber } from '#executor/platforms/rakuma/errors/rakumaAdapterErrorNumber.ts';
import {
  csrfTokenOf,
  isItemDeletionAccepted,
  itemDeletionRequestOf,
  topPageRequestOf,
} from '#executor/platforms/rakuma/pages/rakumaAccountPages.ts';
import type {
  RakumaEditPage,
  RakumaEditPageReading,
} from '#executor/platforms/rakuma/pages/rakumaEditPageReading.ts';
import { triageOfChangedPage } from '#executor/platforms/rakuma/pages/rakumaPageScriptReading.ts';
import { rakumaEditPagePathOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import {
  sendAndRead,
  sendServerAction,
} from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { listingEditRequestOf } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  CONTENT_WAITING_FOR_URL_ID_TRIAGE,
  deleteDraftOfListing,
  listedDraftOfListing,
  publishDraftOfListing,
  type RakumaDraftPorts,
  sendingFailedOn,
  URL_ID_UNKNOWN_FOR_ENDING_TRIAGE,
} from './rakumaDraftPageSync.ts';
import { type RakumaListingMaster, rakumaMasterValuesOf } from './rakumaListingCreation.ts';
import {
  itemRequestBodyToEditOf,
  keptImagesBodyOf,
  type RakumaFieldsToEdit,
  rakumaFieldsToEditOf,
  replacedImagesBodyOf,
} from './rakumaListingEdit.ts';

export type RakumaPageSyncPorts = RakumaDraftPorts & {
  readonly editPageReading: Pick<RakumaEditPageReading, 'readEditPage'>;
  readonly listingMaster: RakumaListingMaster;
  readonly imageSending: ImageSendingPort;
};

/** For developers, when an edit page is not the one that was asked for. */
export enum RakumaEditPageMismatch {
  EDIT_PAGE_PATH_MISMATCH = 'EDIT_PAGE_PATH_MISMATCH',
  FLIGHT_ITEM_ID_MISMATCH = 'FLIGHT_ITEM_ID_MISMATCH',
  NO_IMAGE_IDS = 'NO_IMAGE_IDS',
}

type ContentEdit = {
  readonly fieldsToEdit: RakumaFieldsToEdit;
  /** Null when the page keeps its photos. */
  readonly imagesToReplace: readonly ImageToSend[] | null;
};

export async function sendRakumaPageSync(
  ports: RakumaPageSyncPorts,
  page: PageToSync,
  plan: PageSyncSendingPlan,
  images: readonly ImageToSend[],
): Promise<PageSyncSendingOutcome> {
  checkSendable(plan);
  if (plan.pageOperationToSend === DesiredPageAction.END) return endPage(ports, page);
  const edit = contentEditOf(ports, plan, images);
  if (plan.pageOperationToSend !== DesiredPageAction.RESUME) {
    return edit ? editContent(ports, page, plan, edit) : SENT_WITHOUT_ADDED_VARIATIONS;
  }
  const published = await publishDraftOfListing(ports, page.externalItemId, plan);
  if (!published.isSent || !edit) return published;
  const edited = await editContent(ports, page, plan, edit);
  return edited.isSent
    ? edited
    : { ...edited, pageOperationSentBeforeFailure: DesiredPageAction.RESUME };
}

function checkSendable(plan: PageSyncSendingPlan): void {
  const unsupported = (
    ['quantitiesToSend', 'variationIdsToAdd', 'variationIdsToRemove'] as const
  ).filter((name) => plan[name].length > 0);
  if (unsupported.length === 0) return;
  throw new CallerMistakeError(RakumaAdapterErrorNumber.PAGE_SYNC_PART_NOT_SUPPORTED, {
    unsupportedPart: unsupported.join('・'),
  });
}

function contentEditOf(
  { listingMaster }: RakumaPageSyncPorts,
  plan: PageSyncSendingPlan,
  images: readonly ImageToSend[],
): ContentEdit | null {
  const imagesToReplace = imagesToSendOnPageOf(plan, images);
  if (imagesToReplace?.length === 0) {
    throw new CallerMistakeError(RakumaAdapterErrorNumber.PAGE_SYNC_IMAGES_TO_REPLACE_EMPTY);
  }
  if (!plan.contentToSendOnPage) return null;
  const fieldsToEdit = rakumaFieldsToEditOf(plan.contentToSendOnPage, (listingFields) =>
    rakumaMasterValuesOf(listingMaster, listingFields),
  );
  return { fieldsToEdit, imagesToReplace };
}

/** A stopped listing lives on as a draft: then the draft is what there is to delete. */
async function endPage(
  ports: RakumaPageSyncPorts,
  { externalItemId, urlId }: PageToSync,
): Promise<PageSyncSendingOutcome> {
  const draft = await listedDraftOfListing(ports, externalItemId);
  if (!draft.isSucceeded) return sendingFailedOn([PageSyncSendingSide.PROTECTING], draft.triage);
  if (draft.succeededValue !== null) return deleteDraftOfListing(ports, draft.succeededValue);
  return urlId === null
    ? sendingFailedOn([PageSyncSendingSide.PROTECTING], URL_ID_UNKNOWN_FOR_ENDING_TRIAGE)
    : deleteItem(ports, urlId);
}

async function deleteItem(
  { session }: Pick<RakumaPageSyncPorts, 'session'>,
  urlId: string,
): Promise<PageSyncSendingOutcome> {
  const token = await sendAndRead(session, topPageRequestOf(), csrfTokenOf);
  if (!token.isSucceeded) return sendingFailedOn([PageSyncSendingSide.PROTECTING], token.triage);
  const request = itemDeletionRequestOf(urlId, token.succeededValue);
  const exchange = await session.sendRequest(request);
  if (exchange.isReceived) {
    const { headers, httpStatus } = exchange.response;
    if (isItemDeletionAccepted(httpStatus, headers.location ?? null)) {
      return SENT_WITHOUT_ADDED_VARIATIONS;
    }
  }
  const triage = triagePlatformExchange(request, exchange, RAKUMA_RESPONSE_TRIAGE_TABLE);
  return sendingFailedOn([PageSyncSendingSide.PROTECTING], triage);
}

async function editContent(
  ports: RakumaPageSyncPorts,
  { externalItemId, urlId }: PageToSync,
  { isStillToSend, sendingSides }: PageSyncSendingPlan,
  { fieldsToEdit, imagesToReplace }: ContentEdit,
): Promise<PageSyncSendingOutcome> {
  if (urlId === null) return sendingFailedOn(sendingSides, CONTENT_WAITING_FOR_URL_ID_TRIAGE);
  // Photos take long: the listing that the edit replaces is read after them.
  const images = await sendImagesInOrder(ports.imageSending, imagesToReplace ?? []);
  if (!images.isSucceeded) return sendingFailedOn(sendingSides, images.triage);
  const page = await readCheckedEditPage(ports, { externalItemId, urlId });
  if (!page.isSucceeded) return sendingFailedOn(sendingSides, page.triage);
  const { currentListing, listingEditSetup } = page.succeededValue;
  const { itemImageIds } = currentListing;
  const temporaryImageIds = images.succeededValue.map((image) => image.imageReferenceOnPlatform);
  const request = listingEditRequestOf(listingEditSetup, {
    urlId,
    itemRequestBody: itemRequestBodyToEditOf(currentListing, fieldsToEdit),
    imagesFromTemporaryBody: imagesToReplace
      ? replacedImagesBodyOf(itemImageIds, temporaryImageIds)
      : keptImagesBodyOf(itemImageIds),
  });
  const edited = await sendServerAction(ports.session, { ...request, isStillToSend });
  return edited.isSucceeded
    ? SENT_WITHOUT_ADDED_VARIATIONS
    : sendingFailedOn(sendingSides, edited.triage);
}

/** An edit sends the listing whole: the values of another one would overwrite it. */
export async function readCheckedEditPage(
  { editPageReading }: Pick<RakumaPageSyncPorts, 'editPageReading'>,
  { externalItemId, urlId }: { readonly externalItemId: string; readonly urlId: string },
): Promise<PlatformCallOutcome<RakumaEditPage>> {
  const page = await editPageReading.readEditPage(urlId);
  if (!page.isSucceeded) return page;
  const pagePath = rakumaEditPagePathOf(urlId);
  const mismatch = mismatchOf(page.succeededValue, { externalItemId, pagePath });
  if (mismatch === null) return page;
  const pageUrl = `${marketplaceOrigins().rakumaWeb}${pagePath}`;
  return { isSucceeded: false, triage: triageOfChangedPage(pageUrl, mismatch) };
}

function mismatchOf(
  { currentListing, pagePath }: RakumaEditPage,
  asked: { readonly externalItemId: string; readonly pagePath: string },
): string | null {
  const { EDIT_PAGE_PATH_MISMATCH, FLIGHT_ITEM_ID_MISMATCH, NO_IMAGE_IDS } = RakumaEditPageMismatch;
  if (pagePath !== asked.pagePath) {
    const [path = ''] = pagePath.split(/[?#]/);
    return `${EDIT_PAGE_PATH_MISMATCH} ${redactPersonalValuesInText(path)}`;
  }
  if (String(currentListing.itemId) !== asked.externalItemId) return FLIGHT_ITEM_ID_MISMATCH;
  return currentListing.itemImageIds.length === 0 ? NO_IMAGE_IDS : null;
}
