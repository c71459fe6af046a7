import type {
  MessagedTrade,
  OpenedTradeMessageForm,
  SentMessage,
  TradeMessagePort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  objectAt,
  readTradeNaviMessageFormFields,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  TRADE_MESSAGE_TIMEOUT_MILLISECONDS,
  TRADE_NAVI_PAGE_TIMEOUT_MILLISECONDS,
  tradeMessagePostRequest,
  tradeNaviPageRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';

export class YahooAuctionTradeMessage implements TradeMessagePort {
  readonly formOpeningTimeoutMilliseconds = TRADE_NAVI_PAGE_TIMEOUT_MILLISECONDS;
  readonly sendingTimeoutMilliseconds = TRADE_MESSAGE_TIMEOUT_MILLISECONDS;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  openTradeMessageForm(trade: MessagedTrade): Promise<PlatformCallOutcome<OpenedTradeMessageForm>> {
    const { externalItemId, externalSaleId } = trade;
    const request = tradeNaviPageRequest(externalItemId, externalSaleId);
    return sendAndRead(this.#session, request, ({ bodyText, finalUrl }) => {
      const form = readTradeNaviMessageFormFields(bodyText);
      const isOfTrade =
        form?.auctionId === externalItemId &&
        (externalSaleId === null || form.orderId === externalSaleId);
      return isOfTrade ? { trade, formFieldTexts: { ...form, tradeNaviUrl: finalUrl } } : null;
    });
  }

  sendTradeMessage(
    { formFieldTexts }: OpenedTradeMessageForm,
    messageText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<SentMessage>> {
    const { auctionId = '', crumb = '', orderId = '', tradeNaviUrl = '' } = formFieldTexts;
    const request = tradeMessagePostRequest(
      { body: messageText, auctionId, orderId },
      { crumb, tradeNaviUrl },
    );
    return sendAndRead(this.#session, { ...request, isStillToSend }, ({ bodyText, httpStatus }) =>
      httpStatus === 201 && hasOwnMessage(bodyText) ? { externalMessageId: null } : null,
    );
  }
}

function hasOwnMessage(bodyText: string): boolean {
  return listOf(jsonObjectOf(bodyText)?.messages)
    .flatMap((day) => listOf(objectAt(day)?.dailyMessages))
    .some((message) => objectAt(message)?.isOwn === true);
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
