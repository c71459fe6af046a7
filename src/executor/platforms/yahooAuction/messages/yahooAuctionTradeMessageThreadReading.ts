import type {
  MessagedTrade,
  MessageThread,
  TradeMessageThreadReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooAuctionAdapterErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import {
  objectAt,
  readSellerTradeNaviTop,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import { tradeNaviPageRequest } from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JAPAN_OFFSET_MILLISECONDS } from '#shared/japanDay.ts';

type Message = MessageThread['messages'][number];
/** The page tells no year. */
type DatedMessage = Omit<Message, 'sentAt'> & { readonly sentAtInYear: (year: number) => Date };

const DAY_MILLISECONDS = 86_400_000;

export class YahooAuctionTradeMessageThreadReading implements TradeMessageThreadReadingPort {
  readonly hasProductPhotoInThread = false;
  readonly #session: PlatformSession;
  readonly #clock: { readonly now: () => Date };

  constructor(session: PlatformSession, clock: { readonly now: () => Date }) {
    this.#session = session;
    this.#clock = clock;
  }

  async readTradeMessageThread({
    externalItemId,
    externalSaleId,
  }: MessagedTrade): Promise<PlatformCallOutcome<MessageThread>> {
    if (externalItemId === '') {
      throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.TRADE_AUCTION_ID_EMPTY, {});
    }
    const now = this.#clock.now();
    const request = tradeNaviPageRequest(externalItemId, externalSaleId);
    return sendAndRead(this.#session, request, ({ bodyText }) =>
      readTradeNaviThread(bodyText, externalItemId, now),
    );
  }
}

function readTradeNaviThread(pageText: string, auctionId: string, now: Date): MessageThread | null {
  const top = readSellerTradeNaviTop(pageText);
  const days = objectAt(top, 'message')?.messages;
  if (top?.auctionId !== auctionId || !Array.isArray(days)) return null;
  const messages: DatedMessage[] = [];
  for (const day of days) {
    const { date, dailyMessages } = objectAt(day) ?? {};
    if (!Array.isArray(dailyMessages)) return null;
    for (const value of dailyMessages) {
      const message = datedMessageOf(auctionId, date, objectAt(value));
      if (!message) return null;
      messages.push(message);
    }
  }
  const partner = objectAt(top, 'item', 'user');
  return {
    availability: TradeMessageThreadAvailability.SHOWN,
    messages: withYears(messages, now),
    platformNoticeText: null,
    productPhotoUrl: null,
    partnerName: partner?.type === 'buyer' ? nonEmptyTextOf(partner.name) : null,
    productName: null,
    soldPrice: null,
  };
}

function datedMessageOf(
  auctionId: string,
  date: unknown,
  message: JsonObject | null,
): DatedMessage | null {
  if (typeof date !== 'string' || typeof message?.time !== 'string') return null;
  const { body, isOwn, name, time } = message;
  const [, month = 0, day = 0] = /^(\d{1,2})月(\d{1,2})日$/.exec(date)?.map(Number) ?? [];
  const [, hour = 24, minute = 60] = /^(\d{1,2}):(\d{2})$/.exec(time)?.map(Number) ?? [];
  const isDay = month >= 1 && month <= 12 && day >= 1 && day <= 31;
  if (!isDay || hour > 23 || minute > 59) return null;
  if (typeof body !== 'string' || typeof isOwn !== 'boolean') return null;
  return {
    externalMessageId: `${auctionId}:${date}:${time}`,
    body: body.replace(/\r\n?/g, '\n'),
    isSentBySeller: isOwn,
    senderName: nonEmptyTextOf(name),
    sentAtInYear: (year) =>
      new Date(Date.UTC(year, month - 1, day, hour, minute) - JAPAN_OFFSET_MILLISECONDS),
  };
}

/** From the last message back, each one is the latest that its day allows before the next one. */
function withYears(messages: readonly DatedMessage[], now: Date): readonly Message[] {
  let latest = new Date(now.getTime() + DAY_MILLISECONDS);
  return messages
    .toReversed()
    .map(({ sentAtInYear, ...message }) => {
      const year = new Date(latest.getTime() + JAPAN_OFFSET_MILLISECONDS).getUTCFullYear();
      const sentAt = sentAtInYear(year);
      latest = sentAt > latest ? sentAtInYear(year - 1) : sentAt;
      return { ...message, sentAt: latest };
    })
    .toReversed();
}
