import type {
  InboxView,
  MessageThread,
  PlatformNotice,
  TradeMessageArrival,
  TradingListFacts,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  MessageThreadTargetKind,
  TradeMessageThreadAvailability,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  mercariItemPageUrlOf,
  mercariItemThumbnailUrlOf,
} from '#executor/platforms/mercari/readings/mercariItemAddresses.ts';
import { dateOfUnixSeconds } from '#executor/platforms/mercari/readings/mercariListPositions.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
  mercariTimeOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

export const MERCARI_INCOMING_MESSAGE_KIND = 'IncomingMessage';
export const MERCARI_TODO_LIST_PAGE_SIZE = 60;

/** From a page of the to-do list, where buyers' messages stand among Mercari's own notices. */
export function readMercariInboxView(body: unknown): InboxView | null {
  const entries = fieldOf(body, ['data']);
  if (!Array.isArray(entries)) return null;
  const isMessage = (entry: unknown): boolean =>
    fieldOf(entry, ['kind']) === MERCARI_INCOMING_MESSAGE_KIND;
  const tradeMessageArrivals = entries
    .filter(isMessage)
    .map(tradeMessageArrivalOf)
    .filter((arrival) => arrival !== null);
  const platformNotices = entries
    .filter((entry) => !isMessage(entry))
    .map(platformNoticeOf)
    .filter((notice) => notice !== null);
  if (tradeMessageArrivals.length + platformNotices.length !== entries.length) return null;
  return {
    tradeMessageArrivals: newestFirst(tradeMessageArrivals),
    platformNotices: newestFirst(platformNotices),
    nextPagePosition:
      entries.length === 0 ? null : nonEmptyTextOf(fieldOf(body, ['nextPageToken'])),
  };
}

export function readMercariTradingListFacts(body: unknown): TradingListFacts | null {
  const items = fieldOf(body, ['data']);
  if (!Array.isArray(items)) return null;
  return new Map(
    items.flatMap((item) => {
      const externalItemId = idTextOf(fieldOf(item, ['id']));
      if (externalItemId === null) return [];
      const price = integerOf(fieldOf(item, ['price']));
      const facts = {
        itemName: nonEmptyTextOf(fieldOf(item, ['name'])),
        soldPrice: price !== null && price >= 0 ? price : null,
        productPhotoUrl: null,
      };
      return [[externalItemId, facts] as const];
    }),
  );
}

export function readMercariTradeMessageThread(
  body: unknown,
  sellerExternalAccountId: string,
): MessageThread | null {
  const entries = fieldOf(body, ['data']);
  if (fieldOf(body, ['result']) !== 'OK' || !Array.isArray(entries)) return null;
  const messages = entries
    .map((entry) => threadMessageOf(entry, sellerExternalAccountId))
    .filter((message) => message !== null)
    .toSorted((a, b) => a.sentAt.getTime() - b.sentAt.getTime());
  if (messages.length !== entries.length) return null;
  const partnerIds = entries
    .map((entry) => idTextOf(fieldOf(entry, ['user_id'])))
    .filter((userId) => userId !== null && userId !== sellerExternalAccountId);
  return {
    availability: TradeMessageThreadAvailability.SHOWN,
    messages,
    platformNoticeText: null,
    productPhotoUrl: null,
    // The messages of two buyers don't tell whose purchase it is.
    partnerId: new Set(partnerIds).size === 1 ? (partnerIds[0] ?? null) : null,
    partnerName: messages.find(({ isSentBySeller }) => !isSentBySeller)?.senderName ?? null,
    productName: null,
    soldPrice: null,
  };
}

function tradeMessageArrivalOf(entry: unknown): TradeMessageArrival | null {
  const { arrivedAt, id, itemId, itemName, message, title } = entryValuesOf(entry);
  const arrivalText = message ?? title;
  if (id === null || !arrivedAt || itemId === null || arrivalText === null) return null;
  return {
    externalArrivalId: id,
    threadTarget: {
      targetKind: MessageThreadTargetKind.TRADE,
      trade: {
        externalItemId: itemId,
        urlId: itemId,
        externalVariantId: itemId,
        externalSaleId: null,
      },
    },
    isTradeEnded: false,
    itemName,
    arrivalText,
    arrivedAt,
    pageUrl: mercariItemPageUrlOf(itemId),
    productPhotoUrl: mercariItemThumbnailUrlOf(itemId),
    partnerName: null,
    soldPrice: null,
  };
}

function platformNoticeOf(entry: unknown): PlatformNotice | null {
  const { arrivedAt, id, itemId, message, title } = entryValuesOf(entry);
  const shownTitle = title ?? message;
  if (id === null || !arrivedAt || shownTitle === null) return null;
  return {
    externalNoticeId: id,
    title: shownTitle,
    bodyText: title === null ? null : message,
    arrivedAt,
    isActionAskedOnPlatform: true,
    pageUrl: itemId === null ? null : mercariItemPageUrlOf(itemId),
  };
}

function entryValuesOf(entry: unknown) {
  const args = parsedJsonOf(fieldOf(entry, ['args']));
  return {
    id: nonEmptyTextOf(fieldOf(entry, ['uuid'])),
    arrivedAt: mercariTimeOf(fieldOf(entry, ['created'])),
    title: nonEmptyTextOf(fieldOf(entry, ['title'])),
    message: nonEmptyTextOf(fieldOf(entry, ['message'])),
    itemId: nonEmptyTextOf(fieldOf(args, ['item_id'])),
    itemName: nonEmptyTextOf(fieldOf(args, ['item_name'])),
  };
}

function threadMessageOf(
  entry: unknown,
  sellerExternalAccountId: string,
): MessageThread['messages'][number] | null {
  const externalMessageId = idTextOf(fieldOf(entry, ['id']));
  const body = fieldOf(entry, ['body']);
  const sentAt = dateOfUnixSeconds(fieldOf(entry, ['created']));
  if (externalMessageId === null || typeof body !== 'string' || !sentAt) return null;
  return {
    externalMessageId,
    body: body.replaceAll('\r\n', '\n'),
    sentAt,
    isSentBySeller: idTextOf(fieldOf(entry, ['user_id'])) === sellerExternalAccountId,
    senderName: nonEmptyTextOf(fieldOf(entry, ['user', 'name'])),
  };
}

function newestFirst<Arrival extends { readonly arrivedAt: Date }>(
  arrivals: readonly Arrival[],
): readonly Arrival[] {
  return arrivals.toSorted((a, b) => b.arrivedAt.getTime() - a.arrivedAt.getTime());
}
