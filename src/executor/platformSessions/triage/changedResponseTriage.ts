import { AdapterErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { openedPageClueOf, triageWithReceivedExchangeClue } from './exchangeClue.ts';
import { generalTriageOf } from './platformExchangeTriage.ts';
import { PlatformResponseMeaning, type PlatformTriage } from './platformTriage.ts';

/** For a successful answer whose body its reader refused. */
export function triageUnreadSuccessfulResponse(
  request: Pick<PlatformRequest, 'endpoint'>,
  response: PlatformResponse,
  platformMessage: string | null = null,
  detailMessage: string | null = null,
): PlatformTriage {
  return triageWithReceivedExchangeClue(
    triageResponseChanged(response, platformMessage),
    request,
    response,
    detailMessage,
  );
}

export function triageResponseChanged(
  { httpStatus }: PlatformResponse,
  platformMessage: string | null = null,
): PlatformTriage {
  if (httpStatus < 200 || httpStatus > 299) {
    throw new CallerMistakeError(AdapterErrorNumber.FAILED_RESPONSE_TRIAGED_AS_CHANGED, {
      httpStatus,
    });
  }
  return changedTriageOf(platformMessage);
}

/** For a page that was opened, but did not hold what it should. */
export function triageUnreadOpenedPage(url: string, checkText: string): PlatformTriage {
  return { ...changedTriageOf(checkText), exchangeClue: openedPageClueOf(url) };
}

function changedTriageOf(platformMessage: string | null): PlatformTriage {
  return generalTriageOf(
    PlatformResponseMeaning.RESPONSE_CHANGED,
    AdapterErrorNumber.RESPONSE_CHANGED,
    platformMessage,
  );
}
