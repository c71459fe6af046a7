import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformResponse } from '#executor/platformSessions/requests/platformRequest.ts';
import { embeddedStateOf } from '#executor/platforms/answerValues/htmlPage.ts';
import {
  isJsonObject,
  type JsonObject,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import {
  readEach,
  timestampOf,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';

/** What a new message takes from the trade page. */
export enum TradeFormField {
  TRADE_CRUMB = 'tradeCrumb',
  SELLER_ID = 'sellerId',
  BUYER_ID = 'buyerId',
  ORDER_ID = 'orderId',
  ITEM_NAME = 'itemName',
  ITEM_IMAGE_URL = 'itemImageUrl',
}

export function sellerTradeOnPageOf(
  html: string,
): { readonly trade: JsonObject; readonly tradeSeller: JsonObject } | null {
  const trade = ['props', 'initialState', 'tradeState', 'trade'].reduce<JsonObject | null>(
    objectFieldOf,
    embeddedStateOf(html),
  );
  const tradeSeller = objectFieldOf(trade, 'tradeSeller');
  return trade && tradeSeller && { trade, tradeSeller };
}

export function objectFieldOf(value: unknown, memberName: string): JsonObject | null {
  const member = isJsonObject(value) ? value[memberName] : null;
  return isJsonObject(member) ? member : null;
}

export function tradeSellerTextOf(
  tradeSeller: JsonObject,
  memberName: string,
  fieldName: string,
): string | null {
  return nonEmptyTextOf(objectFieldOf(tradeSeller, memberName)?.[fieldName]);
}

export function readTradeFormFieldTexts({
  bodyText,
}: Pick<PlatformResponse, 'bodyText'>): Readonly<Record<TradeFormField, string>> | null {
  const page = sellerTradeOnPageOf(bodyText);
  if (!page) return null;
  const { trade, tradeSeller } = page;
  const tradeCrumb = nonEmptyTextOf(trade.tradeCrumb);
  const sellerId = tradeSellerTextOf(tradeSeller, 'seller', 'id');
  const buyerId = tradeSellerTextOf(tradeSeller, 'buyer', 'id');
  const orderId = tradeSellerTextOf(tradeSeller, 'order', 'id');
  if (tradeCrumb === null || sellerId === null || buyerId === null || orderId === null) return null;
  return {
    [TradeFormField.TRADE_CRUMB]: tradeCrumb,
    [TradeFormField.SELLER_ID]: sellerId,
    [TradeFormField.BUYER_ID]: buyerId,
    [TradeFormField.ORDER_ID]: orderId,
    [TradeFormField.ITEM_NAME]: tradeSellerTextOf(tradeSeller, 'item', 'title') ?? '',
    [TradeFormField.ITEM_IMAGE_URL]:
      tradeSellerTextOf(tradeSeller, 'item', 'thumbnailImageUrl') ?? '',
  };
}

export function readYahooFurimaTradeMessageThread(
  bodyText: string,
  sellerExternalAccountId: string,
): MessageThread | null {
  const tradeSeller = sellerTradeOnPageOf(bodyText)?.tradeSeller;
  const thread = objectFieldOf(tradeSeller, 'messages')?.thread;
  if (!tradeSeller || !Array.isArray(thread)) return null;
  const sellerName = tradeSellerTextOf(tradeSeller, 'seller', 'nickname');
  const buyerName = tradeSellerTextOf(tradeSeller, 'buyer', 'nickname');
  const messages = readEach(thread, ({ date, text, userId }) => {
    const sentAt = timestampOf(date);
    if (typeof text !== 'string' || !sentAt || nonEmptyTextOf(userId) === null) return null;
    const isSentBySeller = userId === sellerExternalAccountId;
    return {
      idInThread: `${date}:${userId}`,
      body: text.replaceAll('\r\n', '\n'),
      sentAt,
      isSentBySeller,
      senderName: isSentBySeller ? sellerName : buyerName,
    };
  });
  if (!messages) return null;
  return {
    availability: TradeMessageThreadAvailability.SHOWN,
    messages: messages
      .map(({ idInThread, ...message }, position) => ({
        externalMessageId: `${position}:${idInThread}`,
        ...message,
      }))
      .toSorted((one, other) => one.sentAt.getTime() - other.sentAt.getTime()),
    platformNoticeText: null,
    productPhotoUrl: null,
    partnerId: tradeSellerTextOf(tradeSeller, 'buyer', 'id'),
    partnerName: buyerName,
    productName: null,
    soldPrice: null,
  };
}
