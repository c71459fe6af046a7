import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { imagesToSendOnPageOf } from '#executor/jobs/pageSync/pageSyncImages.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  type PageToSync,
  type VariationReading,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  type PageCheckOutcome,
  type PageRereadOutcome,
  type PageSyncSendingOutcome,
  SENT_WITHOUT_ADDED_VARIATIONS,
} from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformResponse } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooFurimaAdapterErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';
import {
  checkedPageStateOf,
  priceOfItemDetail,
  readCsrfToken,
  readItemDetail,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  itemCrumbRequest,
  itemDeletionRequest,
  itemDetailRequest,
  listingEditReadingRequest,
  listingEditRequest,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  imagesEditOf,
  isKnownEditedOnlyInPlatformApp,
  readListingEditBeforeSending,
  type YahooFurimaContentEdit,
  yahooFurimaContentEditOf,
} from './yahooFurimaContentEdit.ts';
import { listingFieldsReadFromItemDetail } from './yahooFurimaListingOnPage.ts';

const EDITED_ONLY_IN_PLATFORM_APP: PlatformTriage = {
  meaning: PlatformResponseMeaning.CONTENT_REJECTED,
  errorNumber: YahooFurimaAdapterErrorNumber.LISTING_EDITED_ONLY_IN_PLATFORM_APP.number,
  platformErrorCode: null,
  platformMessage: null,
};

export class YahooFurimaPageSync implements PageSyncPort {
  readonly #session: PlatformSession;
  readonly #clock: { readonly now: () => Date };
  readonly #imageSending: ImageSendingPort;

  constructor(
    session: PlatformSession,
    clock: { readonly now: () => Date },
    imageSending: ImageSendingPort,
  ) {
    this.#session = session;
    this.#clock = clock;
    this.#imageSending = imageSending;
  }

