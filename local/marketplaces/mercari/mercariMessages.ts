import { z } from 'zod';
import {
  type CommentOnMarketplace,
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerAccount,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { bundleRequestsOf } from './mercariBundles.ts';
import {
  fieldsOf,
  findOwnListing,
  MercariRefusal,
  notFound,
  read,
  wrongField,
} from './mercariRules.ts';

export const BUYER_ID = 300200100;

export const secondsOf = (time: Date): number => Math.floor(time.getTime() / 1000);

const id = z.string().min(1);
const textWithLetters = z.string().regex(/\S/);

const commentForm = z.strictObject({ item_id: id, message: textWithLetters });
const LONGEST_COMMENT = 1000;

export function commentOf(
  records: SellerRecords,
  form: FormData,
  { now, writerName }: { readonly now: Date; readonly writerName: string },
): { readonly listing: ListingOnMarketplace; readonly comment: CommentOnMarketplace } {
  const { item_id: itemId, message } = read(commentForm, fieldsOf(form));
  if ([...message].length > LONGEST_COMMENT) throw wrongField('message');
  const listing = findOwnListing(records, itemId);
  if (listing.state === ListingState.SOLD) {
    const text = '売り切れた商品にはコメントできません';
    throw new MercariRefusal(400, 'CommentInvalidItemStatusException', text);
  }
  const comment = {
    externalCommentId: newDigits(19),
    body: message,
    isWrittenBySeller: true,
    writerName,
    postedAt: now,
  };
  return { listing, comment };
}

const commentDeletionForm = z.strictObject({ comment_id: z.string().regex(/^\d+$/) });

export function commentToDeleteOf(
  { listings }: SellerRecords,
  form: FormData,
): { readonly listing: ListingOnMarketplace; readonly commentId: string } {
  const { comment_id: commentId } = read(commentDeletionForm, fieldsOf(form));
  const listing = listings.find(({ comments }) =>
    comments.some(({ externalCommentId }) => externalCommentId === commentId),
  );
  if (!listing) throw notFound('コメントが見つかりません');
  return { listing, commentId };
}

export function findTrade({ trades }: SellerRecords, itemId: string | null): TradeOnMarketplace {
  const trade = trades.find(({ externalItemId }) => externalItemId === itemId);
  if (!trade) throw notFound('取引が見つかりません');
  return trade;
}

const messageForm = z.strictObject({
  item_id: id,
  body: textWithLetters,
  media_ids: z.literal('[]'),
});

export function answeredTrade(
  records: SellerRecords,
  form: FormData,
  now: Date,
): { readonly trade: TradeOnMarketplace; readonly externalMessageId: string } {
  const { item_id: itemId, body } = read(messageForm, fieldsOf(form));
  const trade = findTrade(records, itemId);
  const externalMessageId = newDigits(10);
  const message = { externalMessageId, body, isSentBySeller: true, sentAt: now };
  return {
    trade: { ...trade, messages: [...trade.messages, message], updatedAt: now },
    externalMessageId,
  };
}

const pageBody = z.strictObject({
  pageSize: z.int().positive(),
  pageToken: z.string().regex(/^\d+$/).optional(),
});

function messagePageOf(
  body: unknown,
  elements: readonly { readonly at: Date; readonly element: object }[],
): object {
  const { pageSize, pageToken = '0' } = read(pageBody, body);
  const end = Number(pageToken) + pageSize;
  const newestFirst = elements.toSorted((one, other) => other.at.getTime() - one.at.getTime());
  return {
    data: newestFirst
      .slice(Number(pageToken), end)
      .map(({ at, element }) => ({ ...element, created: at.toISOString() })),
    nextPageToken: end < newestFirst.length ? String(end) : '',
  };
}

export function noticeListOf(account: SellerAccount, body: unknown): object {
  const bundles = bundleRequestsOf(account).map(({ bundleRequestId, requestedAt }) => ({
    at: requestedAt,
    element: {
      kind: 'BundleRequestCreated',
      intent: JSON.stringify({ extra: { bundle_id: bundleRequestId } }),
    },
  }));
  const comments = account.records.listings.flatMap((listing) =>
    listing.comments
      .filter(({ isWrittenBySeller }) => !isWrittenBySeller)
      .map(({ postedAt }) => ({
        at: postedAt,
        element: { kind: 'CommentCreated', intent: JSON.stringify({ extra: {} }) },
      })),
  );
  return messagePageOf(body, [...bundles, ...comments]);
}

export function todoListOf(account: SellerAccount, body: unknown): object {
  const todos = account.records.trades.flatMap((trade) => {
    const itemName = account.listingOf(trade.externalItemId)?.title;
    const args = JSON.stringify({ item_id: trade.externalItemId, item_name: itemName });
    const messages = trade.messages
      .filter(({ isSentBySeller }) => !isSentBySeller)
      .map((message) => ({
        at: message.sentAt,
        element: {
          uuid: `message-${message.externalMessageId}`,
          kind: 'IncomingMessage',
          title: '',
          message: `${trade.buyerName}さんから取引メッセージが届きました`,
          args,
        },
      }));
    const shipping = {
      at: trade.orderedAt,
      element: {
        uuid: `shipping-${trade.externalSaleId}`,
        kind: 'WaitShipping',
        title: '発送をお願いします',
        message: `「${itemName}」が購入されました`,
        args,
      },
    };
    return trade.progress === TradeProgress.IN_PROGRESS ? [...messages, shipping] : messages;
  });
  return messagePageOf(body, todos);
}

export function threadOf(account: SellerAccount, itemId: string | null): object {
  const { buyerName, messages } = findTrade(account.records, itemId);
  return {
    result: 'OK',
    data: messages.map(({ body, externalMessageId, isSentBySeller, sentAt }) => {
      const userId = isSentBySeller ? Number(account.accountId) : BUYER_ID;
      return {
        id: externalMessageId,
        body,
        created: secondsOf(sentAt),
        user_id: userId,
        user: { id: userId, name: isSentBySeller ? account.displayName : buyerName },
      };
    }),
  };
}
