import * as z from 'zod/mini';
import { keptListOf } from '#shared/deviceStorage/keptRecord.ts';
import { nonEmptyText, readableTimeText } from '#shared/relayedValues.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import {
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
  WAITING_STATE,
} from '../shared/platformMessagePolicy.ts';

export const ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME = 'acceptedTradeMessageSendings.v1';
export const ACCEPTED_SENDING_KEPT_MILLISECONDS = 7 * 24 * 60 * 60 * 1000;
export const ACCEPTED_SENDING_KEPT_LIMIT = 1000;

type AcceptedSending = {
  readonly sendingId: string;
  readonly acceptedAt: string;
  readonly sendingState: TradeMessageSendingState;
};

/** Oldest first. */
export type AcceptedSendings = readonly AcceptedSending[];

export type AcceptedSendingReading =
  | { readonly isRead: false }
  | { readonly isRead: true; readonly acceptedSending: AcceptedSending | null };

/** Null for a value out of shape: nobody can tell which ids it held. */
export const acceptedSendingsOf: (storedValue: unknown) => AcceptedSendings | null = keptListOf(
  z.object({
    sendingId: nonEmptyText,
    acceptedAt: readableTimeText,
    sendingState: z.union([
      z.object({
        kind: z.literal([TradeMessageSendingStateKind.WAITING, TradeMessageSendingStateKind.SENT]),
      }),
      z.object({
        kind: z.enum(TradeMessageSendingStateKind),
        errorNumber: nonEmptyText,
        platformMessage: z.nullable(z.string()),
      }),
    ]),
  }),
);

export function acceptedSendingOf(
  sendings: AcceptedSendings,
  sendingId: string,
): AcceptedSending | null {
  return sendings.find((sending) => sending.sendingId === sendingId) ?? null;
}

export function acceptedSendingsWithAcceptance(
  sendings: AcceptedSendings,
  sendingId: string,
  now: Date,
): AcceptedSendings {
  const oldest = now.getTime() - ACCEPTED_SENDING_KEPT_MILLISECONDS;
  return [
    ...sendings.filter(({ acceptedAt }) => Date.parse(acceptedAt) >= oldest),
    { sendingId, acceptedAt: now.toISOString(), sendingState: WAITING_STATE },
  ].slice(-ACCEPTED_SENDING_KEPT_LIMIT);
}

export function acceptedSendingsWithState(
  sendings: AcceptedSendings,
  sendingId: string,
  sendingState: TradeMessageSendingState,
): AcceptedSendings {
  if (!acceptedSendingOf(sendings, sendingId)) return sendings;
  return sendings.map((sending) =>
    sending.sendingId === sendingId ? { ...sending, sendingState } : sending,
  );
}

/** For an id of which this window itself knows nothing. */
export function sendingStateOfAcceptedSendingReading(
  reading: AcceptedSendingReading,
): TradeMessageSendingState {
  const { UNCERTAIN, UNKNOWN_SENDING, WAITING } = TradeMessageSendingStateKind;
  if (reading.isRead && !reading.acceptedSending) {
    const { number } = InboxErrorNumber.TRADE_MESSAGE_SENDING_UNKNOWN;
    return { kind: UNKNOWN_SENDING, errorNumber: number, platformMessage: null };
  }
  const stored = reading.isRead ? reading.acceptedSending?.sendingState : undefined;
  if (stored && stored.kind !== WAITING) return stored;
  // Accepted by an earlier window, which ended before the sending did.
  const { number } = InboxErrorNumber.TRADE_MESSAGE_SENDING_RESULT_FORGOTTEN;
  return { kind: UNCERTAIN, errorNumber: number, platformMessage: null };
}
