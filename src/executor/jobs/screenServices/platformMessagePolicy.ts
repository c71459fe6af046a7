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

export function isMessageBodySendable(messageBody: string): boolean {
  return messageBody.trim() !== '';
}
