import type {
  MessagedTrade,
  OpenedTradeMessageForm,
  SentMessage,
  TradeMessagePort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { isMessageBodySendable } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { generalTriageOf } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { callPlatform, readingOf } from '#executor/platforms/platformCall.ts';
import { RakumaTradeMessageErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import { TRADE_URL_ID_PATTERN } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import {
  RAKUMA_RESPONSE_TRIAGE_TABLE,
  RakumaEndpoint,
} from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { RakumaTradeCommentPosting } from './rakumaTradeCommentPosting.ts';
import {
  isTradeMessageFormShown,
  TRADE_PAGE_READING_TIMEOUT_MILLISECONDS,
  tradePageRequestOf,
} from './rakumaTradePage.ts';

/** In UTF-16 code units. The page's field has this limit, but doesn't cut what a script sets. */
const MESSAGE_LENGTH_LIMIT = 250;

type CommentPosting = Pick<RakumaTradeCommentPosting, 'postTradeComment'> & {
  readonly postingTimeoutMilliseconds: number;
};

export class RakumaTradeMessage implements TradeMessagePort {
  readonly formOpeningTimeoutMilliseconds = TRADE_PAGE_READING_TIMEOUT_MILLISECONDS;
  readonly sendingTimeoutMilliseconds: number;
  readonly #session: PlatformSession;
  readonly #commentPosting: CommentPosting;

  constructor(session: PlatformSession, commentPosting: CommentPosting) {
    this.#session = session;
    this.#commentPosting = commentPosting;
    this.sendingTimeoutMilliseconds = commentPosting.postingTimeoutMilliseconds;
  }

  async openTradeMessageForm(
    trade: MessagedTrade,
  ): Promise<PlatformCallOutcome<OpenedTradeMessageForm>> {
    const { urlId } = trade;
    if (!TRADE_URL_ID_PATTERN.test(urlId)) {
      throw new CallerMistakeError(RakumaTradeMessageErrorNumber.TRADE_URL_ID_NOT_HASH, { urlId });
    }
    const request = {
      ...tradePageRequestOf(urlId),
      endpoint: RakumaEndpoint.TRADE_MESSAGE_FORM_PAGE,
    };
    return callPlatform(this.#session, request, RAKUMA_RESPONSE_TRIAGE_TABLE, (response) =>
      readingOf(isTradeMessageFormShown(response) ? { trade, formFieldTexts: {} } : null),
    );
  }

  async sendTradeMessage(
    { trade }: OpenedTradeMessageForm,
    messageText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<SentMessage>> {
    const { MESSAGE_BODY_EMPTY, MESSAGE_BODY_TOO_LONG } = RakumaTradeMessageErrorNumber;
    if (!isMessageBodySendable(messageText)) return refusedFor(MESSAGE_BODY_EMPTY);
    if (messageText.length > MESSAGE_LENGTH_LIMIT) return refusedFor(MESSAGE_BODY_TOO_LONG);
    return this.#commentPosting.postTradeComment(trade.urlId, messageText, isStillToSend);
  }
}

function refusedFor(entry: { readonly number: string }): PlatformCallOutcome<SentMessage> {
  const { CONTENT_REJECTED } = PlatformResponseMeaning;
  return { isSucceeded: false, triage: generalTriageOf(CONTENT_REJECTED, entry) };
}
