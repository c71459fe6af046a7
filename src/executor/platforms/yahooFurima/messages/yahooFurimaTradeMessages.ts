import type {
  MessagedTrade,
  MessageThread,
  OpenedTradeMessageForm,
  SentMessage,
  TradeMessagePort,
  TradeMessageThreadReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooFurimaPlatformMessagesErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';

import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  tradeMessageSendingRequest,
  tradePageRequest,
  YAHOO_FURIMA_TIMEOUT_MILLISECONDS,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  readTradeFormFieldTexts,
  readYahooFurimaTradeMessageThread,
  TradeFormField,
} from './yahooFurimaTradePage.ts';

export class YahooFurimaTradeMessageThreadReading implements TradeMessageThreadReadingPort {
  readonly hasProductPhotoInThread = false;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readTradeMessageThread(
    { externalItemId }: MessagedTrade,
    sellerExternalAccountId: string,
  ): Promise<PlatformCallOutcome<MessageThread>> {
    const { SELLER_ACCOUNT_ID_EMPTY, TRADE_ITEM_ID_EMPTY } = YahooFurimaPlatformMessagesErrorNumber;
    if (externalItemId === '') throw new CallerMistakeError(TRADE_ITEM_ID_EMPTY, {});
    if (sellerExternalAccountId === '') throw new CallerMistakeError(SELLER_ACCOUNT_ID_EMPTY, {});
    return sendAndRead(this.#session, tradePageRequest(externalItemId), ({ bodyText }) =>
      readYahooFurimaTradeMessageThread(bodyText, sellerExternalAccountId),
    );
  }
}

export class YahooFurimaTradeMessage implements TradeMessagePort {
  readonly formOpeningTimeoutMilliseconds = YAHOO_FURIMA_TIMEOUT_MILLISECONDS;
  readonly sendingTimeoutMilliseconds = YAHOO_FURIMA_TIMEOUT_MILLISECONDS;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  openTradeMessageForm(trade: MessagedTrade): Promise<PlatformCallOutcome<OpenedTradeMessageForm>> {
    return sendAndRead(this.#session, tradePageRequest(trade.externalItemId), (response) => {
      const formFieldTexts = readTradeFormFieldTexts(response);
      return formFieldTexts && { trade, formFieldTexts };
    });
  }

  sendTradeMessage(
    { formFieldTexts, trade }: OpenedTradeMessageForm,
    messageText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<SentMessage>> {
    const textOf = (field: TradeFormField): string => formFieldTexts[field] ?? '';
    const messageBody = {
      sellerId: textOf(TradeFormField.SELLER_ID),
      buyerId: textOf(TradeFormField.BUYER_ID),
      text: messageText,
      itemName: textOf(TradeFormField.ITEM_NAME),
      itemImageUrl: textOf(TradeFormField.ITEM_IMAGE_URL),
      orderId: textOf(TradeFormField.ORDER_ID),
    };
    const request = tradeMessageSendingRequest(
      trade.externalItemId,
      messageBody,
      textOf(TradeFormField.TRADE_CRUMB),
    );
    return sendAndRead(this.#session, { ...request, isStillToSend }, ({ bodyText }) => {
      const body = jsonObjectOf(bodyText);
      const isSent = body && !Object.hasOwn(body, 'error') && Array.isArray(body.thread);
      return isSent ? { externalMessageId: null } : null;
    });
  }
}
