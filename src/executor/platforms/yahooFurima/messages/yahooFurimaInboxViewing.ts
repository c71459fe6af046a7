import type {
  InboxView,
  InboxViewingPort,
  TradeMessageArrival,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { productPhotoUrlOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { tradeSoldPriceOf } from '#executor/platforms/answerValues/tradeSoldPrice.ts';
import { YahooFurimaPlatformMessagesErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';
import {
  childObjectOf,
  readEach,
  timestampOf,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';
import { offsetOfPagePosition } from '#executor/platforms/yahooFurima/readings/yahooFurimaListOffsets.ts';
import {
  nextSoldListPositionOf,
  soldListBodyOf,
  soldListingOf,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaListReaders.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  soldListPageRequest,
  tradePageRequest,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';

/** The marketplace has no inbox that can be read: its trades in progress stand for one. */
export class YahooFurimaInboxViewing implements InboxViewingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxView(pagePosition: string | null): Promise<PlatformCallOutcome<InboxView>> {
    const offset = offsetOfPagePosition(
      pagePosition,
      YahooFurimaPlatformMessagesErrorNumber.INBOX_VIEW_POSITION_NOT_OFFSET,
    );
    return sendAndRead(this.#session, soldListPageRequest(offset), ({ bodyText }) =>
      readYahooFurimaInboxView(bodyText, offset),
    );
  }
}

export function readYahooFurimaInboxView(bodyText: string, offset: number): InboxView | null {
  const body = soldListBodyOf(bodyText);
  if (!body) return null;
  const itemsInProgress = body.items.filter(
    (item) => soldListingOf(item).tradeState === TradeState.IN_PROGRESS,
  );
  const arrivals = readEach(itemsInProgress, arrivalOf);
  return (
    arrivals && {
      tradeMessageArrivals: arrivals.toSorted(
        (one, other) => other.arrivedAt.getTime() - one.arrivedAt.getTime(),
      ),
      platformNotices: [],
      nextPagePosition: nextSoldListPositionOf(body, offset),
    }
  );
}

function arrivalOf(item: JsonObject): TradeMessageArrival | null {
  const itemId = nonEmptyTextOf(item.id);
  const arrivalText = nonEmptyTextOf(item.tradeStatusMessage);
  const arrivedAt = timestampOf(item.updateTime);
  if (itemId === null || arrivalText === null || !arrivedAt) return null;
  return {
    // Each change of the trade is an arrival of its own.
    externalArrivalId: `${itemId}:${item.updateTime}`,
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
    itemName: nonEmptyTextOf(item.title),
    arrivalText,
    arrivedAt,
    pageUrl: tradePageRequest(itemId).url,
    productPhotoUrl: productPhotoUrlOf(childObjectOf(item, 'image').url),
    partnerName: null,
    soldPrice: tradeSoldPriceOf(item.price),
  };
}
