import * as z from 'zod/mini';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { nonEmptyText } from '#shared/relayedValues.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';

export enum MessageThreadTargetKind {
  TRADE = 'TRADE',
  SHOP_INQUIRY = 'SHOP_INQUIRY',
}

/** The thread of a trade, or of a question that a buyer asks a shop. */
export type MessageThreadTarget =
  | {
      readonly targetKind: MessageThreadTargetKind.TRADE;
      readonly trade: {
        readonly externalItemId: string;
        readonly urlId: string;
        readonly externalVariantId: string;
        readonly externalSaleId: string | null;
      };
    }
  | {
      readonly targetKind: MessageThreadTargetKind.SHOP_INQUIRY;
      readonly externalInquiryId: string;
      readonly externalProductId: string | null;
      readonly externalOrderId: string | null;
    };

export const tradeOnScreen = z.object({
  externalItemId: nonEmptyText,
  urlId: nonEmptyText,
  externalVariantId: nonEmptyText,
  externalSaleId: z.nullable(nonEmptyText),
});

export enum TradeMessageThreadAvailability {
  SHOWN = 'SHOWN',
  HIDDEN_BY_PLATFORM = 'HIDDEN_BY_PLATFORM',
  TRADE_PAGE_ABSENT = 'TRADE_PAGE_ABSENT',
}

export enum PlatformMessagesNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  LOGIN_REQUIRED = 'LOGIN_REQUIRED',
  READING_ABSENT = 'READING_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export enum TradeMessageSendingRefusal {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  SENDING_ABSENT = 'SENDING_ABSENT',
  MESSAGE_BODY_EMPTY = 'MESSAGE_BODY_EMPTY',
  LOGIN_REQUIRED = 'LOGIN_REQUIRED',
  ACCEPTANCE_NOT_KEPT = 'ACCEPTANCE_NOT_KEPT',
}

export enum TradeMessageSendingStateKind {
  WAITING = 'WAITING',
  SENT = 'SENT',
  NOT_SENT = 'NOT_SENT',
  UNCERTAIN = 'UNCERTAIN',
  DROPPED = 'DROPPED',
  UNKNOWN_SENDING = 'UNKNOWN_SENDING',
}

type UnsentState = {
  readonly kind: Exclude<
    TradeMessageSendingStateKind,
    TradeMessageSendingStateKind.WAITING | TradeMessageSendingStateKind.SENT
  >;
  readonly errorNumber: string;
  readonly platformMessage: string | null;
};

export type TradeMessageSendingState =
  | { readonly kind: TradeMessageSendingStateKind.WAITING }
  | {
      readonly kind: TradeMessageSendingStateKind.SENT;
      /** Names the inbox line that the reply will bring. */
      readonly sentMessageArrivalId?: string;
    }
  | UnsentState;

/** Where a reply failed. */
export enum TradeMessageSendingStep {
  OPENING = 'OPENING',
  SENDING = 'SENDING',
}

export const WAITING_STATE: TradeMessageSendingState = {
  kind: TradeMessageSendingStateKind.WAITING,
};
export const SENT_STATE = {
  kind: TradeMessageSendingStateKind.SENT,
} as const satisfies TradeMessageSendingState;

/** Null when the marketplace didn't name the new message. */
export function shopInquirySentStateOf(
  sentMessageArrivalId: string | null,
): TradeMessageSendingState {
  return sentMessageArrivalId === null ? SENT_STATE : { ...SENT_STATE, sentMessageArrivalId };
}

/** After these answers the reply is surely not there. */
const REFUSALS: ReadonlySet<PlatformResponseMeaning> = new Set([
  PlatformResponseMeaning.RATE_LIMITED,
  PlatformResponseMeaning.CONTENT_REJECTED,
  PlatformResponseMeaning.ALREADY_GONE,
  PlatformResponseMeaning.ALREADY_SOLD,
  PlatformResponseMeaning.LISTING_STATE_CHANGED,
  PlatformResponseMeaning.WARNING,
  PlatformResponseMeaning.VERSION_CHANGED,
]);

export function failedSendingStateOf(
  step: TradeMessageSendingStep,
  { errorNumber, meaning, platformMessage }: PlatformTriage,
): UnsentState {
  return { kind: failedKindOf(step, meaning), errorNumber, platformMessage };
}

function failedKindOf(
  step: TradeMessageSendingStep,
  meaning: PlatformResponseMeaning,
): UnsentState['kind'] {
  if (meaning === PlatformResponseMeaning.AUTHENTICATION) {
    return TradeMessageSendingStateKind.DROPPED;
  }
  return step === TradeMessageSendingStep.OPENING || REFUSALS.has(meaning)
    ? TradeMessageSendingStateKind.NOT_SENT
    : TradeMessageSendingStateKind.UNCERTAIN;
}

/** The queue lets the jobs of logged-out accounts go without starting them. */
export function waitingSendingStateOf(isJobQueued: boolean): TradeMessageSendingState {
  return isJobQueued
    ? WAITING_STATE
    : {
        kind: TradeMessageSendingStateKind.DROPPED,
        errorNumber: InboxErrorNumber.TRADE_MESSAGE_SENDING_DROPPED.number,
        platformMessage: null,
      };
}

export function isMessageBodySendable(messageBody: string): boolean {
  return /\P{White_Space}/u.test(messageBody);
}

type TradeFacts = {
  readonly itemName: string | null;
  readonly soldPrice: number | null;
  readonly productPhotoUrl: string | null;
};

/** Fills in only what the inbox left out. */
export function inboxViewWithTradingListFactsOf<
  View,
  Arrival extends TradeFacts & { readonly threadTarget: MessageThreadTarget },
>(
  inboxView: View & { readonly tradeMessageArrivals: readonly Arrival[] },
  factsByItemId: ReadonlyMap<string, TradeFacts>,
) {
  return {
    ...inboxView,
    tradeMessageArrivals: inboxView.tradeMessageArrivals.map((arrival) => {
      const { threadTarget } = arrival;
      const facts =
        threadTarget.targetKind === MessageThreadTargetKind.TRADE
          ? factsByItemId.get(threadTarget.trade.externalItemId)
          : undefined;
      return {
        ...arrival,
        itemName: arrival.itemName ?? facts?.itemName ?? null,
        soldPrice: arrival.soldPrice ?? facts?.soldPrice ?? null,
        productPhotoUrl: arrival.productPhotoUrl ?? facts?.productPhotoUrl ?? null,
      };
    }),
  };
}
