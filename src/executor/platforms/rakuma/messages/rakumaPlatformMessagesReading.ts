import type {
  MessagedTrade,
  MessageThread,
  TradeMessageThreadReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { outcomeOfExchange, readingOf } from '#executor/platforms/platformCall.ts';
import { RakumaPlatformMessagesErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import { TRADE_URL_ID_PATTERN } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { RakumaInboxViewing } from './rakumaInboxViewing.ts';
import { readRakumaTradePage, tradePageRequestOf } from './rakumaTradePage.ts';

export class RakumaTradeMessageThreadReading implements TradeMessageThreadReadingPort {
  readonly hasProductPhotoInThread = true;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readTradeMessageThread(
    { urlId }: MessagedTrade,
    sellerExternalAccountId: string,
  ): Promise<PlatformCallOutcome<MessageThread>> {
    const { SELLER_ACCOUNT_ID_EMPTY, TRADE_URL_ID_NOT_HASH } = RakumaPlatformMessagesErrorNumber;
    if (!TRADE_URL_ID_PATTERN.test(urlId)) {
      throw new CallerMistakeError(TRADE_URL_ID_NOT_HASH, { urlId });
    }
    if (sellerExternalAccountId === '') throw new CallerMistakeError(SELLER_ACCOUNT_ID_EMPTY, {});
    const request = tradePageRequestOf(urlId);
    const exchange = await this.#session.sendRequest(request);
    // A trade page that is gone says so with a status of its own.
    const thread =
      exchange.isReceived && readRakumaTradePage(exchange.response, sellerExternalAccountId);
    return thread
      ? { isSucceeded: true, succeededValue: thread }
      : outcomeOfExchange(request, exchange, RAKUMA_RESPONSE_TRIAGE_TABLE, () =>
          readingOf<MessageThread>(null),
        );
  }
}

export class RakumaPlatformMessagesReading {
  readonly inboxViewing: RakumaInboxViewing;
  readonly tradeMessageThreadReading: RakumaTradeMessageThreadReading;

  constructor(session: PlatformSession) {
    this.inboxViewing = new RakumaInboxViewing(session);
    this.tradeMessageThreadReading = new RakumaTradeMessageThreadReading(session);
  }
}
