import type {
  InboxView,
  InboxViewingPort,
  MessagedTrade,
  MessageThread,
  OpenedTradeMessageForm,
  SentMessage,
  TradeMessagePort,
  TradeMessageThreadReadingPort,
  TradingListFacts,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariPlatformMessagesErrorNumber } from '#executor/platforms/mercari/errors/mercariPlatformMessagesErrorNumber.ts';
import { mercariSalesListQuery } from '#executor/platforms/mercari/readings/mercariListPositions.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_TIMEOUT_MILLISECONDS,
  MercariEndpoint,
  mercariFormRequest,
  mercariJsonReadingRequest,
  mercariProfileRequest,
  mercariReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { readMercariSessionAccount } from '#executor/platforms/mercari/requests/mercariSessionAccount.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  MERCARI_TODO_LIST_PAGE_SIZE,
  readMercariInboxView,
  readMercariTradeMessageThread,
  readMercariTradingListFacts,
} from './mercariMessageRecords.ts';

export class MercariPlatformMessagesReading {
  readonly inboxViewing: MercariInboxViewing;
  readonly tradeMessageThreadReading: MercariTradeMessageThreadReading;

  constructor(session: PlatformSession) {
    this.inboxViewing = new MercariInboxViewing(session);
    this.tradeMessageThreadReading = new MercariTradeMessageThreadReading(session);
  }
}

export class MercariInboxViewing implements InboxViewingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxView(pagePosition: string | null): Promise<PlatformCallOutcome<InboxView>> {
    if (pagePosition === '') {
      throw new CallerMistakeError(MercariPlatformMessagesErrorNumber.INBOX_VIEW_POSITION_EMPTY);
    }
    const request = mercariJsonReadingRequest(MercariEndpoint.TODO_LIST, {
      pageSize: MERCARI_TODO_LIST_PAGE_SIZE,
      ...(pagePosition !== null && { pageToken: pagePosition }),
    });
    return callMercari(this.#session, request, readMercariInboxView);
  }

  async readTradingListFacts(): Promise<PlatformCallOutcome<TradingListFacts>> {
    const profile = await callMercari(
      this.#session,
      mercariProfileRequest(),
      readMercariSessionAccount,
    );
    if (!profile.isSucceeded) return profile;
    const sellerId = profile.succeededValue.externalAccountId;
    const request = mercariReadingRequest(
      MercariEndpoint.OWN_LISTINGS,
      mercariSalesListQuery(SalesListKind.ACTIVE, { sellerId, maxPagerId: null }),
    );
    return callMercari(this.#session, request, readMercariTradingListFacts);
  }
}

export class MercariTradeMessageThreadReading implements TradeMessageThreadReadingPort {
  readonly hasProductPhotoInThread = false;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readTradeMessageThread(
    { externalItemId }: Pick<MessagedTrade, 'externalItemId'>,
    sellerExternalAccountId: string,
  ): Promise<PlatformCallOutcome<MessageThread>> {
    if (externalItemId === '') {
      throw new CallerMistakeError(MercariPlatformMessagesErrorNumber.TRADE_ITEM_ID_EMPTY);
    }
    if (sellerExternalAccountId === '') {
      throw new CallerMistakeError(MercariPlatformMessagesErrorNumber.SELLER_ACCOUNT_ID_EMPTY);
    }
    const request = mercariReadingRequest(
      MercariEndpoint.TRANSACTION_MESSAGES_GET,
      `item_id=${encodeURIComponent(externalItemId)}`,
    );
    return callMercari(this.#session, request, (body) =>
      readMercariTradeMessageThread(body, sellerExternalAccountId),
    );
  }
}

export class MercariTradeMessage implements TradeMessagePort {
  readonly formOpeningTimeoutMilliseconds = 0;
  readonly sendingTimeoutMilliseconds = MERCARI_TIMEOUT_MILLISECONDS.TRADE_MESSAGE;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  /** Mercari has no form to open first. */
  async openTradeMessageForm(
    trade: MessagedTrade,
  ): Promise<PlatformCallOutcome<OpenedTradeMessageForm>> {
    return { isSucceeded: true, succeededValue: { trade, formFieldTexts: {} } };
  }

  async sendTradeMessage(
    { trade }: Pick<OpenedTradeMessageForm, 'trade'>,
    messageText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<SentMessage>> {
    const request = mercariFormRequest(
      MercariEndpoint.TRANSACTION_MESSAGE_POST,
      [
        { fieldName: 'item_id', fieldText: trade.externalItemId },
        { fieldName: 'body', fieldText: messageText },
        { fieldName: 'media_ids', fieldText: '[]' },
      ],
      this.sendingTimeoutMilliseconds,
    );
    return callMercari(this.#session, { ...request, isStillToSend }, (body) => {
      if (fieldOf(body, ['result']) !== 'OK') return null;
      const externalMessageId = idTextOf(fieldOf(body, ['data', 'id']));
      return externalMessageId === null ? null : { externalMessageId };
    });
  }
}
