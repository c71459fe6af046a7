import {
  TradeMessageSendingRefusal,
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import { platformFailureGuideOf } from '#screens/catalogue/guides/platformFailureGuide.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  EDITING_REPLY,
  type ReplyStep,
  ReplyStepKind,
  type SentReply,
  UNGUARDED_SENDING_TEXT,
} from '#screens/catalogue/trades/replySteps.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { DeviceErrorNumber } from '#shared/errors/deviceErrorNumber.ts';
import {
  type TradeMessageSendingOutcome,
  TradeMessageSendingOutcomeKind,
} from '../executorPort/executorAnswerReadings.ts';
import { PlatformMessagesScreenErrorNumber } from '../platformMessagesScreenErrorNumber.ts';

/** Nobody knows what became of the reply. */
export const SENDING_PORT_THREW_OUTCOME: TradeMessageSendingOutcome = {
  kind: TradeMessageSendingOutcomeKind.NOT_ANSWERED,
  failureNotice: noticeOfError(ImportScreenErrorNumber.EXECUTOR_ANSWER_NOT_READ),
};

/** What the seller finds in the reply box after a sending. */
export function replyAfterSendingOf(
  outcome: TradeMessageSendingOutcome,
  sending: SentReply,
  platformName: string,
): ReplyStep {
  switch (outcome.kind) {
    case TradeMessageSendingOutcomeKind.NOT_ANSWERED:
      return replyAfterNoAnswer(outcome.failureNotice.errorNumber, sending);
    case TradeMessageSendingOutcomeKind.REFUSED:
      return replyAfterRefusal(outcome, sending, platformName);
    case TradeMessageSendingOutcomeKind.SENDING_STATE:
      return replyAfterState(outcome.sendingState, sending, platformName);
  }
}

export function sentMessageArrivalIdOf(outcome: TradeMessageSendingOutcome): string | null {
  return outcome.kind === TradeMessageSendingOutcomeKind.SENDING_STATE &&
    outcome.sendingState.kind === TradeMessageSendingStateKind.SENT
    ? (outcome.sendingState.sentMessageArrivalId ?? null)
    : null;
}

const UNCERTAIN_TEXT =
  '送信できたか確認できませんでした。フリマの取引の画面で届いたかをご確認ください（同じ文で「送る」を押しても、2 回は送信しません）。届いていないときは、フリマの取引の画面から送ってください。';
const STILL_UNCERTAIN_TEXT =
  '前に送った文が届いたか、まだ確認できません。時間をおいてから、同じ文で「送る」を押してください（2 回は送信しません）。届いていないと分かったときは、フリマの取引の画面から送ってください。';

/** With these errors the request surely reached no executor. */
const EXECUTOR_NOT_REACHED_NUMBERS: ReadonlySet<string> = new Set(
  [
    AssemblyErrorNumber.EXECUTOR_NOT_ASSEMBLED_FOR_REQUEST,
    AssemblyErrorNumber.EXECUTOR_NOT_RUNNING_FOR_REQUEST,
    AssemblyErrorNumber.EXECUTOR_REQUEST_NOT_UNDERSTOOD,
    AssemblyErrorNumber.EXECUTOR_NOT_STARTED_IN_WINDOW,
    DeviceErrorNumber.EXECUTOR_REQUESTER_NOT_MAIN_WINDOW,
    DeviceErrorNumber.EXECUTOR_WINDOW_NOT_OPEN_FOR_REQUEST,
    DeviceErrorNumber.EXECUTOR_REQUEST_NOT_SENT,
  ].map(({ number }) => number),
);

function replyAfterNoAnswer(errorNumber: string, sending: SentReply): ReplyStep {
  if (!EXECUTOR_NOT_REACHED_NUMBERS.has(errorNumber)) {
    return uncertain(sending, { text: UNCERTAIN_TEXT, errorNumber });
  }
  if (sending.isResendOfUncertainSending) {
    return uncertain(sending, { text: STILL_UNCERTAIN_TEXT, errorNumber });
  }
  const isOtherPc = errorNumber === AssemblyErrorNumber.EXECUTOR_NOT_RUNNING_FOR_REQUEST.number;
  return notSent(sending, {
    text: isOtherPc
      ? '送っていません。取引メッセージは、メイン PC の Selvio から送ってください（この PC はメイン PC として動いていません）。'
      : '送っていません。時間をおいてから、再度送信してください。',
    errorNumber,
  });
}

