import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ImageToSend, SentImage } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import { mercariPhotoUploadRequest } from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { readUploadedPhotoPath } from './mercariListingForm.ts';

export class MercariImageSending implements ImageSendingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async sendImage(image: ImageToSend): Promise<PlatformCallOutcome<SentImage>> {
    return callMercari(this.#session, mercariPhotoUploadRequest(image), (body) => {
      const imageReferenceOnPlatform = readUploadedPhotoPath(body);
      return imageReferenceOnPlatform === null
        ? null
        : { imageReferenceOnPlatform, displayOrder: image.displayOrder };
    });
  }
}
