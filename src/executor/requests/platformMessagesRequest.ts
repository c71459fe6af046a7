import {
  isTradeOnScreen,
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
  TradeMessageSendingRefusal,
  TradeMessageSendingStateKind,
  TradeMessageThreadAvailability,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  absentOr,
  asReceived,
  type Check,
  eitherOf,
  exactly,
  isAnyText,
  isCount,
  isExecutorTimeText,
  isHttpsAddress,
  isNonEmptyText,
  isPositiveWholeNumber,
  isTruthValue,
  listOf,
  listRead,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';
import { isMarketplacePhotoUrl } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** In UTF-16 code units. */
export const NEXT_PAGE_POSITION_LENGTH_LIMIT = 4096;

const isThreadTarget = eitherOf(
  recordOf({
    targetKind: exactly(MessageThreadTargetKind.TRADE),
    trade: isTradeOnScreen,
  }),
  recordOf({
    targetKind: exactly(MessageThreadTargetKind.SHOP_INQUIRY),
    externalInquiryId: isNonEmptyText,
    externalProductId: nullOr(isNonEmptyText),
    externalOrderId: nullOr(isNonEmptyText),
  }),
);

const isPagePosition: Check<string> = (value): value is string =>
  isNonEmptyText(value) && value.length <= NEXT_PAGE_POSITION_LENGTH_LIMIT;

export const inboxPageRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  nextPagePosition: isPagePosition,
});

export const tradeMessageThreadRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  threadTarget: isThreadTarget,
});

export const tradeMessageSendingRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  threadTarget: isThreadTarget,
  messageBody: isNonEmptyText,
  sendingId: isNonEmptyText,
});

export const tradeMessageSendingStateRequestValuesOf = rebuilt({ sendingId: isNonEmptyText });

const isNotReadReading = recordOf({
  isRead: exactly(false),
  notReadReason: oneOf(PlatformMessagesNotReadReason),
  errorNumber: isNonEmptyText,
  platformMessage: nullOr(isAnyText),
});

const isInboxView = recordOf({
  tradeMessageArrivals: listOf(
    recordOf({
      externalArrivalId: isNonEmptyText,
      threadTarget: isThreadTarget,
      isTradeEnded: isTruthValue,
      itemName: nullOr(isAnyText),
      // Empty for a message that is only a photo.
      arrivalText: isAnyText,
      arrivedAt: isExecutorTimeText,
      pageUrl: nullOr(isHttpsAddress),
      productPhotoUrl: nullOr(isMarketplacePhotoUrl),
      partnerName: nullOr(isAnyText),
      soldPrice: nullOr(isCount),
    }),
  ),
  platformNotices: listOf(
    recordOf({
      externalNoticeId: isNonEmptyText,
      title: isNonEmptyText,
      bodyText: nullOr(isAnyText),
      arrivedAt: isExecutorTimeText,
      isActionAskedOnPlatform: isTruthValue,
      pageUrl: nullOr(isHttpsAddress),
    }),
  ),
  nextPagePosition: nullOr(isNonEmptyText),
});

const isInboxViewReading = eitherOf(
  recordOf({ isRead: exactly(true), read: isInboxView }),
  isNotReadReading,
);

const targetKindLists = {
  readableTargetKinds: listOf(oneOf(MessageThreadTargetKind)),
  replyableTargetKinds: listOf(oneOf(MessageThreadTargetKind)),
};

export const relayedInboxesOf = asReceived(
  listOf(
    recordOf({
      platformAccountId: isPositiveWholeNumber,
      platformCode: isNonEmptyText,
      ...targetKindLists,
      hasProductPhotoInThreadReading: isTruthValue,
      hasProductPhotoInShopInquiryThreadReading: isTruthValue,
      inboxViewReading: isInboxViewReading,
    }),
  ),
);

export type RelayedInbox = NonNullable<ReturnType<typeof relayedInboxesOf>>[number];

export const relayedInboxPageOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  inboxViewReading: isInboxViewReading,
});

const threadFacts = {
  productPhotoUrl: nullOr(isMarketplacePhotoUrl),
  partnerName: nullOr(isAnyText),
  productName: nullOr(isAnyText),
  soldPrice: nullOr(isCount),
};

const isThread = eitherOf(
  recordOf({
    availability: exactly(TradeMessageThreadAvailability.SHOWN),
    messages: listOf(
      recordOf({
        externalMessageId: isNonEmptyText,
        body: isAnyText,
        sentAt: isExecutorTimeText,
        isSentBySeller: isTruthValue,
        senderName: nullOr(isAnyText),
      }),
    ),
    ...threadFacts,
  }),
  recordOf({
    availability: eitherOf(
      exactly(TradeMessageThreadAvailability.HIDDEN_BY_PLATFORM),
      exactly(TradeMessageThreadAvailability.TRADE_PAGE_ABSENT),
    ),
    messages: (value): value is readonly [] => Array.isArray(value) && value.length === 0,
    ...threadFacts,
  }),
);

export const relayedThreadReadingOf = asReceived(
  eitherOf(recordOf({ isRead: exactly(true), read: isThread }), isNotReadReading),
);

export type RelayedThreadReading = NonNullable<ReturnType<typeof relayedThreadReadingOf>>;

export const tradeMessageSendingAcceptanceOf = asReceived(
  eitherOf(
    recordOf({ isAccepted: exactly(true) }),
    recordOf({
      isAccepted: exactly(false),
      refusal: oneOf(TradeMessageSendingRefusal),
      errorNumber: isNonEmptyText,
    }),
  ),
);

const waitingStateOf = rebuilt({ kind: exactly(TradeMessageSendingStateKind.WAITING) });
const sentStateOf = rebuilt({
  kind: exactly(TradeMessageSendingStateKind.SENT),
  sentMessageArrivalId: absentOr(isNonEmptyText),
});
const unsentStateOf = rebuilt({
  kind: oneOf({
    NOT_SENT: TradeMessageSendingStateKind.NOT_SENT,
    UNCERTAIN: TradeMessageSendingStateKind.UNCERTAIN,
    DROPPED: TradeMessageSendingStateKind.DROPPED,
    UNKNOWN_SENDING: TradeMessageSendingStateKind.UNKNOWN_SENDING,
  }),
  errorNumber: isNonEmptyText,
  platformMessage: nullOr(isAnyText),
});

export function tradeMessageSendingStateOf(value: unknown) {
  return waitingStateOf(value) ?? sentStateOf(value) ?? unsentStateOf(value);
}

export const relayedMessageThreadTargetKindsOf = listRead(
  rebuilt({ platformAccountId: isPositiveWholeNumber, ...targetKindLists }),
);
