import {
  PlatformMessagesNotReadReason,
  type TradeMessageSendingRefusal,
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type {
  RelayedInbox,
  RelayedThreadReading,
} from '#executor/requests/platformMessagesRequest.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ExecutorRequestResult } from '#screens/session/executorRequests/executorRequestResult.ts';

type NotRead = { readonly isRead: false; readonly failureNotice: CustomerNotice };

export type PlatformInboxesReading =
  { readonly isRead: true; readonly inboxes: readonly RelayedInbox[] } | NotRead;

/** Also read where the marketplace has failed: `inboxPage` tells that itself. */
export type PlatformInboxPageReading =
  { readonly isRead: true; readonly inboxPage: InboxPage } | NotRead;

export type InboxPage = Pick<RelayedInbox, 'platformAccountId' | 'inboxViewReading'>;

type ReadThread = Extract<RelayedThreadReading, { readonly isRead: true }>;

export type ThreadReadingOnScreen = ({ readonly isRead: true } & ReadThread['read']) | NotRead;

export enum TradeMessageSendingOutcomeKind {
  /** The executor took the reply, and this is how far it came. */
  SENDING_STATE = 'SENDING_STATE',
  REFUSED = 'REFUSED',
  /** The executor may have taken the reply all the same. */
  NOT_ANSWERED = 'NOT_ANSWERED',
}

export type TradeMessageSendingOutcome =
  | {
      readonly kind: TradeMessageSendingOutcomeKind.SENDING_STATE;
      readonly sendingState: TradeMessageSendingState;
    }
  | {
      readonly kind: TradeMessageSendingOutcomeKind.REFUSED;
      readonly refusal: TradeMessageSendingRefusal;
      readonly errorNumber: string;
    }
  | {
      readonly kind: TradeMessageSendingOutcomeKind.NOT_ANSWERED;
      readonly failureNotice: CustomerNotice;
    };

export function executorFailureNoticeOf({ errorNumber }: CustomerNotice): CustomerNotice {
  return {
    text:
      errorNumber === AssemblyErrorNumber.EXECUTOR_NOT_RUNNING_FOR_REQUEST.number
        ? 'メッセージは、メイン PC の Selvio で読めます（この PC はメイン PC として動いていません）。'
        : 'メッセージを読み込めませんでした。時間をおいてから、読み直してください。',
    errorNumber,
  };
}

export function platformInboxesReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_PLATFORM_INBOXES>,
): PlatformInboxesReading {
  return result.isAnswered
    ? { isRead: true, inboxes: result.executorAnswer.platformInboxes }
    : notRead(result);
}

export function platformInboxPageReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_PLATFORM_INBOX_PAGE>,
): PlatformInboxPageReading {
  return result.isAnswered
    ? { isRead: true, inboxPage: result.executorAnswer.platformInboxPage }
    : notRead(result);
}

export function tradeMessageThreadReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_TRADE_MESSAGE_THREAD>,
  platformName: string,
): ThreadReadingOnScreen {
  if (!result.isAnswered) return notRead(result);
  const { tradeMessageThread } = result.executorAnswer;
  return tradeMessageThread.isRead
    ? { isRead: true, ...tradeMessageThread.read }
    : {
        isRead: false,
        failureNotice: {
          text: threadFailureTextOf(tradeMessageThread, platformName),
          errorNumber: tradeMessageThread.errorNumber,
        },
      };
}

/** Null when the executor took the reply. */
export function sendingAcceptanceOutcomeOf(
  result: ExecutorRequestResult<ExecutorRequestKind.SEND_TRADE_MESSAGE>,
): TradeMessageSendingOutcome | null {
  if (!result.isAnswered) {
    return {
      kind: TradeMessageSendingOutcomeKind.NOT_ANSWERED,
      failureNotice: executorFailureNoticeOf(result.failureNotice),
    };
  }
  const { tradeMessageSending } = result.executorAnswer;
  if (tradeMessageSending.isAccepted) return null;
  const { refusal, errorNumber } = tradeMessageSending;
  return { kind: TradeMessageSendingOutcomeKind.REFUSED, refusal, errorNumber };
}

/** After the reply was taken, a state that can't be read leaves its end open. */
export function sendingStateAfterAcceptanceOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_TRADE_MESSAGE_SENDING>,
): TradeMessageSendingState {
  return result.isAnswered
    ? result.executorAnswer.tradeMessageSendingState
    : {
        kind: TradeMessageSendingStateKind.UNCERTAIN,
        errorNumber: result.failureNotice.errorNumber,
        platformMessage: null,
      };
}

function notRead({ failureNotice }: { readonly failureNotice: CustomerNotice }): NotRead {
  return { isRead: false, failureNotice: executorFailureNoticeOf(failureNotice) };
}

function threadFailureTextOf(
  {
    notReadReason,
    errorNumber,
    platformMessage,
  }: Extract<RelayedThreadReading, { readonly isRead: false }>,
  platformName: string,
): string {
  switch (notReadReason) {
    case PlatformMessagesNotReadReason.LOGIN_REQUIRED:
      return `${platformName}にログインしてください。ログインしてから、取引を開き直してください。`;
    case PlatformMessagesNotReadReason.READING_ABSENT:
      return threadOnPlatformTextOf(platformName);
    case PlatformMessagesNotReadReason.ACCOUNT_NOT_CONFIRMED:
      return 'このアカウントをまだ確かめていません。読み直してください。';
    case PlatformMessagesNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED: {
      const text = `${platformName}の取引メッセージを読み込めませんでした。時間をおいてから、取引を開き直してください。`;
      return platformMessage === null
        ? text
        : `${text}\n${platformFailureInquiryLineOf(errorNumber)}`;
    }
  }
}

export function threadOnPlatformTextOf(platformName: string): string {
  return `${platformName}の取引メッセージは、${platformName}の画面でご確認ください。`;
}
