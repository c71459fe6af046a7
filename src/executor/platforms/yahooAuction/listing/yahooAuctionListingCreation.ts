import type { ListingCreationPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import {
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import type { JobClock } from '#executor/jobs/shared/pcClock.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CreationInputsForResending } from '#executor/platforms/creationInputsForResending.ts';
import { YahooAuctionAdapterErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import {
  isListingCompletedPage,
  isListingConfirmationPage,
  readCreatedAuctionId,
  readSellFormTokens,
  readSubmitFormFields,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  listingPreviewRequest,
  listingSubmitRequest,
  sellFormRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { SAME_TITLE_AS_LAST_LISTING_REFUSAL_NUMBER } from '#executor/platforms/yahooAuction/requests/yahooAuctionResponseTriageTable.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { listingPreviewFormFields, type UploadedImage } from './listingPreviewFormFields.ts';
import { uploadedImageOfReference } from './yahooAuctionImageSending.ts';

export type SameTitleResend =
  | { readonly listingTaskId: string; readonly isPassed: true }
  | {
      readonly listingTaskId: string;
      readonly isPassed: false;
      readonly triage: PlatformTriage;
    };

export type SameTitleResendLog = { readonly logSameTitleResend: (resend: SameTitleResend) => void };

type ListingCreationPorts = {
  readonly session: PlatformSession;
  readonly clock: Pick<JobClock, 'now' | 'serverNow'>;
  readonly sameTitleResendLog: SameTitleResendLog;
  readonly firstCreationRequestTimes: Pick<FirstCreationRequestTimes, 'keepFirstSendingTime'>;
};

/** A listing that passed the preview: all that its last request needs. */
type Submission = { readonly submitFields: readonly FormField[]; readonly sentTitle: string };

export const DUPLICATE_REFUSAL_WINDOW_MILLISECONDS = 120_000;
const MAX_TITLE_LENGTH = 65;
const MAX_IMAGES = 10;

/** Fills in the marketplace's own selling form: the form, its preview, the submit. */
export class YahooAuctionListingCreation implements ListingCreationPort {
  readonly isSentTitleKeptBeforeCreationRequest = true;
  readonly #ports: ListingCreationPorts;
  readonly #submissions = new CreationInputsForResending<Submission>(
    DUPLICATE_REFUSAL_WINDOW_MILLISECONDS,
  );

  constructor(ports: ListingCreationPorts) {
    this.#ports = ports;
  }

  async createListing(listing: ListingToCreate): Promise<ListingCreationOutcome> {
    checkSingleVariant(listing);
    const { clock, firstCreationRequestTimes, session } = this.#ports;
    const submission = await this.#submissionOf(listing);
    if (!submission.isSucceeded) return outcomeOfPreviewRefusal(submission.triage);

    const { sentTitle, submitFields } = submission.succeededValue;
    const { listingTaskId } = listing;
    const keeping = await firstCreationRequestTimes.keepFirstSendingTime(
      listingTaskId,
      clock.now(),
      sentTitle,
    );
    if (!keeping.isKept) {
      return {
        kind: ListingTaskSendingOutcomeKind.NOT_KEPT_BEFORE_CREATION_REQUEST,
        errorNumber: keeping.errorNumber,
      };
    }
    const request = {
      ...listingSubmitRequest(submitFields),
      isStillToSend: listing.isStillToCreate,
    };
    const created = await sendAndRead(session, request, ({ bodyText }) =>
      isListingCompletedPage(bodyText) ? readCreatedAuctionId(bodyText) : null,
    );
    if (!created.isSucceeded) return creationRequestNotSucceeded(created.triage);
    this.#submissions.forget(listingTaskId);
    return {
      kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
      externalItemId: created.succeededValue,
      urlId: null,
    };
  }

  async #submissionOf(listing: ListingToCreate): Promise<PlatformCallOutcome<Submission>> {
    const { clock } = this.#ports;
    const remembered = this.#submissions.inputForResending(listing, clock.now());
    if (remembered) return { isSucceeded: true, succeededValue: remembered };

    const previewedTitle = listing.previouslySentTitle ?? listing.title;
    let preview = await this.#preview(listing, previewedTitle);
    if (!preview.isSucceeded) {
      const titleToResend = titleToResendAfterPreviewRefusal(
        listing,
        previewedTitle,
        preview.triage,
      );
      if (titleToResend === null) {
        return {
          isSucceeded: false,
          triage: refusalAsListedByPreviousSending(listing, preview.triage),
        };
      }
      preview = await this.#preview(listing, titleToResend);
      this.#logResend(listing, preview);
    }
    if (preview.isSucceeded) {
      this.#submissions.remember(listing, preview.succeededValue, clock.now());
    }
    return preview;
  }

  async #preview(
    listing: ListingToCreate,
    title: string,
  ): Promise<PlatformCallOutcome<Submission>> {
    const { clock, session } = this.#ports;
    const uploadedImages = uploadedImagesOf(listing);
    const tokens = await sendAndRead(session, sellFormRequest(), ({ bodyText }) =>
      readSellFormTokens(bodyText),
    );
    if (!tokens.isSucceeded) return tokens;
    const formFields = listingPreviewFormFields(
      { ...listing, title },
      // The closing day counts from the marketplace's today.
      { sellFormTokens: tokens.succeededValue, uploadedImages, sentAt: clock.serverNow() },
    );
    return sendAndRead(session, listingPreviewRequest(formFields), ({ bodyText }) => {
      const submitFields = isListingConfirmationPage(bodyText)
        ? readSubmitFormFields(bodyText)
        : null;
      return submitFields && { submitFields, sentTitle: title };
    });
  }

  #logResend({ listingTaskId }: ListingToCreate, preview: PlatformCallOutcome<Submission>): void {
    try {
      this.#ports.sameTitleResendLog.logSameTitleResend(
        preview.isSucceeded
          ? { listingTaskId, isPassed: true }
          : { listingTaskId, isPassed: false, triage: preview.triage },
      );
    } catch (failure) {
      console.warn('[executor] 同じ商品名の再送を記録できなかった', failure);
    }
  }
}

