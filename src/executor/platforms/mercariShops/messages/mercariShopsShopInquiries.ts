import type {
  InboxView,
  InboxViewingPort,
  MessageThread,
  SentMessage,
  ShopInquiryReplyPort,
  ShopInquiryThreadReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { MercariShopsInquiryErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsInquiryErrorNumber.ts';
import { readShopId } from '#executor/platforms/mercariShops/readings/shopsProductRequests.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import { idempotencySeedOfShopInquiryReply } from '#executor/platforms/mercariShops/requests/mercariShopsRequestFrame.ts';
import { CallerMistakeError, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import {
  NO_SHOP_INQUIRY_PRODUCT_FACTS,
  readSentShopInquiryReply,
  readShopInquiryInboxView,
  readShopInquiryMessagesPage,
  readShopInquiryProductFacts,
  type ShopInquiryMessagesPage,
  shopInquiryThreadOf,
} from './shopInquiryReaders.ts';
import {
  inquiryMessagesRequest,
  SHOP_INQUIRY_REPLY_TIMEOUT_MILLISECONDS,
  shopInquiriesRequest,
  shopInquiryPageRequest,
  shopInquiryReplyRequest,
} from './shopInquiryRequests.ts';

const MESSAGES_PAGE_LIMIT = 30;

export type ProductFactsNotReadLog = {
  readonly logShopInquiryProductFactsNotRead: (
    notRead: Pick<PlatformTriage, 'errorNumber' | 'platformErrorCode' | 'platformMessage'> & {
      readonly externalInquiryId: string;
    },
  ) => void;
};

export class MercariShopsShopInquiries {
  readonly inboxViewing: MercariShopsInboxViewing;
  readonly shopInquiryThreadReading: MercariShopsShopInquiryThreadReading;
  readonly shopInquiryReply: MercariShopsShopInquiryReply;

  constructor(session: PlatformSession, log: ProductFactsNotReadLog) {
    this.inboxViewing = new MercariShopsInboxViewing(session);
    this.shopInquiryThreadReading = new MercariShopsShopInquiryThreadReading(session, log);
    this.shopInquiryReply = new MercariShopsShopInquiryReply(session);
  }
}

export class MercariShopsInboxViewing implements InboxViewingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readInboxView(pagePosition: string | null): Promise<PlatformCallOutcome<InboxView>> {
    refuseEmpty(pagePosition, MercariShopsInquiryErrorNumber.INBOX_VIEW_POSITION_EMPTY);
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    return callMercariShops(
      this.#session,
      shopInquiriesRequest(shopId.succeededValue, pagePosition),
      (bodyText) => readShopInquiryInboxView(bodyText, shopId.succeededValue),
    );
  }
}

export class MercariShopsShopInquiryThreadReading implements ShopInquiryThreadReadingPort {
  readonly hasProductPhotoInThread = true;
  readonly #session: PlatformSession;
  readonly #log: ProductFactsNotReadLog;

  constructor(session: PlatformSession, log: ProductFactsNotReadLog) {
    this.#session = session;
    this.#log = log;
  }

  async readShopInquiryThread(
    externalInquiryId: string,
  ): Promise<PlatformCallOutcome<MessageThread>> {
    refuseEmpty(externalInquiryId, MercariShopsInquiryErrorNumber.INQUIRY_ID_EMPTY);
    const messages: ShopInquiryMessagesPage['messages'][number][] = [];
    let position: string | null = null;
    for (let pageCount = 0; pageCount < MESSAGES_PAGE_LIMIT; pageCount += 1) {
      const page: PlatformCallOutcome<ShopInquiryMessagesPage> = await callMercariShops(
        this.#session,
        inquiryMessagesRequest(externalInquiryId, position),
        (bodyText) => readShopInquiryMessagesPage(bodyText, externalInquiryId),
      );
      if (!page.isSucceeded) return page;
      messages.push(...page.succeededValue.messages);
      position = page.succeededValue.nextPagePosition;
      if (position === null) break;
    }
    const productFacts = await this.#readProductFacts(externalInquiryId);
    return { isSucceeded: true, succeededValue: shopInquiryThreadOf(messages, productFacts) };
  }

  /** The messages are shown without the product's facts, too. */
  async #readProductFacts(externalInquiryId: string) {
    const productFacts = await callMercariShops(
      this.#session,
      shopInquiryPageRequest(externalInquiryId),
      readShopInquiryProductFacts,
    );
    if (productFacts.isSucceeded) return productFacts.succeededValue;
    const { errorNumber, platformErrorCode, platformMessage } = productFacts.triage;
    this.#log.logShopInquiryProductFactsNotRead({
      externalInquiryId,
      errorNumber,
      platformErrorCode,
      platformMessage,
    });
    return NO_SHOP_INQUIRY_PRODUCT_FACTS;
  }
}

export class MercariShopsShopInquiryReply implements ShopInquiryReplyPort {
  readonly sendingTimeoutMilliseconds = SHOP_INQUIRY_REPLY_TIMEOUT_MILLISECONDS;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async sendShopInquiryReply(
    externalInquiryId: string,
    messageText: string,
    sendingId: string,
  ): Promise<PlatformCallOutcome<SentMessage>> {
    refuseEmpty(externalInquiryId, MercariShopsInquiryErrorNumber.INQUIRY_ID_EMPTY);
    refuseEmpty(sendingId, MercariShopsInquiryErrorNumber.REPLY_SENDING_ID_EMPTY);
    const request = shopInquiryReplyRequest(
      externalInquiryId,
      messageText,
      idempotencySeedOfShopInquiryReply(sendingId),
    );
    return callMercariShops(this.#session, request, (bodyText) => {
      const externalMessageId = readSentShopInquiryReply(bodyText, externalInquiryId);
      return externalMessageId === null ? null : { externalMessageId };
    });
  }
}

function refuseEmpty(value: string | null, errorNumber: ErrorNumberEntry): void {
  if (value === '') throw new CallerMistakeError(errorNumber, {});
}
