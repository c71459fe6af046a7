import type { ListedImageMarkReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ListingSeen } from '#executor/jobs/shared/listingSearchWindow.ts';
import { ImageMarkErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  responseBodyBytesOf,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { generalTriageOf } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { callPlatform, readingOf } from '#executor/platforms/platformCall.ts';
import {
  RAKUMA_RESPONSE_TRIAGE_TABLE,
  RakumaEndpoint,
} from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { imageMarksOfOriginalImage, originalImageUrlOf } from './rakumaImageMarkPolicy.ts';

export class RakumaListedImageMarkReading implements ListedImageMarkReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readImageMarks({
    coverImageUrl = null,
  }: ListingSeen): Promise<PlatformCallOutcome<readonly string[]>> {
    const url = coverImageUrl === null ? null : originalImageUrlOf(coverImageUrl);
    if (url === null) {
      const triage = generalTriageOf(
        PlatformResponseMeaning.RESPONSE_CHANGED,
        ImageMarkErrorNumber.COVER_IMAGE_URL_NOT_READ,
      );
      return { isSucceeded: false, triage };
    }
    const request = originalImageRequestOf(url);
    return callPlatform(this.#session, request, RAKUMA_RESPONSE_TRIAGE_TABLE, (response) =>
      readingOf(imageMarksOfOriginalImage(responseBodyBytesOf(request, response))),
    );
  }
}

function originalImageRequestOf(url: string): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.ORIGINAL_IMAGE,
    method: PlatformRequestMethod.GET,
    url,
    headers: {},
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
    shouldReceiveBodyBytes: true,
  };
}
