import { errorNumberOfFailure } from '#executor/jobs/appMetrics/appMetric.ts';
import type { JobExecutorStartOutcome } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { SettlementImportStatusKind } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  EXECUTOR_REQUEST_REFUSAL_ERRORS,
  type ExecutorRequest,
  type ExecutorRequestAnswer,
  ExecutorRequestKind,
  ExecutorRequestRefusal,
  executorRequestOf,
  type RefusedExecutorRequest,
} from '#executor/requests/executorRequestPolicy.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import { EXECUTOR_REQUEST_TIMEOUT_MILLISECONDS } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { SERVER_READ_BY_SCREEN_REREAD_TRIGGER_KIND } from '../screenRereadTriggers.ts';
import type { AnswersByKind, AskedExecutor } from './executorRequestAnswers.ts';
import { LISTING_READING_ANSWERS } from './listingReadingAnswers.ts';
import { MARKET_RESEARCH_ANSWERS } from './marketResearchAnswers.ts';
import { PLATFORM_MESSAGES_ANSWERS } from './platformMessagesAnswers.ts';
import { PUBLIC_COMMENTS_ANSWERS } from './publicCommentsAnswers.ts';

/** Why there is no executor to answer with. */
export enum ExecutorAbsence {
  /** The window is still trying. */
  NOT_ASSEMBLED_YET = 'NOT_ASSEMBLED_YET',
  /** The window won't try. */
  NOT_STARTED_IN_WINDOW = 'NOT_STARTED_IN_WINDOW',
}

const REFUSAL_BY_ABSENCE: Readonly<Record<ExecutorAbsence, ExecutorRequestRefusal>> = {
  NOT_ASSEMBLED_YET: ExecutorRequestRefusal.EXECUTOR_NOT_ASSEMBLED,
  NOT_STARTED_IN_WINDOW: ExecutorRequestRefusal.EXECUTOR_NOT_STARTED_IN_WINDOW,
};

type ExecutorRequestAnsweringPorts = {
  readonly readExecutor: () => ExecutorAbsence | AskedExecutor;
  /** Ends once the window's present attempt to assemble an executor has ended. */
  readonly untilAttemptEnds: () => Promise<void>;
  readonly delayTimer: JobExecutorPorts['delayTimer'];
  readonly requestReceiving: {
    readonly onExecutorRequest: (handler: (requestId: number, request: unknown) => void) => Removal;
    readonly answerExecutorRequest: (requestId: number, answer: unknown) => Promise<void>;
  };
  readonly requestLogs: {
    readonly logExecutorRequestFailure: (failure: unknown) => void;
    readonly logExecutorStartOutcome: (outcome: JobExecutorStartOutcome) => void;
  };
  readonly requestFailureCounting: {
    readonly countExecutorRequestFailure: (
      requestKind: ExecutorRequestKind,
      errorNumber: string | null,
    ) => void;
  };
};

/** A report that the executor only takes note of has an answer without fields. */
const ANSWERS: AnswersByKind<ExecutorRequestKind> = {
  ...LISTING_READING_ANSWERS,
  ...MARKET_RESEARCH_ANSWERS,
  ...PLATFORM_MESSAGES_ANSWERS,
  ...PUBLIC_COMMENTS_ANSWERS,
  [ExecutorRequestKind.START_AS_OPERATING_DEVICE]: async (executor) => ({
    startOutcome: await executor.start(),
  }),
  [ExecutorRequestKind.REQUEST_CONFIRMATION_NOW]: (executor) => {
    executor.requestConfirmationNow();
    return {};
  },
  [ExecutorRequestKind.REPORT_SCREEN_REREAD_NOT_FINISHED]: (executor, { triggerKind }) => {
    const serverRead = SERVER_READ_BY_SCREEN_REREAD_TRIGGER_KIND[triggerKind];
    executor.repeatServerReadAtNextConfirmation(serverRead);
    return {};
  },
  [ExecutorRequestKind.REQUEST_SNAPSHOT_REFRESH]: ({ screenOperations }, request) => {
    for (const platformAccountId of request.platformAccountIds) {
      screenOperations.requestSnapshotRefresh(terminalIdOf(platformAccountId));
    }
    return {};
  },
  [ExecutorRequestKind.READ_SNAPSHOT_REFRESH_STATUSES]: ({ screenOperations }, request) => ({
    snapshotRefreshStatuses: request.platformAccountIds.map((platformAccountId) => ({
      platformAccountId,
      snapshotRefreshStatus:
        screenOperations.readSnapshotRefreshStatus(terminalIdOf(platformAccountId)) ?? null,
    })),
  }),
  [ExecutorRequestKind.REQUEST_SETTLEMENT_IMPORT]: async ({ screenOperations }, { trigger }) => {
    await screenOperations.requestSettlementImportNow(trigger);
    return {};
  },
  [ExecutorRequestKind.READ_SETTLEMENT_IMPORT_STATUSES]: ({ screenOperations }) => {
    const { historyReadingErrorNumber, statusesByPlatform } =
      screenOperations.readSettlementImportStatuses();
    const platformStatuses = [...statusesByPlatform].map(([platformCode, status]) => ({
      platformCode,
      status:
        status.kind === SettlementImportStatusKind.IMPORTING ||
        status.kind === SettlementImportStatusKind.AWAITING_LOGIN_CHECK
          ? status
          : { ...status, importedUntil: status.importedUntil?.toISOString() ?? null },
    }));
    return { settlementImportStatuses: { historyReadingErrorNumber, platformStatuses } };
  },
  [ExecutorRequestKind.REQUEST_CATEGORY_INFERENCE_NOW]: ({ screenOperations }, request) => {
    screenOperations.requestCategoryInferenceNow(request.platformCode);
    return {};
  },
  [ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED]: ({ screenOperations }, request) => {
    screenOperations.registerLoginOperationCompleted(request.platformCode);
    return {};
  },
  [ExecutorRequestKind.REPORT_LOGOUT_FROM_PLATFORM]: ({ screenOperations }, request) => {
    screenOperations.registerLogoutFromPlatform(request.platformCode);
    return {};
  },
  [ExecutorRequestKind.REPORT_LOGOUT_STARTED]: ({ screenOperations }, request) => {
    screenOperations.registerLogoutStarted(request.platformCode);
    return {};
  },
  [ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED]: ({ screenOperations }, request) => {
    screenOperations.registerLoginWindowOpened(request.platformCode);
    return {};
  },
  [ExecutorRequestKind.CHECK_LOGIN_FOR_LOGIN_WINDOW]: async ({ screenOperations }, request) => ({
    loginWindowCheckVerdict: await screenOperations.requestLoginCheckForLoginWindow(
      request.platformCode,
    ),
  }),
};