/**
 * The marketplace refuses the title of the account's last listing; a blank at its end makes another.
 * Null when the title stays: after another refusal, without room, or when it was submitted before.
 */
export function titleToResendAfterPreviewRefusal(
  { previouslySentTitle }: Pick<ListingToCreate, 'previouslySentTitle'>,
  previewedTitle: string,
  { errorNumber }: PlatformTriage,
): string | null {
  if (errorNumber !== SAME_TITLE_AS_LAST_LISTING_REFUSAL_NUMBER) return null;
  const titleToResend = `${previewedTitle} `;
  const hasRoom = [...titleToResend].length <= MAX_TITLE_LENGTH;
  return previouslySentTitle === null && hasRoom ? titleToResend : null;
}

/** The last listing of a title that was submitted before is most likely this very one. */
export function refusalAsListedByPreviousSending(
  { previouslySentTitle }: Pick<ListingToCreate, 'previouslySentTitle'>,
  triage: PlatformTriage,
): PlatformTriage {
  const isOwnTitle =
    previouslySentTitle !== null &&
    triage.errorNumber === SAME_TITLE_AS_LAST_LISTING_REFUSAL_NUMBER;
  return isOwnTitle
    ? { ...triage, meaning: PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED }
    : triage;
}

const outcomeOfPreviewRefusal = (triage: PlatformTriage): ListingCreationOutcome =>
  triage.meaning === PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED
    ? creationRequestNotSucceeded(triage)
    : {
        kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
        responseTriage: triage,
      };

const creationRequestNotSucceeded = (triage: PlatformTriage): ListingCreationOutcome => ({
  kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
  responseTriage: triage,
  receivedWarning: null,
});

function checkSingleVariant({ variants }: ListingToCreate): void {
  if (variants.length === 1 && variants[0]?.quantity === 1) return;
  throw new CallerMistakeError(
    YahooAuctionAdapterErrorNumber.VARIANT_NOT_SINGLE_WITH_QUANTITY_ONE,
    {
      variantCount: variants.length,
      quantities: variants.map(({ quantity }) => quantity).join('・'),
    },
  );
}

function uploadedImagesOf({ sentImages }: ListingToCreate): readonly UploadedImage[] {
  if (sentImages.length < 1 || sentImages.length > MAX_IMAGES) {
    throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.SENT_IMAGE_COUNT_OUT_OF_RANGE, {
      sentImageCount: sentImages.length,
    });
  }
  return sentImages
    .toSorted((one, other) => one.displayOrder - other.displayOrder)
    .map(({ displayOrder, imageReferenceOnPlatform }) => {
      const uploadedImage = uploadedImageOfReference(imageReferenceOnPlatform);
      if (uploadedImage) return uploadedImage;
      throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.SENT_IMAGE_REFERENCE_UNREADABLE, {
        displayOrder,
      });
    });
}