function replyAfterRefusal(
  {
    refusal,
    errorNumber,
  }: Extract<TradeMessageSendingOutcome, { readonly kind: TradeMessageSendingOutcomeKind.REFUSED }>,
  sending: SentReply,
  platformName: string,
): ReplyStep {
  const isRecordUnread = refusal === TradeMessageSendingRefusal.ACCEPTANCE_NOT_KEPT;
  return isRecordUnread && sending.isResendOfUncertainSending
    ? uncertain(sending, { text: STILL_UNCERTAIN_TEXT, errorNumber })
    : notSent(sending, { text: refusalTextOf(refusal, platformName), errorNumber });
}

function refusalTextOf(refusal: TradeMessageSendingRefusal, platformName: string): string {
  switch (refusal) {
    case TradeMessageSendingRefusal.LOGIN_REQUIRED:
      return `${platformName}にログインしてから、再度送信してください。`;
    case TradeMessageSendingRefusal.MESSAGE_BODY_EMPTY:
      return '返すメッセージを入力してください。';
    case TradeMessageSendingRefusal.SENDING_ABSENT:
      return replyOnPlatformTextOf(platformName);
    case TradeMessageSendingRefusal.ACCOUNT_NOT_CONFIRMED:
      return '送っていません。読み直してから、再度送信してください。';
    case TradeMessageSendingRefusal.ACCEPTANCE_NOT_KEPT:
      return '送っていません。この PC に送信の記録を保存できなかったため、送信を止めました。フリマの取引の画面から送ってください。';
  }
}

export function replyOnPlatformTextOf(platformName: string): string {
  return `${platformName}のメッセージは、フリマの画面で返します。`;
}

function replyAfterState(
  state: TradeMessageSendingState,
  sending: SentReply,
  platformName: string,
): ReplyStep {
  switch (state.kind) {
    case TradeMessageSendingStateKind.SENT:
      return EDITING_REPLY;
    case TradeMessageSendingStateKind.WAITING:
      return uncertain(
        sending,
        noticeOfError(PlatformMessagesScreenErrorNumber.TRADE_MESSAGE_SENDING_STILL_WAITING),
      );
    case TradeMessageSendingStateKind.UNKNOWN_SENDING:
      return {
        kind: ReplyStepKind.UNCERTAIN_UNGUARDED,
        draft: sending.messageBody,
        notice: { text: UNGUARDED_SENDING_TEXT, errorNumber: state.errorNumber },
      };
    case TradeMessageSendingStateKind.UNCERTAIN:
      return uncertain(sending, noticeWithInquiryLine(UNCERTAIN_TEXT, state));
    case TradeMessageSendingStateKind.DROPPED:
      return notSent(sending, {
        text: `${platformName}のログインが切れたため送信できませんでした。再ログイン後、もう一度お試しください。`,
        errorNumber: state.errorNumber,
      });
    case TradeMessageSendingStateKind.NOT_SENT:
      return notSent(
        sending,
        noticeWithInquiryLine(
          state.platformMessage === null
            ? (platformFailureGuideOf(state.errorNumber, platformName) ??
                '送信できませんでした。時間をおいてから、再度送信してください。')
            : '送信できませんでした。内容をご確認のうえ、再度送信してください。',
          state,
        ),
      );
  }
}

/** The inquiry line is added where the marketplace itself said something. */
function noticeWithInquiryLine(
  text: string,
  {
    errorNumber,
    platformMessage,
  }: { readonly errorNumber: string; readonly platformMessage: string | null },
): CustomerNotice {
  const isAnswered = platformMessage !== null;
  return {
    text: isAnswered ? `${text}\n${platformFailureInquiryLineOf(errorNumber)}` : text,
    errorNumber,
  };
}

function notSent({ messageBody }: SentReply, notice: CustomerNotice): ReplyStep {
  return { kind: ReplyStepKind.NOT_SENT, draft: messageBody, notice };
}

function uncertain(sending: SentReply, notice: CustomerNotice): ReplyStep {
  return {
    kind: ReplyStepKind.UNCERTAIN,
    draft: sending.messageBody,
    notice,
    uncertainSending: sending,
  };
}
