import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import { ImageToSendErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { generalTriageOf } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ImageFile,
  makeImageToSend,
  type WhiteSquareDrawer,
} from '#executor/platforms/images/imageToSend.ts';
import { jpegWithComment } from '#executor/platforms/images/jpegComments.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { temporaryImageIdOf } from '#executor/platforms/rakuma/requests/rakumaServerActionReplies.ts';
import { imageUploadRequestOf } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { RakumaServerActionSetupKeeper } from './rakumaListingMemory.ts';

type ImageSendingInputs = {
  readonly session: PlatformSession;
  readonly setupKeeper: RakumaServerActionSetupKeeper;
  readonly whiteSquareDrawer: WhiteSquareDrawer;
};

/** In pixels. */
const WHITE_SQUARE_SIDE_LENGTH = 1080;

export function rakumaImageSendingOf({
  session,
  setupKeeper,
  whiteSquareDrawer,
}: ImageSendingInputs): ImageSendingPort {
  return {
    sendImage: async (image) => {
      const shaped = await shapedImageOf(image, whiteSquareDrawer);
      if (!shaped) {
        const { CONTENT_REJECTED } = PlatformResponseMeaning;
        const { WHITE_SQUARE_NOT_DRAWN } = ImageToSendErrorNumber;
        return {
          isSucceeded: false,
          triage: generalTriageOf(CONTENT_REJECTED, WHITE_SQUARE_NOT_DRAWN),
        };
      }
      const setup = await setupKeeper.setupOfCurrentListing();
      if (!setup.isSucceeded) return setup;
      const { displayOrder, fileName, imageMark } = image;
      const fileBytes =
        imageMark === undefined ? shaped.fileBytes : jpegWithComment(shaped.fileBytes, imageMark);
      const { contentType } = shaped;
      const request = imageUploadRequestOf(setup.succeededValue, {
        fileName,
        contentType,
        fileBytes,
      });
      const sent = await sendAndRead(session, request, temporaryImageIdOf);
      if (!sent.isSucceeded) return sent;
      const imageReferenceOnPlatform = sent.succeededValue;
      return {
        isSucceeded: true,
        succeededValue: {
          imageReferenceOnPlatform,
          displayOrder,
          ...(imageMark !== undefined && { imageMark }),
        },
      };
    },
  };
}

/** Null for a picture that can't be drawn. */
async function shapedImageOf(
  image: ImageToSend,
  drawer: WhiteSquareDrawer,
): Promise<ImageFile | null> {
  try {
    return await makeImageToSend(image, WHITE_SQUARE_SIDE_LENGTH, drawer);
  } catch (error) {
    if (error instanceof CallerMistakeError) throw error;
    return null;
  }
}
