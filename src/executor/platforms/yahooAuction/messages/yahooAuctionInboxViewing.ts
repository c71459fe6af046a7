import type {
  InboxView,
  InboxViewingPort,
  PlatformNotice,
  TradeMessageArrival,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { productPhotoUrlOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { tradeSoldPriceOf } from '#executor/platforms/answerValues/tradeSoldPrice.ts';
import { objectAt } from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import {
  externalSaleIdsOf,
  offsetOfNextPagePosition,
  readDateTime,
  readMyAuctionListPage,
} from '#executor/platforms/yahooAuction/readings/myAuctionListPage.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  soldAuctionListRequest,
  tradeNaviEntranceUrlOf,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** What one sold auction puts into the inbox. */
type InboxEntries = {
  readonly arrivals: readonly TradeMessageArrival[];
  readonly notices: readonly PlatformNotice[];
};

const COMPLETED_TRADE = 'COMPLETE';
const SEVERAL_WINNERS_SENTENCE =
  'どの取引か特定できないため、Selvio では取引メッセージを開けません。フリマの画面で取引をご確認ください。';

/** The marketplace has no inbox for trades: the sold auctions in progress stand for one. */
export class YahooAuctionInboxViewing implements InboxViewingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxView(pagePosition: string | null): Promise<PlatformCallOutcome<InboxView>> {
    const offset = offsetOfNextPagePosition(pagePosition, 'readInboxView');
    return sendAndRead(this.#session, soldAuctionListRequest(offset), ({ bodyText }) => {
      const page = readMyAuctionListPage(bodyText, offset, inboxEntriesOf);
      return (
        page && {
          tradeMessageArrivals: newestFirst(page.auctionsInList.flatMap((one) => one.arrivals)),
          platformNotices: newestFirst(page.auctionsInList.flatMap((one) => one.notices)),
          nextPagePosition: page.nextPagePosition,
        }
      );
    });
  }
}

function newestFirst<Entry extends { readonly arrivedAt: Date }>(
  entries: readonly Entry[],
): readonly Entry[] {
  return entries.toSorted((one, other) => other.arrivedAt.getTime() - one.arrivedAt.getTime());
}

function inboxEntriesOf(item: JsonObject): InboxEntries | null {
  const soldInfo = objectAt(item, 'soldInfo');
  const trade = objectAt(soldInfo, 'trade');
  const progress = nonEmptyTextOf(trade?.progress);
  if (progress === COMPLETED_TRADE) return { arrivals: [], notices: [] };

  const auctionId = nonEmptyTextOf(item.auctionId);
  const arrivalText = nonEmptyTextOf(trade?.message);
  const arrivedAt = readDateTime(item.endTime);
  const hasSeveralWinners = soldInfo?.hasSeveralWinners;
  if (progress === null || auctionId === null || arrivalText === null || !arrivedAt) return null;
  if (typeof hasSeveralWinners !== 'boolean') return null;
  const itemName = nonEmptyTextOf(item.title);
  if (hasSeveralWinners) {
    return { arrivals: [], notices: [severalWinnersNotice(auctionId, itemName, arrivedAt)] };
  }
  const [externalSaleId = null] = externalSaleIdsOf(item);
  const arrival: TradeMessageArrival = {
    // Each step of the trade is an arrival of its own.
    externalArrivalId: [auctionId, externalSaleId, progress]
      .filter((part) => part !== null)
      .join(':'),
    threadTarget: {
      targetKind: MessageThreadTargetKind.TRADE,
      trade: {
        externalItemId: auctionId,
        urlId: auctionId,
        externalVariantId: auctionId,
        externalSaleId,
      },
    },
    isTradeEnded: false,
    itemName,
    arrivalText,
    arrivedAt,
    isTimedBySale: true,
    pageUrl: tradeNaviEntranceUrlOf(auctionId, externalSaleId),
    productPhotoUrl: productPhotoUrlOf(objectAt(item, 'image')?.url),
    partnerName: null,
    soldPrice: tradeSoldPriceOf(item.price),
  };
  return { arrivals: [arrival], notices: [] };
}

function severalWinnersNotice(
  auctionId: string,
  itemName: string | null,
  arrivedAt: Date,
): PlatformNotice {
  return {
    externalNoticeId: `${auctionId}:SEVERAL_WINNERS`,
    title: '複数の落札者がいる取引です',
    bodyText: `${itemName === null ? '' : `「${itemName}」は、`}${SEVERAL_WINNERS_SENTENCE}`,
    arrivedAt,
    isActionAskedOnPlatform: false,
    pageUrl: `${marketplaceOrigins().yahooAuction}/my/closed?hasWinner=true`,
  };
}
