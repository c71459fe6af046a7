import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callPlatform, readingOf } from '#executor/platforms/platformCall.ts';
import { YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE } from './yahooFurimaResponseTriageTable.ts';

/** The reader gives null for an answer that it doesn't know. */
export function sendAndRead<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  readResponse: (response: PlatformResponse) => Value | null,
): Promise<PlatformCallOutcome<Value>> {
  return callPlatform(session, request, YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE, (response) =>
    readingOf(readResponse(response)),
  );
}
