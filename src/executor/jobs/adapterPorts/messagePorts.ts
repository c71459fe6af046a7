import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ListingFields, ShippingToSend } from '../shared/listingTaskRecords.ts';
import type {
  MessageThreadTarget,
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
  TradeMessageThreadAvailability,
} from '../shared/platformMessagePolicy.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type MessagedTrade = Extract<
  MessageThreadTarget,
  { readonly targetKind: MessageThreadTargetKind.TRADE }
>['trade'];

export type InboxView = {
  readonly tradeMessageArrivals: readonly TradeMessageArrival[];
  readonly platformNotices: readonly PlatformNotice[];
  readonly nextPagePosition: string | null;
};

export type TradeMessageArrival = {
  readonly externalArrivalId: string;
  readonly threadTarget: MessageThreadTarget;
  readonly isTradeEnded: boolean;
  readonly itemName: string | null;
  readonly arrivalText: string;
  readonly arrivedAt: Date;
  /** `arrivedAt` stays the time of the sale at every step of the trade: only the id tells what is new. */
  readonly isTimedBySale?: true;
  readonly pageUrl: string | null;
  readonly productPhotoUrl: string | null;
  readonly partnerName: string | null;
  readonly soldPrice: number | null;
};

export type PlatformNotice = {
  readonly externalNoticeId: string;
  readonly title: string;
  readonly bodyText: string | null;
  readonly arrivedAt: Date;
  readonly isActionAskedOnPlatform: boolean;
  readonly pageUrl: string | null;
};

export type TradingListFacts = ReadonlyMap<
  string,
  Pick<TradeMessageArrival, 'itemName' | 'soldPrice' | 'productPhotoUrl'>
>;

export type InboxViewingPort = {
  readonly readInboxView: (pagePosition: string | null) => Promise<PlatformCallOutcome<InboxView>>;
  /** Gives the names, prices and photos of traded items, where the marketplace's inbox leaves them out. */
  readonly readTradingListFacts?: () => Promise<PlatformCallOutcome<TradingListFacts>>;
};

export type MessageThread = {
  readonly availability: TradeMessageThreadAvailability;
  /** Oldest first. */
  readonly messages: readonly {
    readonly externalMessageId: string;
    readonly body: string;
    readonly sentAt: Date;
    readonly isSentBySeller: boolean;
    readonly senderName: string | null;
  }[];
  readonly platformNoticeText: string | null;
  readonly productPhotoUrl: string | null;
  /** Stays the same when the partner changes the name. Not every marketplace tells it. */
  readonly partnerId?: string | null;
  readonly partnerName: string | null;
  readonly productName: string | null;
  readonly soldPrice: number | null;
};

export type TradeMessageThreadReadingPort = {
  readonly hasProductPhotoInThread: boolean;
  readonly readTradeMessageThread: (
    trade: MessagedTrade,
    sellerExternalAccountId: string,
  ) => Promise<PlatformCallOutcome<MessageThread>>;
};

export type ShopInquiryThreadReadingPort = {
  readonly hasProductPhotoInThread: boolean;
  readonly readShopInquiryThread: (
    externalInquiryId: string,
  ) => Promise<PlatformCallOutcome<MessageThread>>;
};

export type SentMessage = { readonly externalMessageId: string | null };

export type ShopInquiryReplyPort = {
  readonly sendShopInquiryReply: (
    externalInquiryId: string,
    messageText: string,
    sendingId: string,
  ) => Promise<PlatformCallOutcome<SentMessage>>;
};

export type OpenedTradeMessageForm = {
  readonly trade: MessagedTrade;
  readonly formFieldTexts: Readonly<Record<string, string>>;
};

export type TradeMessagePort = {
  readonly formOpeningTimeoutMilliseconds: number;
  readonly sendingTimeoutMilliseconds: number;
  readonly openTradeMessageForm: (
    trade: MessagedTrade,
  ) => Promise<PlatformCallOutcome<OpenedTradeMessageForm>>;
  readonly sendTradeMessage: (
    form: OpenedTradeMessageForm,
    messageText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ) => Promise<PlatformCallOutcome<SentMessage>>;
};

export type CommentedPage = { readonly externalItemId: string; readonly urlId: string | null };

