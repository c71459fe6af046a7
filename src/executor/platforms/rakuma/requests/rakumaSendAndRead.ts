import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callPlatform, readingOf } from '#executor/platforms/platformCall.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from './rakumaResponseTriageTable.ts';
import { isServerActionAccepted, serverActionReplyClueOf } from './rakumaServerActionReplies.ts';

type ReadWithResponse<Value> = {
  readonly readValue: Value;
  readonly receivedResponse: PlatformResponse;
};

type ReadingWithClue<Value> =
  | { readonly isRead: true; readonly readValue: Value }
  /** For developers; stands in the triage. */
  | { readonly isRead: false; readonly readingClue: string | null };

type Reader<Value> = (bodyText: string) => Value | null;

export function sendAndReadWithClue<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  read: (bodyText: string) => ReadingWithClue<Value>,
): Promise<PlatformCallOutcome<ReadWithResponse<Value>>> {
  return callPlatform(session, request, RAKUMA_RESPONSE_TRIAGE_TABLE, (receivedResponse) => {
    const reading = read(receivedResponse.bodyText);
    return reading.isRead
      ? readingOf({ readValue: reading.readValue, receivedResponse })
      : readingOf<ReadWithResponse<Value>>(null, reading.readingClue);
  });
}

export function sendAndReadResponse<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  read: Reader<Value>,
): Promise<PlatformCallOutcome<ReadWithResponse<Value>>> {
  return sendAndReadWithClue(session, request, (bodyText) => {
    const readValue = read(bodyText);
    return readValue === null ? { isRead: false, readingClue: null } : { isRead: true, readValue };
  });
}

export async function sendAndRead<Value>(
  session: PlatformSession,
  request: PlatformRequest,
  read: Reader<Value>,
): Promise<PlatformCallOutcome<Value>> {
  const outcome = await sendAndReadResponse(session, request, read);
  return outcome.isSucceeded
    ? { isSucceeded: true, succeededValue: outcome.succeededValue.readValue }
    : outcome;
}

/** Succeeds only when the reply says that the action was done. */
export async function sendServerAction(
  session: PlatformSession,
  request: PlatformRequest,
): Promise<PlatformCallOutcome<PlatformResponse>> {
  const outcome = await sendAndReadWithClue(session, request, (bodyText) =>
    isServerActionAccepted(bodyText)
      ? { isRead: true, readValue: true }
      : { isRead: false, readingClue: serverActionReplyClueOf(bodyText) },
  );
  return outcome.isSucceeded
    ? { isSucceeded: true, succeededValue: outcome.succeededValue.receivedResponse }
    : outcome;
}
