import type { SentMessage } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  BODY_READ_ONCE_OF,
  DOES_PAGE_TAKE_BODY_READ_ONCE,
} from '#executor/platformSessions/pages/bodySentOnce.ts';
import {
  PageReadingFailedCheck,
  readPageExecution,
} from '#executor/platformSessions/pages/pageExecutionReading.ts';
import { pageScriptOf } from '#executor/platformSessions/pages/pageScript.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import {
  type PlatformRequest,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { triageUnreadOpenedPage } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import {
  generalTriageOf,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { RakumaTradeMessageErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';

import {
  RAKUMA_LOGIN_PAGE_PATH_PATTERN,
  tradePageUrlOf,
} from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RAKUMA_TRADE_MESSAGES_HIDDEN_ERROR_NUMBER } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';

/** The last step that the script in the trade page reached. */
export enum RakumaTradeCommentPostingStep {
  LOGIN_PAGE = 'LOGIN_PAGE',
  MESSAGES_HIDDEN = 'MESSAGES_HIDDEN',
  FORM_ABSENT = 'FORM_ABSENT',
  TRADE_MESSAGE_ADDED = 'TRADE_MESSAGE_ADDED',
  /** The button was pressed, and the message may have been sent. */
  NOT_OBSERVED = 'NOT_OBSERVED',
}

const POSTING_TIMINGS = {
  settleMilliseconds: 600,
  observationIntervalMilliseconds: 300,
  observationCount: 25,
};

/** Has the trade page itself send a message: presses its button once and watches for the new row. */
export class RakumaTradeCommentPosting {
  readonly postingTimeoutMilliseconds = 40_000;
  readonly #execution: PlatformPageExecution;

  constructor(execution: PlatformPageExecution) {
    this.#execution = execution;
  }

  async postTradeComment(
    tradeUrlId: string,
    commentText: string,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PlatformCallOutcome<SentMessage>> {
    const url = tradePageUrlOf(tradeUrlId);
    const script = {
      platformKey: 'RAKUMA',
      url,
      code: tradeCommentPostingCodeOf(commentText),
      timeoutMs: 20_000,
      forceReload: true,
    };
    const outcome = await this.#execution.executePage(script, isStillToSend);
    const reading = readPageExecution(
      outcome,
      () => triageResponseNotReceived(ResponseNotReceivedReason.CONNECTION_FAILED),
      url,
    );
    if (!reading.isEvaluated) return { isSucceeded: false, triage: reading.triage };
    const told = jsonObjectOf(reading.evaluated)?.postingStep;
    const step = Object.values(RakumaTradeCommentPostingStep).find((known) => known === told);
    return step
      ? commentPostingOutcomeOf(step)
      : {
          isSucceeded: false,
          triage: triageUnreadOpenedPage(url, PageReadingFailedCheck.ANSWER_NOT_JSON),
        };
  }
}

export function commentPostingOutcomeOf(
  step: RakumaTradeCommentPostingStep,
): PlatformCallOutcome<SentMessage> {
  const { AUTHENTICATION, LISTING_STATE_CHANGED, UNKNOWN } = PlatformResponseMeaning;
  const { COMMENT_FORM_ABSENT, COMMENT_POSTING_NOT_OBSERVED, LOGIN_PAGE_REACHED } =
    RakumaTradeMessageErrorNumber;
  const failed = (meaning: PlatformResponseMeaning, entry: { readonly number: string }) => ({
    isSucceeded: false as const,
    triage: generalTriageOf(meaning, entry),
  });
  switch (step) {
    case RakumaTradeCommentPostingStep.TRADE_MESSAGE_ADDED:
      return { isSucceeded: true, succeededValue: { externalMessageId: null } };
    case RakumaTradeCommentPostingStep.LOGIN_PAGE:
      return failed(AUTHENTICATION, LOGIN_PAGE_REACHED);
    case RakumaTradeCommentPostingStep.MESSAGES_HIDDEN:
      return failed(LISTING_STATE_CHANGED, { number: RAKUMA_TRADE_MESSAGES_HIDDEN_ERROR_NUMBER });
    case RakumaTradeCommentPostingStep.FORM_ABSENT:
      return failed(LISTING_STATE_CHANGED, COMMENT_FORM_ABSENT);
    case RakumaTradeCommentPostingStep.NOT_OBSERVED:
      return failed(UNKNOWN, COMMENT_POSTING_NOT_OBSERVED);
  }
}

export function tradeCommentPostingCodeOf(commentText: string, timings = POSTING_TIMINGS): string {
  const loginPagePath = RAKUMA_LOGIN_PAGE_PATH_PATTERN.source;
  return pageScriptOf(POST_COMMENT_IN_PAGE, { commentText, loginPagePath, ...timings });
}

const POST_COMMENT_IN_PAGE = `
async ({
  commentText, loginPagePath, settleMilliseconds, observationIntervalMilliseconds, observationCount,
}) => {
  const answer = (postingStep) => JSON.stringify({ postingStep });
  const wait = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds));
  const countRows = () => document.getElementsByClassName('comment-row').length;
  if (new RegExp(loginPagePath).test(location.pathname)) return answer('LOGIN_PAGE');
  const field = document.querySelector('textarea#order-comment');
  const button = document.getElementById('comment-btn');
  if (!field || !button) {
    const isHidden = document.body.textContent.includes('取引メッセージを非公開にしました。');
    return answer(isHidden ? 'MESSAGES_HIDDEN' : 'FORM_ABSENT');
  }
  // The page's own scripts watch the field's value, and see only what its own setter sets.
  const { set } = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value');
  set.call(field, commentText);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.dispatchEvent(new Event('change', { bubbles: true }));
  await wait(settleMilliseconds);
  const rowCount = countRows();
  // The page itself sends the message, and would send it so that it may arrive twice.
  const { fetch } = window;
  const bodyReadOnceOf = ${BODY_READ_ONCE_OF};
  const fetchOnce = async (...inputs) => {
    const request = new Request(...inputs);
    // Another site may not take a body that is read only once.
    const isOwnSite = new URL(request.url).origin === location.origin;
    if (request.method !== 'POST' || !isOwnSite) return fetch(request);
    const body = bodyReadOnceOf(new Uint8Array(await request.arrayBuffer()));
    return fetch(new Request(request, { body, duplex: 'half' }));
  };
  if (${DOES_PAGE_TAKE_BODY_READ_ONCE}) window.fetch = fetchOnce;
  button.click();
  let isAdded = false;
  for (let look = 0; look < observationCount && !isAdded; look += 1) {
    await wait(observationIntervalMilliseconds);
    isAdded = countRows() > rowCount;
  }
  // The page gets its own fetch back: Selvio's other requests go through this page, too.
  window.fetch = fetch;
  return answer(isAdded ? 'TRADE_MESSAGE_ADDED' : 'NOT_OBSERVED');
}`;