export type PublicComment = {
  readonly externalCommentId: string;
  readonly body: string;
  readonly isWrittenBySeller: boolean;
  readonly postedAt: Date;
  readonly writerName: string | null;
  readonly isDeletedBySeller: boolean;
};

export enum PublicCommentSendingOutcomeKind {
  COMMENT_SENT = 'COMMENT_SENT',
  NOT_SUCCEEDED_BEFORE_SENDING_REQUEST = 'NOT_SUCCEEDED_BEFORE_SENDING_REQUEST',
  SENDING_REQUEST_NOT_SUCCEEDED = 'SENDING_REQUEST_NOT_SUCCEEDED',
}

export type PublicCommentSendingOutcome =
  | {
      readonly kind: PublicCommentSendingOutcomeKind.COMMENT_SENT;
      readonly externalCommentId: string;
    }
  | {
      readonly kind: Exclude<
        PublicCommentSendingOutcomeKind,
        PublicCommentSendingOutcomeKind.COMMENT_SENT
      >;
      readonly responseTriage: PlatformTriage;
    };

export type PublicCommentPort = {
  readonly readPublicComments: (
    page: CommentedPage,
  ) => Promise<PlatformCallOutcome<readonly PublicComment[]>>;
  readonly sendPublicComment: (comment: {
    readonly page: CommentedPage;
    readonly body: string;
    readonly isStillToSend?: PlatformRequest['isStillToSend'];
  }) => Promise<PublicCommentSendingOutcome>;
  readonly deletePublicComment: (comment: {
    readonly page: CommentedPage;
    readonly externalCommentId: string;
  }) => Promise<PlatformCallOutcome<string>>;
};

export enum InboxListKind {
  INBOX = 'INBOX',
  NOTICE = 'NOTICE',
}

export type InboxListPage = {
  /** Newest first. */
  readonly arrivals: readonly {
    readonly arrivedAt: Date;
    readonly externalBundleRequestId: string | null;
  }[];
  readonly nextPagePosition: string | null;
};

export type InboxListPageReadingPort = {
  readonly readInboxListPage: (
    pagePosition: string | null,
  ) => Promise<PlatformCallOutcome<InboxListPage>>;
};

export type BundleRequest = {
  readonly externalBundleRequestId: string;
  readonly suggestedPrice: number;
  readonly requestedAt: Date;
  readonly validUntil: Date;
  readonly requestedExternalItemIds: readonly string[];
};

export type InboxReadingPort = {
  readonly listPageReadings: Readonly<Record<InboxListKind, InboxListPageReadingPort | null>>;
  readonly bundleRequestReading: {
    readonly readBundleRequest: (
      externalBundleRequestId: string,
    ) => Promise<PlatformCallOutcome<BundleRequest>>;
  } | null;
};

export type BundleAcceptToSend = {
  readonly externalBundleRequestId: string;
  readonly price: number;
  readonly shipping: ShippingToSend;
  readonly shippingMethod: string;
};

export type AcceptedBundleListing = {
  readonly externalItemId: string;
  readonly title: string;
  readonly description: string;
  readonly price: number;
  readonly condition: string | null;
  readonly listingFields: ListingFields;
};

export type BundleAcceptPort = {
  readonly acceptBundleRequest: (
    accept: BundleAcceptToSend,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ) => Promise<PlatformCallOutcome<AcceptedBundleListing>>;
};

/** One account's inbox as the messages screen gets it. */
export type PlatformInbox = {
  readonly platformAccountId: string;
  readonly platformCode: string;
  readonly readableTargetKinds: readonly MessageThreadTargetKind[];
  readonly replyableTargetKinds: readonly MessageThreadTargetKind[];
  readonly hasProductPhotoInThreadReading: boolean;
  readonly hasProductPhotoInShopInquiryThreadReading: boolean;
  /** Reads the first page. */
  readonly inboxViewReading: PlatformMessagesReading<InboxView>;
};

export type PlatformMessagesReading<Value> =
  | { readonly isRead: true; readonly read: Value }
  | {
      readonly isRead: false;
      readonly notReadReason: PlatformMessagesNotReadReason;
      readonly errorNumber: string;
      readonly platformMessage: string | null;
    };

/** A sent reply has the same arrival id as the line that the inbox will show for it. */
export function shopInquiryArrivalIdOf(
  externalInquiryId: string,
  externalMessageId: string,
): string {
  return `${externalInquiryId}:${externalMessageId}`;
}
