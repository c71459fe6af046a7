import * as z from 'zod/mini';
import {
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
  TradeMessageSendingRefusal,
  TradeMessageSendingStateKind,
  TradeMessageThreadAvailability,
  tradeOnScreen,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  count,
  executorTimeText,
  httpsAddress,
  nonEmptyText,
  positiveWholeNumber,
  readAs,
} from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { isMarketplacePhotoUrl } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

const marketplacePhotoUrl = z.custom<string>(isMarketplacePhotoUrl);

/** In UTF-16 code units. */
export const NEXT_PAGE_POSITION_LENGTH_LIMIT = 4096;

const threadTarget = z.union([
  z.object({
    targetKind: z.literal(MessageThreadTargetKind.TRADE),
    trade: tradeOnScreen,
  }),
  z.object({
    targetKind: z.literal(MessageThreadTargetKind.SHOP_INQUIRY),
    externalInquiryId: nonEmptyText,
    externalProductId: z.nullable(nonEmptyText),
    externalOrderId: z.nullable(nonEmptyText),
  }),
]);

export const inboxPageRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    nextPagePosition: nonEmptyText.check(z.maxLength(NEXT_PAGE_POSITION_LENGTH_LIMIT)),
  }),
);

export const tradeMessageThreadRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    threadTarget,
  }),
);

export const tradeMessageSendingRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    threadTarget,
    messageBody: nonEmptyText,
    sendingId: nonEmptyText,
  }),
);

export const tradeMessageSendingStateRequestValuesOf = readAs(
  z.object({ sendingId: nonEmptyText }),
);

const notReadReading = z.object({
  isRead: z.literal(false),
  notReadReason: z.enum(PlatformMessagesNotReadReason),
  errorNumber: nonEmptyText,
  platformMessage: z.nullable(z.string()),
});

const inboxView = z.object({
  tradeMessageArrivals: listOf(
    z.object({
      externalArrivalId: nonEmptyText,
      threadTarget,
      isTradeEnded: z.boolean(),
      itemName: z.nullable(z.string()),
      // Empty for a message that is only a photo.
      arrivalText: z.string(),
      arrivedAt: executorTimeText,
      isTimedBySale: z.optional(z.literal(true)),
      pageUrl: z.nullable(httpsAddress),
      productPhotoUrl: z.nullable(marketplacePhotoUrl),
      partnerName: z.nullable(z.string()),
      soldPrice: z.nullable(count),
    }),
  ),
  platformNotices: listOf(
    z.object({
      externalNoticeId: nonEmptyText,
      title: nonEmptyText,
      bodyText: z.nullable(z.string()),
      arrivedAt: executorTimeText,
      isActionAskedOnPlatform: z.boolean(),
      pageUrl: z.nullable(httpsAddress),
    }),
  ),
  nextPagePosition: z.nullable(nonEmptyText),
});

const inboxViewReading = z.union([
  z.object({ isRead: z.literal(true), read: inboxView }),
  notReadReading,
]);

const targetKindLists = {
  readableTargetKinds: listOf(z.enum(MessageThreadTargetKind)),
  replyableTargetKinds: listOf(z.enum(MessageThreadTargetKind)),
};

export const relayedInboxesOf = readAs(
  listOf(
    z.object({
      platformAccountId: positiveWholeNumber,
      platformCode: nonEmptyText,
      ...targetKindLists,
      hasProductPhotoInThreadReading: z.boolean(),
      hasProductPhotoInShopInquiryThreadReading: z.boolean(),
      inboxViewReading,
    }),
  ),
);

export type RelayedInbox = NonNullable<ReturnType<typeof relayedInboxesOf>>[number];

export const relayedInboxPageOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    inboxViewReading,
  }),
);

const threadFacts = {
  productPhotoUrl: z.nullable(marketplacePhotoUrl),
  partnerId: z.optional(z.nullable(nonEmptyText)),
  partnerName: z.nullable(z.string()),
  productName: z.nullable(z.string()),
  soldPrice: z.nullable(count),
};

const thread = z.union([
  z.object({
    availability: z.literal(TradeMessageThreadAvailability.SHOWN),
    messages: listOf(
      z.object({
        externalMessageId: nonEmptyText,
        body: z.string(),
        sentAt: executorTimeText,
        isSentBySeller: z.boolean(),
        senderName: z.nullable(z.string()),
      }),
    ),
    ...threadFacts,
  }),
  z.object({
    availability: z.literal([
      TradeMessageThreadAvailability.HIDDEN_BY_PLATFORM,
      TradeMessageThreadAvailability.TRADE_PAGE_ABSENT,
    ]),
    messages: listOf(z.never()),
    ...threadFacts,
  }),
]);

export const relayedThreadReadingOf = readAs(
  z.union([z.object({ isRead: z.literal(true), read: thread }), notReadReading]),
);

export type RelayedThreadReading = NonNullable<ReturnType<typeof relayedThreadReadingOf>>;

export const tradeMessageSendingAcceptanceOf = readAs(
  z.union([
    z.object({ isAccepted: z.literal(true) }),
    z.object({
      isAccepted: z.literal(false),
      refusal: z.enum(TradeMessageSendingRefusal),
      errorNumber: nonEmptyText,
    }),
  ]),
);

export const tradeMessageSendingStateOf = readAs(
  z.union([
    z.object({ kind: z.literal(TradeMessageSendingStateKind.WAITING) }),
    z.object({
      kind: z.literal(TradeMessageSendingStateKind.SENT),
      sentMessageArrivalId: z.optional(nonEmptyText),
    }),
    z.object({
      kind: z.literal([
        TradeMessageSendingStateKind.NOT_SENT,
        TradeMessageSendingStateKind.UNCERTAIN,
        TradeMessageSendingStateKind.DROPPED,
        TradeMessageSendingStateKind.UNKNOWN_SENDING,
      ]),
      errorNumber: nonEmptyText,
      platformMessage: z.nullable(z.string()),
    }),
  ]),
);

export const relayedMessageThreadTargetKindsOf = readAs(
  listOf(z.object({ platformAccountId: positiveWholeNumber, ...targetKindLists })),
);
