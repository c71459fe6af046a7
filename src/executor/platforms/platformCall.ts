import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type PlatformExchange,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  type PlatformResponse,
  ResponseNotReceivedReason,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { triageUnreadSuccessfulResponse } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import { redactPersonalValuesInText } from '#executor/platformSessions/triage/personalValueRedaction.ts';
import { triagePlatformExchange } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import type { PlatformTriageTable } from '#executor/platformSessions/triage/platformTriageTable.ts';

/** What an answer with a successful status says. An empty list is a value. */
export type AnswerReading<Value> =
  | { readonly kind: 'READ'; readonly value: Value }
  /** A refusal, told in the marketplace's own way. */
  | { readonly kind: 'REFUSED' }
  /** Not in the form that the reader knows. The clue tells developers where it stopped. */
  | { readonly kind: 'UNREAD'; readonly clue: string | null };

export type AnswerReader<Value> = (response: PlatformResponse) => AnswerReading<Value>;

/** Sends once. Whether to send again is for the job to decide. */
export async function callPlatform<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  table: PlatformTriageTable,
  read: AnswerReader<Value>,
): Promise<PlatformCallOutcome<Value>> {
  return outcomeOfExchange(request, await sendToPlatform(session, request), table, read);
}

/**
 * A page isn't told where a redirect leads: the answer comes empty, or not at all from another
 * site. Asked again from outside the page, the same address tells it.
 */
export async function sendToPlatform(
  session: PlatformSession,
  request: PlatformRequest,
): Promise<PlatformExchange> {
  const exchange = await session.sendRequest(request);
  if (!isPerhapsLedAway(request, exchange)) return exchange;
  const { endpoint, platformCode, timeoutMilliseconds, url } = request;
  const outside = await session.sendRequest({
    platformCode,
    endpoint,
    method: PlatformRequestMethod.GET,
    url,
    headers: {},
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds,
  });
  return outside.isReceived && outside.response.headers.location ? outside : exchange;
}

function isPerhapsLedAway(
  { method, sendingContext, shouldFollowRedirects }: PlatformRequest,
  exchange: PlatformExchange,
): boolean {
  if (sendingContext !== SendingContext.PLATFORM_PAGE) return false;
  if (exchange.isReceived) return exchange.response.httpStatus === 0;
  return (
    method === PlatformRequestMethod.GET &&
    shouldFollowRedirects &&
    exchange.notReceivedReason === ResponseNotReceivedReason.CONNECTION_FAILED
  );
}

/** For callers that need more of the exchange than its outcome. */
export function outcomeOfExchange<Value>(
  request: PlatformRequest,
  exchange: PlatformExchange,
  table: PlatformTriageTable,
  read: AnswerReader<Value>,
): PlatformCallOutcome<Value> {
  const reading = readingOfSuccess(exchange, read);
  if (reading?.kind === 'READ') return { isSucceeded: true, succeededValue: reading.value };

  const triage = triagePlatformExchange(request, exchange, table);
  const isForeseen = triage.meaning !== PlatformResponseMeaning.UNKNOWN;
  if (!exchange.isReceived || reading?.kind !== 'UNREAD' || isForeseen) {
    return { isSucceeded: false, triage };
  }
  const clue = reading.clue && redactPersonalValuesInText(reading.clue);
  console.warn(`[executor] ${request.platformCode} の ${request.endpoint} を読めなかった`, clue);
  return {
    isSucceeded: false,
    triage: triageUnreadSuccessfulResponse(request, exchange.response, clue),
  };
}

/** For readers that give null for what they don't know. */
export function readingOf<Value>(
  value: Value | null,
  clue: string | null = null,
): AnswerReading<Value> {
  return value === null ? { kind: 'UNREAD', clue } : { kind: 'READ', value };
}

function readingOfSuccess<Value>(
  exchange: PlatformExchange,
  read: AnswerReader<Value>,
): AnswerReading<Value> | null {
  if (!exchange.isReceived) return null;
  const { httpStatus } = exchange.response;
  if (httpStatus < 200 || httpStatus > 299) return null;
  try {
    return read(exchange.response);
  } catch (failure) {
    console.warn('[executor] 応答の読み取りが失敗した', failure);
    return { kind: 'UNREAD', clue: null };
  }
}
