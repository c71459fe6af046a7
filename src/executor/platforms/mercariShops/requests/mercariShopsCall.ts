import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callPlatform, readingOf } from '#executor/platforms/platformCall.ts';
import { hasGraphqlErrors } from './mercariShopsResponseBody.ts';
import { MERCARI_SHOPS_RESPONSE_TRIAGE_TABLE } from './mercariShopsResponseTriageTable.ts';

/** The reader gets the body's text, and gives null for an answer that it doesn't know. */
export function callMercariShops<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  readBody: (bodyText: string, response: PlatformResponse) => Value | null,
): Promise<PlatformCallOutcome<Value>> {
  return callPlatform(session, request, MERCARI_SHOPS_RESPONSE_TRIAGE_TABLE, (response) =>
    hasGraphqlErrors(response.bodyText)
      ? { kind: 'REFUSED' }
      : readingOf(readBody(response.bodyText, response)),
  );
}
