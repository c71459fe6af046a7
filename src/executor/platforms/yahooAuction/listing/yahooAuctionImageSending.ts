import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ImageToSend, SentImage } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  objectAt,
  readSellFormTokens,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import {
  readAcceptedAnyBody,
  sendAndRead,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  imagePathRegistrationRequest,
  imageUploadRequest,
  sellFormRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import type { UploadedImage } from './listingPreviewFormFields.ts';

export class YahooAuctionImageSending implements ImageSendingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async sendImage(image: ImageToSend): Promise<PlatformCallOutcome<SentImage>> {
    const tokens = await sendAndRead(this.#session, sellFormRequest(), ({ bodyText }) =>
      readSellFormTokens(bodyText),
    );
    if (!tokens.isSucceeded) return tokens;
    const { imageUploadCrumb } = tokens.succeededValue;
    const upload = await sendAndRead(
      this.#session,
      imageUploadRequest(imageUploadCrumb, image),
      ({ bodyText }) => readUploadedImage(bodyText),
    );
    if (!upload.isSucceeded) return upload;
    const registration = await sendAndRead(
      this.#session,
      imagePathRegistrationRequest(imageUploadCrumb, upload.succeededValue.imageUrl),
      readAcceptedAnyBody,
    );
    if (!registration.isSucceeded) return registration;
    return {
      isSucceeded: true,
      succeededValue: {
        imageReferenceOnPlatform: JSON.stringify(upload.succeededValue),
        displayOrder: image.displayOrder,
      },
    };
  }
}

/** Null for a reference that this adapter never gave. */
export function uploadedImageOfReference(imageReferenceOnPlatform: string): UploadedImage | null {
  const reference = jsonObjectOf(imageReferenceOnPlatform);
  return uploadedImageOf(reference?.imageUrl, reference?.imageWidth, reference?.imageHeight);
}

function readUploadedImage(bodyText: string): UploadedImage | null {
  const images = jsonObjectOf(bodyText)?.images;
  const image = Array.isArray(images) ? objectAt(images[0]) : null;
  return uploadedImageOf(image?.url, image?.width, image?.height);
}

function uploadedImageOf(url: unknown, width: unknown, height: unknown): UploadedImage | null {
  if (typeof url !== 'string' || url === '') return null;
  return { imageUrl: url, imageWidth: sizeOf(width), imageHeight: sizeOf(height) };
}

const sizeOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null;
