import type {
  InboxView,
  InboxViewingPort,
  TradingListFacts,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { RakumaPlatformMessagesErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import {
  listPageRequestOf,
  readRakumaTradingListFacts,
} from '#executor/platforms/rakuma/readings/rakumaListPages.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  FIRST_TRADE_NOTIFICATION_POSITION,
  readRakumaTradeNotificationPage,
  tradeNotificationRequestOf,
} from './rakumaTradeNotifications.ts';

export class RakumaInboxViewing implements InboxViewingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxView(pagePosition: string | null): Promise<PlatformCallOutcome<InboxView>> {
    const position = pagePosition ?? FIRST_TRADE_NOTIFICATION_POSITION;
    if (!/^\d+$/.test(position)) {
      throw new CallerMistakeError(
        RakumaPlatformMessagesErrorNumber.INBOX_VIEW_POSITION_NOT_CLICK_VALUE,
        { nextPagePosition: position },
      );
    }
    return sendAndRead(this.#session, tradeNotificationRequestOf(position), (bodyText) =>
      readRakumaTradeNotificationPage(bodyText, position),
    );
  }

  readTradingListFacts(): Promise<PlatformCallOutcome<TradingListFacts>> {
    const request = listPageRequestOf(RakumaEndpoint.TRADING_LIST, 1);
    return sendAndRead(this.#session, request, readRakumaTradingListFacts);
  }
}