  readPageBeforeSending(page: PageToSync): Promise<PlatformCallOutcome<PageReadingBeforeSending>> {
    return this.#readItem(page, ({ bodyText }) => {
      const variationReadings = variationReadingsOf(page, bodyText);
      return (
        variationReadings && {
          variationReadings,
          quantitiesInOrdersNotYetApplied: [],
          observedListingFields: listingFieldsReadFromItemDetail(bodyText),
        }
      );
    });
  }

  async sendPageSync(
    page: PageToSync,
    plan: PageSyncSendingPlan,
    images: readonly ImageToSend[],
  ): Promise<PageSyncSendingOutcome> {
    checkSendable(plan);
    const imagesToSend = imagesToSendOnPageOf(plan, images);
    const contentEdit =
      plan.contentToSendOnPage && yahooFurimaContentEditOf(plan.contentToSendOnPage);
    const failure =
      plan.pageOperationToSend === DesiredPageAction.END
        ? await this.#endPage(page)
        : contentEdit && (await this.#sendContent(page, plan, contentEdit, imagesToSend));
    if (!failure) return SENT_WITHOUT_ADDED_VARIATIONS;
    return {
      isSent: false,
      triage: failure,
      failedSendingSides: plan.sendingSides,
      receivedWarning: null,
      pageOperationSentBeforeFailure: null,
    };
  }

  async rereadPage(page: PageToSync): Promise<PageRereadOutcome> {
    const isAfterEnding = page.pageSyncToSend.desiredPageAction === DesiredPageAction.END;
    const reread = await this.#readItem(page, ({ bodyText }) => {
      const variationReadings = variationReadingsOf(page, bodyText);
      const observationKind = checkedPageStateOf(bodyText)?.observationKind;
      // An ending counts only when the page is known to be gone.
      if (!variationReadings || (isAfterEnding && !observationKind)) return null;
      return { variationReadings, ...(observationKind && { observationKind }) };
    });
    return reread.isSucceeded
      ? { isRead: true, ...reread.succeededValue }
      : { isRead: false, triage: reread.triage };
  }

  async checkPage(page: PageToSync): Promise<PageCheckOutcome> {
    const check = await this.#readItem(page, ({ bodyText }) => checkedPageStateOf(bodyText));
    return check.isSucceeded
      ? { isRead: true, ...check.succeededValue }
      : { isRead: false, triage: check.triage };
  }

  #readItem<Value>(
    { externalItemId }: PageToSync,
    readResponse: (response: PlatformResponse) => Value | null,
  ): Promise<PlatformCallOutcome<Value>> {
    const request = itemDetailRequest(externalItemId, this.#clock.now());
    return sendAndRead(this.#session, request, readResponse);
  }

  /** Gives why the page could not be ended, or null. */
  async #endPage({ externalItemId }: PageToSync): Promise<PlatformTriage | null> {
    const crumb = await sendAndRead(this.#session, itemCrumbRequest(externalItemId), readCsrfToken);
    if (!crumb.isSucceeded) return crumb.triage;
    // The answer may be empty; the page is read again to see whether it is gone.
    const deletion = await sendAndRead(
      this.#session,
      itemDeletionRequest(externalItemId, crumb.succeededValue),
      () => true,
    );
    return deletion.isSucceeded ? null : deletion.triage;
  }

  async #sendContent(
    page: PageToSync,
    plan: PageSyncSendingPlan,
    contentEdit: YahooFurimaContentEdit,
    imagesToSend: readonly ImageToSend[] | null,
  ): Promise<PlatformTriage | null> {
    const listingFieldsRead = plan.listingFieldComparison?.listingFieldsReadBeforeSending ?? null;
    if (isKnownEditedOnlyInPlatformApp(contentEdit, listingFieldsRead)) {
      return EDITED_ONLY_IN_PLATFORM_APP;
    }
    if (!imagesToSend) return this.#editListing(page, plan, contentEdit);
    const sentImages = await sendImagesInOrder(this.#imageSending, imagesToSend);
    if (!sentImages.isSucceeded) return sentImages.triage;
    const sentImageUrls = sentImages.succeededValue.map(
      ({ imageReferenceOnPlatform }) => imageReferenceOnPlatform,
    );
    return this.#editListing(page, plan, imagesEditOf(contentEdit, sentImageUrls));
  }

  async #editListing(
    { externalItemId }: PageToSync,
    { isStillToSend }: PageSyncSendingPlan,
    contentEdit: YahooFurimaContentEdit,
  ): Promise<PlatformTriage | null> {
    const reading = await sendAndRead(
      this.#session,
      listingEditReadingRequest(externalItemId, this.#clock.now()),
      (response) => readListingEditBeforeSending(response, contentEdit),
    );
    if (!reading.isSucceeded) return reading.triage;
    if (reading.succeededValue.isEditedOnlyInPlatformApp) return EDITED_ONLY_IN_PLATFORM_APP;
    const { csrfToken, editBody } = reading.succeededValue.listingEditToSend;
    const edit = await sendAndRead(
      this.#session,
      { ...listingEditRequest(externalItemId, editBody, csrfToken), isStillToSend },
      ({ bodyText }) => {
        const body = jsonObjectOf(bodyText);
        return body && body.error == null ? body : null;
      },
    );
    return edit.isSucceeded ? null : edit.triage;
  }
}

function checkSendable(plan: PageSyncSendingPlan): void {
  const { pageOperationToSend, quantitiesToSend, variationIdsToAdd, variationIdsToRemove } = plan;
  const isSendable =
    pageOperationToSend !== DesiredPageAction.RESUME &&
    [quantitiesToSend, variationIdsToAdd, variationIdsToRemove].every(({ length }) => length === 0);
  if (isSendable) return;
  throw new CallerMistakeError(YahooFurimaAdapterErrorNumber.PAGE_SYNC_SENDING_NOT_SUPPORTED, {
    pageOperationToSend,
    quantityCount: quantitiesToSend.length,
    addedVariationCount: variationIdsToAdd.length,
    removedVariationCount: variationIdsToRemove.length,
  });
}

/** A page has one price and no quantities. */
function variationReadingsOf(
  { listedVariations }: PageToSync,
  bodyText: string,
): readonly VariationReading[] | null {
  const itemDetail = readItemDetail(bodyText);
  if (!itemDetail) return null;
  const price = priceOfItemDetail(itemDetail);
  return listedVariations.map(({ variationId }) => ({ variationId, quantity: null, price }));
}
