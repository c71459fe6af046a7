import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { imagesToSendOnPageOf } from '#executor/jobs/pageSync/pageSyncImages.ts';
import type { ImageToSend, ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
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
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariAdapterErrorNumber } from '#executor/platforms/mercari/errors/mercariAdapterErrorNumber.ts';
import { observedListingFieldsReadFromListingDetail } from '#executor/platforms/mercari/readings/mercariImportedListing.ts';
import {
  isCancelledMercariItem,
  type MercariItemReading,
  MercariItemStatus,
  pageObservationOfMercariItem,
  readMercariItem,
  variationReadingsOfMercariItem,
} from '#executor/platforms/mercari/readings/mercariItemReading.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_TIMEOUT_MILLISECONDS,
  MercariEndpoint,
  mercariFormRequest,
  mercariItemDetailRequest,
  mercariListingDetailRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { fieldOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { mercariContentEditOf } from './mercariContentEdit.ts';
import {
  isListingDetailReadBeforeSending,
  type MercariListingDetail,
  readMercariListingDetail,
} from './mercariListingDetail.ts';
import {
  type ContentToEdit,
  MercariListingEdit,
  type MercariListingEditPorts,
  type SendingFailure,
  withoutWarning,
} from './mercariListingEdit.ts';
import { formFieldsOf } from './mercariValuesToSend.ts';

export class MercariPageSync implements PageSyncPort {
  readonly #session: PlatformSession;
  readonly #listingEdit: MercariListingEdit;
  /** By item id. Read before sending, and used by one edit at most. */
  readonly #detailsReadBeforeSending = new Map<string, MercariListingDetail>();

  constructor(ports: MercariListingEditPorts) {
    this.#session = ports.session;
    this.#listingEdit = new MercariListingEdit(ports);
  }

  async readPageBeforeSending(
    page: PageToSync,
  ): Promise<PlatformCallOutcome<PageReadingBeforeSending>> {
    this.#detailsReadBeforeSending.delete(page.externalItemId);
    // A cancelled item is left unread, so that the triage table names it as gone.
    const item = await this.#readItem(page, (reading) =>
      isCancelledMercariItem(reading) ? null : reading,
    );
    if (!item.isSucceeded) return item;

    let observedListingFields: ListingFields | null = null;
    if (isListingDetailReadBeforeSending(page.pageSyncToSend)) {
      const reading = await this.#readListingDetail(page, (body) => {
        const detail = readMercariListingDetail(body);
        return detail && { detail, observed: observedListingFieldsReadFromListingDetail(body) };
      });
      if (!reading.isSucceeded) return reading;
      const { detail, observed } = reading.succeededValue;
      this.#detailsReadBeforeSending.set(page.externalItemId, detail);
      observedListingFields = observed;
    }
    return {
      isSucceeded: true,
      succeededValue: {
        variationReadings: variationReadingsOf(page, item.succeededValue),
        quantitiesInOrdersNotYetApplied: [],
        observedListingFields,
      },
    };
  }

  async sendPageSync(
    page: PageToSync,
    plan: PageSyncSendingPlan,
    images: readonly ImageToSend[],
  ): Promise<PageSyncSendingOutcome> {
    checkSendable(plan);
    const { pageOperationToSend, sendingSides } = plan;
    const outcomeOf = (
      failure: SendingFailure | null,
      pageOperationSentBeforeFailure: DesiredPageAction.RESUME | null = null,
    ): PageSyncSendingOutcome =>
      failure
        ? {
            isSent: false,
            ...failure,
            failedSendingSides: sendingSides,
            pageOperationSentBeforeFailure,
          }
        : SENT_WITHOUT_ADDED_VARIATIONS;

    // An ending comes first: no fault of the content may keep a sold item on sale.
    if (pageOperationToSend === DesiredPageAction.END) return outcomeOf(await this.#endPage(page));

    const contentToEdit = contentToEditOf(plan, images);
    if (pageOperationToSend === DesiredPageAction.RESUME) {
      const failure = await this.#resumePage(page, plan.isStillToSend);
      if (failure) return outcomeOf(failure);
    }
    const failure = contentToEdit && (await this.#editPage(page, contentToEdit));
    return outcomeOf(failure, pageOperationToSend);
  }

  /** Tells the state too: an ending counts only when the page is gone. */
  async rereadPage(page: PageToSync): Promise<PageRereadOutcome> {
    const isAfterEnding = page.pageSyncToSend.desiredPageAction === DesiredPageAction.END;
    const reread = await this.#readItem(page, (item) => {
      const observationKind = pageObservationOfMercariItem(item);
      if (isAfterEnding && !observationKind) return null;
      const variationReadings = variationReadingsOf(page, item);
      return { variationReadings, ...(observationKind && { observationKind }) };
    });
    return reread.isSucceeded
      ? { isRead: true, ...reread.succeededValue }
      : { isRead: false, triage: reread.triage };
  }

  async checkPage(page: PageToSync): Promise<PageCheckOutcome> {
    const check = await this.#readItem(page, pageObservationOfMercariItem);
    return check.isSucceeded
      ? { isRead: true, observationKind: check.succeededValue }
      : { isRead: false, triage: check.triage };
  }

  #readItem<Value>(
    { externalItemId }: PageToSync,
    read: (item: MercariItemReading) => Value | null,
  ): Promise<PlatformCallOutcome<Value>> {
    return callMercari(this.#session, mercariItemDetailRequest(externalItemId), (body) => {
      const item = readMercariItem(body);
      return item && read(item);
    });
  }

  #readListingDetail<Value>(
    { externalItemId }: PageToSync,
    read: (body: unknown) => Value | null,
  ): Promise<PlatformCallOutcome<Value>> {
    return callMercari(this.#session, mercariListingDetailRequest(externalItemId), read);
  }

  /** Gives why the page could not be ended, or null. Any JSON answer will do: the page is read again. */
  #endPage(page: PageToSync): Promise<SendingFailure | null> {
    return this.#updateStatus(page, MercariItemStatus.CANCEL, (body) => typeof body === 'object');
  }

  #resumePage(
    page: PageToSync,
    isStillToSend: PageSyncSendingPlan['isStillToSend'],
  ): Promise<SendingFailure | null> {
    const { ON_SALE } = MercariItemStatus;
    return this.#updateStatus(
      page,
      ON_SALE,
      (body) => fieldOf(body, ['data', 'status']) === ON_SALE,
      isStillToSend,
    );
  }

  async #updateStatus(
    { externalItemId }: PageToSync,
    status: MercariItemStatus,
    isUpdated: (body: unknown) => boolean,
    isStillToSend?: PageSyncSendingPlan['isStillToSend'],
  ): Promise<SendingFailure | null> {
    const request = mercariFormRequest(
      MercariEndpoint.ITEM_STATUS_UPDATE,
      formFieldsOf([
        ['item_id', externalItemId],
        ['status', status],
      ]),
      MERCARI_TIMEOUT_MILLISECONDS.STATUS_UPDATE,
    );
    const update = await callMercari(
      this.#session,
      { ...request, isStillToSend },
      (body) => (body !== null && isUpdated(body)) || null,
    );
    return update.isSucceeded ? null : withoutWarning(update);
  }

  #editPage(page: PageToSync, content: ContentToEdit): Promise<SendingFailure | null> {
    const readListingDetail = () => this.#takeListingDetail(page, content);
    return this.#listingEdit.editListing(page.externalItemId, readListingDetail, content);
  }

  async #takeListingDetail(
    page: PageToSync,
    { imagesToSend }: ContentToEdit,
  ): Promise<PlatformCallOutcome<MercariListingDetail>> {
    const remembered = this.#detailsReadBeforeSending.get(page.externalItemId);
    this.#detailsReadBeforeSending.delete(page.externalItemId);
    return remembered && !imagesToSend
      ? { isSucceeded: true, succeededValue: remembered }
      : this.#readListingDetail(page, readMercariListingDetail);
  }
}

