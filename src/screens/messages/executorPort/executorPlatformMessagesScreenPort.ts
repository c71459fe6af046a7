import {
  type MessageThreadTarget,
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';
import {
  type PlatformInboxesReading,
  type PlatformInboxPageReading,
  platformInboxesReadingOf,
  platformInboxPageReadingOf,
  sendingAcceptanceOutcomeOf,
  sendingStateAfterAcceptanceOf,
  type ThreadReadingOnScreen,
  type TradeMessageSendingOutcome,
  TradeMessageSendingOutcomeKind,
  tradeMessageThreadReadingOf,
} from './executorAnswerReadings.ts';

/** How often the state of one reply is read before its end stays open. */
export const TRADE_MESSAGE_SENDING_READING_LIMIT = 150;

/** Reads the marketplaces' messages and answers them through the executor. No operation rejects. */
export class ExecutorPlatformMessagesScreenPort {
  readonly #requestSending: ExecutorRequestSending;
  readonly #sendingStateRereading: { readonly waitBeforeRereading: () => Promise<void> };

  constructor(ports: {
    readonly requestSending: ExecutorRequestSending;
    readonly sendingStateRereading: { readonly waitBeforeRereading: () => Promise<void> };
  }) {
    this.#requestSending = ports.requestSending;
    this.#sendingStateRereading = ports.sendingStateRereading;
  }

  readonly readPlatformInboxes = async (): Promise<PlatformInboxesReading> =>
    platformInboxesReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_PLATFORM_INBOXES,
      }),
    );

  readonly readPlatformInboxPage = async (
    platformAccountId: number,
    nextPagePosition: string,
  ): Promise<PlatformInboxPageReading> =>
    platformInboxPageReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_PLATFORM_INBOX_PAGE,
        platformAccountId,
        nextPagePosition,
      }),
    );

  readonly readTradeMessageThread = async (
    platformAccountId: number,
    threadTarget: MessageThreadTarget,
    platformName: string,
  ): Promise<ThreadReadingOnScreen> =>
    tradeMessageThreadReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_TRADE_MESSAGE_THREAD,
        platformAccountId,
        threadTarget,
      }),
      platformName,
    );

  /** The executor sends a text only once per sending id, however often it is asked. */
  readonly sendTradeMessage = async (
    platformAccountId: number,
    threadTarget: MessageThreadTarget,
    messageBody: string,
    sendingId: string,
  ): Promise<TradeMessageSendingOutcome> =>
    sendingAcceptanceOutcomeOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.SEND_TRADE_MESSAGE,
        platformAccountId,
        threadTarget,
        messageBody,
        sendingId,
      }),
    ) ?? {
      kind: TradeMessageSendingOutcomeKind.SENDING_STATE,
      sendingState: await this.readUntilFinished(sendingId),
    };

  readonly readUntilFinished = async (sendingId: string): Promise<TradeMessageSendingState> => {
    for (let readingCount = 1; ; readingCount += 1) {
      const state = await this.readSendingState(sendingId);
      const isWaiting = state.kind === TradeMessageSendingStateKind.WAITING;
      if (!isWaiting || readingCount === TRADE_MESSAGE_SENDING_READING_LIMIT) return state;
      await this.#sendingStateRereading.waitBeforeRereading();
    }
  };

  readonly readSendingState = async (sendingId: string): Promise<TradeMessageSendingState> =>
    sendingStateAfterAcceptanceOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_TRADE_MESSAGE_SENDING,
        sendingId,
      }),
    );
}