/** Whoever was told that nobody has answered must not see the request carried out later. */
const LONGEST_WAIT_FOR_START_MILLISECONDS = EXECUTOR_REQUEST_TIMEOUT_MILLISECONDS / 3;

/** Login windows are heard of here too: one closed unheard would hold up its marketplace once this PC works. */
const ANSWERED_WHILE_STANDING_BY: ReadonlySet<ExecutorRequestKind> = new Set([
  ExecutorRequestKind.START_AS_OPERATING_DEVICE,
  ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED,
  ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED,
]);

/** The executor window's end of the requests that the host process relays to it. */
export class ExecutorRequestAnswering {
  readonly #ports: ExecutorRequestAnsweringPorts;

  constructor(ports: ExecutorRequestAnsweringPorts) {
    this.#ports = ports;
  }

  listen(): void {
    const { requestLogs, requestReceiving } = this.#ports;
    requestReceiving.onExecutorRequest((requestId, received) => {
      this.answerExecutorRequest(received)
        .then((answer) => requestReceiving.answerExecutorRequest(requestId, answer))
        .catch(requestLogs.logExecutorRequestFailure);
    });
  }

  async answerExecutorRequest(received: unknown): Promise<ExecutorRequestAnswer> {
    const request = executorRequestOf(received);
    if (!request) return refusalAnswerOf(ExecutorRequestRefusal.REQUEST_NOT_UNDERSTOOD);
    const isAnsweredStandingBy = ANSWERED_WHILE_STANDING_BY.has(request.requestKind);
    await this.#untilStarted(isAnsweredStandingBy);
    const executor = this.#ports.readExecutor();
    if (typeof executor === 'string') return refusalAnswerOf(REFUSAL_BY_ABSENCE[executor]);
    const canAnswer = isAnsweredStandingBy ? !executor.isRefusingNewWork() : executor.isRunning();
    if (!canAnswer) return refusalAnswerOf(ExecutorRequestRefusal.EXECUTOR_NOT_RUNNING);
    const { requestFailureCounting, requestLogs } = this.#ports;
    try {
      const answer = await answerOfAcceptedRequest(executor, request);
      if ('startOutcome' in answer) requestLogs.logExecutorStartOutcome(answer.startOutcome);
      return answer;
    } catch (failure) {
      requestLogs.logExecutorRequestFailure(failure);
      requestFailureCounting.countExecutorRequestFailure(
        request.requestKind,
        errorNumberOfFailure(failure),
      );
      return refusalAnswerOf(ExecutorRequestRefusal.REQUEST_FAILED_UNEXPECTEDLY);
    }
  }

  /** The seller may press something in the first second after the start. */
  async #untilStarted(isStandingByEnough: boolean): Promise<void> {
    const { delayTimer, readExecutor, untilAttemptEnds } = this.#ports;
    const limit = Promise.withResolvers<void>();
    const cancelLimit = delayTimer.runAfter(LONGEST_WAIT_FOR_START_MILLISECONDS, limit.resolve);
    await Promise.race([limit.promise, untilAttemptEnds()]);
    const executor = readExecutor();
    if (typeof executor !== 'string' && !isStandingByEnough) {
      await Promise.race([limit.promise, executor.untilStartIsDecided()]);
    }
    cancelLimit();
  }
}

async function answerOfAcceptedRequest(
  executor: AskedExecutor,
  request: ExecutorRequest,
): Promise<Extract<ExecutorRequestAnswer, { readonly isAnswered: true }>> {
  const { requestKind } = request;
  const answerFieldsOf = ANSWERS[requestKind] as (
    executor: AskedExecutor,
    request: ExecutorRequest,
  ) => object | Promise<object>; // the table gives each kind its own
  const fields = await answerFieldsOf(executor, request);
  return { isAnswered: true, requestKind, ...fields } as Extract<
    ExecutorRequestAnswer,
    { readonly isAnswered: true }
  >;
}

function refusalAnswerOf(refusal: ExecutorRequestRefusal): RefusedExecutorRequest {
  return {
    isAnswered: false,
    refusal,
    errorNumber: EXECUTOR_REQUEST_REFUSAL_ERRORS[refusal].number,
  };
}
