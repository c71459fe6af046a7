import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  PlatformExchange,
  PlatformRequest,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { outcomeOfExchange, readingOf } from '#executor/platforms/platformCall.ts';
import { isMercariErrorEnvelope, parseMercariResponseBody } from './mercariResponseBody.ts';
import { MERCARI_RESPONSE_TRIAGE_TABLE } from './mercariResponseTriageTable.ts';

/** The reader gets the parsed body, and gives null for an answer that it doesn't know. */
type BodyReader<Value> = (body: unknown) => Value | null;

export async function callMercari<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  readBody: BodyReader<Value>,
): Promise<PlatformCallOutcome<Value>> {
  return mercariOutcomeOf(request, await session.sendRequest(request), readBody);
}

/** For callers that need more of the exchange than its outcome. */
export function mercariOutcomeOf<Value>(
  request: PlatformRequest,
  exchange: PlatformExchange,
  readBody: BodyReader<Value>,
): PlatformCallOutcome<Value> {
  return outcomeOfExchange(request, exchange, MERCARI_RESPONSE_TRIAGE_TABLE, ({ bodyText }) => {
    const body = parseMercariResponseBody(bodyText);
    return isMercariErrorEnvelope(body) ? { kind: 'REFUSED' } : readingOf(readBody(body));
  });
}
