import {
  type InboxView,
  type MessageThread,
  shopInquiryArrivalIdOf,
  type TradeMessageArrival,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  MessageThreadTargetKind,
  TradeMessageThreadAvailability,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { productPhotoUrlOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  bodyFieldOf,
  fieldOf,
  firstOf,
  idOf,
  listOf,
  textOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

type ShopInquiryMessage = MessageThread['messages'][number];

export type ShopInquiryMessagesPage = {
  /** Newest first. */
  readonly messages: readonly ShopInquiryMessage[];
  readonly nextPagePosition: string | null;
};

export type ShopInquiryProductFacts = Pick<
  MessageThread,
  'productName' | 'productPhotoUrl' | 'soldPrice'
>;

export const NO_SHOP_INQUIRY_PRODUCT_FACTS: ShopInquiryProductFacts = {
  productName: null,
  productPhotoUrl: null,
  soldPrice: null,
};

const SELLER_MESSAGE = 'MESSAGE_FROM_SELLER';

export function readShopInquiryInboxView(bodyText: string, shopId: string): InboxView | null {
  const connection = bodyFieldOf(bodyText, 'data', 'listShopInquiries');
  const page = inquiryPageOf(connection, (node) => arrivalOf(node, shopId));
  return (
    page && {
      tradeMessageArrivals: page.nodes.toSorted(
        (one, other) => other.arrivedAt.getTime() - one.arrivedAt.getTime(),
      ),
      platformNotices: [],
      nextPagePosition: page.nextPagePosition,
    }
  );
}

export function readShopInquiryMessagesPage(
  bodyText: string,
  inquiryId: string,
): ShopInquiryMessagesPage | null {
  const connection = bodyFieldOf(bodyText, 'data', 'inquiryMessages');
  const page = inquiryPageOf(connection, (node) => messageOf(node, inquiryId));
  return page && { messages: page.nodes, nextPagePosition: page.nextPagePosition };
}

export function readShopInquiryProductFacts(bodyText: string): ShopInquiryProductFacts | null {
  const data = bodyFieldOf(bodyText, 'data');
  if (typeof data !== 'object' || data === null) return null;
  const target = fieldOf(data, 'inquiry', 'target');
  const product = fieldOf(target, 'product');
  if (product !== undefined) {
    return {
      productName: idOf(fieldOf(product, 'name')),
      productPhotoUrl: productPhotoUrlOf(fieldOf(firstOf(fieldOf(product, 'assets')), 'imageUrl')),
      soldPrice: null,
    };
  }
  const orderLines = fieldOf(target, 'order', 'orderProducts');
  const firstLine = firstOf(orderLines);
  if (!Array.isArray(orderLines) || !isJsonObject(firstLine)) return NO_SHOP_INQUIRY_PRODUCT_FACTS;
  const isSoldAlone = orderLines.length === 1 && firstLine.quantity === 1;
  const price = exactNumberOf(firstLine.price);
  return {
    productName: idOf(firstLine.name),
    productPhotoUrl: productPhotoUrlOf(fieldOf(firstLine, 'asset', 'imageUrl')),
    soldPrice: isSoldAlone && price !== null && price >= 0 ? price : null,
  };
}

/** Gives the new message's id. */
export function readSentShopInquiryReply(bodyText: string, inquiryId: string): string | null {
  const message = bodyFieldOf(bodyText, 'data', 'createInquiryMessage', 'inquiryMessage');
  const isOwnReply =
    fieldOf(message, 'inquiryId') === inquiryId && fieldOf(message, 'from') === SELLER_MESSAGE;
  return isOwnReply ? idOf(fieldOf(message, 'id')) : null;
}

export function shopInquiryThreadOf(
  messagesNewestFirst: readonly ShopInquiryMessage[],
  productFacts: ShopInquiryProductFacts,
): MessageThread {
  return {
    availability: TradeMessageThreadAvailability.SHOWN,
    messages: messagesNewestFirst
      .toReversed()
      .sort((one, other) => one.sentAt.getTime() - other.sentAt.getTime()),
    platformNoticeText: null,
    partnerName: null,
    ...productFacts,
  };
}

/** A page that doesn't tell where the next one begins is the last one. */
function inquiryPageOf<Node>(
  connection: unknown,
  readNode: (node: unknown) => Node | null,
): { readonly nodes: readonly Node[]; readonly nextPagePosition: string | null } | null {
  const nodes = listOf(fieldOf(connection, 'edges'), (edge) => readNode(fieldOf(edge, 'node')));
  const hasNextPage = fieldOf(connection, 'pageInfo', 'hasNextPage');
  if (!nodes || typeof hasNextPage !== 'boolean') return null;
  const endCursor = idOf(fieldOf(connection, 'pageInfo', 'endCursor'));
  return { nodes, nextPagePosition: hasNextPage && nodes.length > 0 ? endCursor : null };
}

function arrivalOf(node: unknown, shopId: string): TradeMessageArrival | null {
  const externalInquiryId = idOf(fieldOf(node, 'id'));
  const messageId = idOf(fieldOf(node, 'lastMessage', 'id'));
  const arrivalText = textOf(fieldOf(node, 'lastMessage', 'body'));
  const arrivedAtSeconds = exactNumberOf(fieldOf(node, 'lastActivityAt'));
  if (externalInquiryId === null || messageId === null) return null;
  if (arrivalText === null || arrivedAtSeconds === null) return null;
  const externalProductId = idOf(fieldOf(node, 'target', 'productId'));
  const pagePath =
    externalProductId === null
      ? `/seller/shops/${encodeURIComponent(shopId)}`
      : `/products/${encodeURIComponent(externalProductId)}`;
  return {
    externalArrivalId: shopInquiryArrivalIdOf(externalInquiryId, messageId),
    threadTarget: {
      targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
      externalInquiryId,
      externalProductId,
      externalOrderId: idOf(fieldOf(node, 'target', 'order', 'id')),
    },
    isTradeEnded: false,
    itemName: null,
    arrivalText,
    arrivedAt: new Date(arrivedAtSeconds * 1000),
    pageUrl: `${marketplaceOrigins().mercariShops}${pagePath}`,
    productPhotoUrl: null,
    partnerName: idOf(fieldOf(node, 'customer', 'nickname')),
    soldPrice: null,
  };
}

function messageOf(node: unknown, inquiryId: string): ShopInquiryMessage | null {
  const externalMessageId = idOf(fieldOf(node, 'id'));
  const body = textOf(fieldOf(node, 'body'));
  const sentAtSeconds = exactNumberOf(fieldOf(node, 'sentAt'));
  const from = idOf(fieldOf(node, 'from'));
  if (externalMessageId === null || body === null || sentAtSeconds === null) return null;
  if (from === null || fieldOf(node, 'inquiryId') !== inquiryId) return null;
  const isSentBySeller = from === SELLER_MESSAGE;
  const senderName = isSentBySeller
    ? fieldOf(node, 'staff', 'displayName')
    : fieldOf(node, 'buyerUserInfo', 'nickname');
  return {
    externalMessageId,
    body: body.replaceAll('\r\n', '\n'),
    sentAt: new Date(sentAtSeconds * 1000),
    isSentBySeller,
    senderName: idOf(senderName),
  };
}

const exactNumberOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isSafeInteger(value) ? value : null;
