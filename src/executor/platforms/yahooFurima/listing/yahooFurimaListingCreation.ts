import type {
  ImageSendingPort,
  ListingCreationPort,
} from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type ImageToSend,
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
  type SentImage,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  readCreatedItemId,
  readCsrfToken,
  readSentImageUrl,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  imageUploadRequest,
  listingCreationRequest,
  listingCrumbRequest,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { listingCreationBodyOf } from './yahooFurimaListingBodies.ts';

export class YahooFurimaImageSending implements ImageSendingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async sendImage(image: ImageToSend): Promise<PlatformCallOutcome<SentImage>> {
    return sendAndRead(this.#session, imageUploadRequest(image), ({ bodyText }) => {
      const imageReferenceOnPlatform = readSentImageUrl(bodyText);
      return imageReferenceOnPlatform === null
        ? null
        : { imageReferenceOnPlatform, displayOrder: image.displayOrder };
    });
  }
}

export type ListingRequestUuid = { readonly issueListingRequestUuid: () => string };

export class YahooFurimaListingCreation implements ListingCreationPort {
  readonly isSentTitleKeptBeforeCreationRequest = false;
  readonly #session: PlatformSession;
  readonly #requestUuid: ListingRequestUuid;

  constructor(session: PlatformSession, requestUuid: ListingRequestUuid) {
    this.#session = session;
    this.#requestUuid = requestUuid;
  }

  async createListing(listing: ListingToCreate): Promise<ListingCreationOutcome> {
    const body = listingCreationBodyOf(listing, this.#requestUuid.issueListingRequestUuid());
    const crumb = await sendAndRead(this.#session, listingCrumbRequest(), readCsrfToken);
    if (!crumb.isSucceeded) {
      return {
        kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
        responseTriage: crumb.triage,
      };
    }
    const request = {
      ...listingCreationRequest(body, crumb.succeededValue),
      isStillToSend: listing.isStillToCreate,
    };
    const created = await sendAndRead(this.#session, request, ({ bodyText }) =>
      readCreatedItemId(bodyText),
    );
    return created.isSucceeded
      ? {
          kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
          externalItemId: created.succeededValue,
          urlId: null,
        }
      : {
          kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
          responseTriage: created.triage,
          receivedWarning: null,
        };
  }
}
