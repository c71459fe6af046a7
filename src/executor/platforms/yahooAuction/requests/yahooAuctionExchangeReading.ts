import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  PlatformExchange,
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { triageWithReceivedExchangeClue } from '#executor/platformSessions/triage/exchangeClue.ts';
import { triagePlatformExchange } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { outcomeOfExchange, readingOf, sendToPlatform } from '#executor/platforms/platformCall.ts';
import { unreadPageClueOf } from '#executor/platforms/yahooAuction/pages/unreadPageClue.ts';
import {
  LISTING_NOT_ACCEPTED_ON_ACCOUNT_SIDE_NUMBER,
  YAHOO_AUCTION_RESPONSE_TRIAGE_TABLE,
} from './yahooAuctionResponseTriageTable.ts';

/** Gives null for an answer that it doesn't know. */
export type ResponseReader<Value> = (response: PlatformResponse) => Value | null;

export async function sendAndRead<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  readResponse: ResponseReader<Value>,
): Promise<PlatformCallOutcome<Value>> {
  return readExchange(request, await sendToPlatform(session, request), readResponse);
}

/** A page that changed is told with what it said, so that its form can be found out. */
export function readExchange<Value>(
  request: PlatformRequest,
  exchange: PlatformExchange,
  readResponse: ResponseReader<Value>,
): PlatformCallOutcome<Value> {
  const table = YAHOO_AUCTION_RESPONSE_TRIAGE_TABLE;
  const outcome = outcomeOfExchange(request, exchange, table, (response) =>
    readingOf(readResponse(response)),
  );
  if (outcome.isSucceeded || !exchange.isReceived) return outcome;

  const { triage } = outcome;
  const isPageTold =
    triage.meaning === PlatformResponseMeaning.RESPONSE_CHANGED ||
    triage.errorNumber === LISTING_NOT_ACCEPTED_ON_ACCOUNT_SIDE_NUMBER;
  if (!isPageTold) return outcome;
  const { response } = exchange;
  const { platformMessage } = triagePlatformExchange(request, exchange, table);
  const clue = unreadPageClueOf(response.bodyText, platformMessage);
  return {
    isSucceeded: false,
    triage: triageWithReceivedExchangeClue(triage, request, response, clue),
  };
}

/** For requests whose successful status says it all. */
export const readAcceptedAnyBody = (): true => true;