function contentToEditOf(
  plan: PageSyncSendingPlan,
  images: readonly ImageToSend[],
): ContentToEdit | null {
  const imagesToSend = imagesToSendOnPageOf(plan, images);
  const { contentToSendOnPage, isSentAcceptingWarning, isStillToSend } = plan;
  return (
    contentToSendOnPage && {
      contentEdit: mercariContentEditOf(contentToSendOnPage),
      imagesToSend,
      isSentAcceptingWarning,
      isStillToSend,
    }
  );
}

function variationReadingsOf(
  { listedVariations }: PageToSync,
  item: MercariItemReading,
): readonly VariationReading[] {
  return variationReadingsOfMercariItem(
    item,
    listedVariations.map(({ variationId }) => variationId),
  );
}

function checkSendable(plan: PageSyncSendingPlan): void {
  const { quantitiesToSend, variationIdsToAdd, variationIdsToRemove } = plan;
  const lists = [quantitiesToSend, variationIdsToAdd, variationIdsToRemove];
  if (lists.every(({ length }) => length === 0)) return;
  throw new CallerMistakeError(MercariAdapterErrorNumber.PAGE_SYNC_PLAN_NOT_SENDABLE, {
    quantityCount: quantitiesToSend.length,
    addedVariationCount: variationIdsToAdd.length,
    removedVariationCount: variationIdsToRemove.length,
  });
}
