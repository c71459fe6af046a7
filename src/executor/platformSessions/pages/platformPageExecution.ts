import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  ANSWER_GRACE_MILLISECONDS,
  type PlatformRequest,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformPageScript } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

export type PageExecutionRequest = PlatformPageScript;

export type PageExecutionOutcome = {
  readonly execution:
    | { readonly kind: 'EVALUATED'; readonly value: unknown }
    | { readonly kind: 'FAILED_IN_PAGE'; readonly failureText: string }
    | { readonly kind: 'NOT_RECEIVED'; readonly notReceivedReason: ResponseNotReceivedReason };
  /** The status of the page's document; null when it is not known. */
  readonly httpStatus: number | null;
};

export type PlatformPageExecution = {
  readonly executePage: (
    request: PageExecutionRequest,
    /** Asked when the turn of a script that sends something has come. */
    isStillToSend?: PlatformRequest['isStillToSend'],
  ) => Promise<PageExecutionOutcome>;
};

/** Runs a script in the hidden page that the host process keeps for a marketplace. Never throws. */
export class UnpacedPlatformPageExecution implements PlatformPageExecution {
  readonly #bridge: Pick<WindowBridge, 'platformSessionExecutePage'>;

  constructor(bridge: Pick<WindowBridge, 'platformSessionExecutePage'>) {
    this.#bridge = bridge;
  }

  async executePage(
    request: PageExecutionRequest,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PageExecutionOutcome> {
    try {
      if (isStillToSend && !(await isStillToSend())) {
        return notReceivedOutcome(ResponseNotReceivedReason.NO_LONGER_TO_SEND);
      }
      const answer = await answerWithin(
        request.timeoutMs + ANSWER_GRACE_MILLISECONDS,
        this.#bridge.platformSessionExecutePage?.(request),
      );
      if (!answer) return notReceivedOutcome(ResponseNotReceivedReason.CONNECTION_FAILED);
      const { httpStatus } = answer;
      if (answer.ok) return { execution: { kind: 'EVALUATED', value: answer.value }, httpStatus };
      return isTimeout(answer.error)
        ? notReceivedOutcome(ResponseNotReceivedReason.TIMED_OUT, httpStatus)
        : { execution: { kind: 'FAILED_IN_PAGE', failureText: answer.error }, httpStatus };
    } catch (failure) {
      return notReceivedOutcome(
        isTimeout(String(failure))
          ? ResponseNotReceivedReason.TIMED_OUT
          : ResponseNotReceivedReason.CONNECTION_FAILED,
      );
    }
  }
}

/** Runs each script in its turn among the marketplace's requests. */
export class PacedPlatformPageExecution implements PlatformPageExecution {
  readonly #execution: PlatformPageExecution;
  readonly #pacing: PlatformRequestPacing;
  readonly #platformCode: string;

  constructor(
    execution: PlatformPageExecution,
    pacing: PlatformRequestPacing,
    platformCode: string,
  ) {
    this.#execution = execution;
    this.#pacing = pacing;
    this.#platformCode = platformCode;
  }

  executePage(
    request: PageExecutionRequest,
    isStillToSend?: PlatformRequest['isStillToSend'],
  ): Promise<PageExecutionOutcome> {
    return this.#pacing.sendPaced({
      platformCode: this.#platformCode,
      send: () => this.#execution.executePage(request, isStillToSend),
      httpStatusOfAnswer: ({ httpStatus }) => httpStatus,
      answerWhileHeld: notReceivedOutcome(ResponseNotReceivedReason.HELD_FOR_RATE_LIMIT),
    });
  }
}

/** A page that never answers must not keep the marketplace's later requests waiting. */
async function answerWithin<Answer>(
  milliseconds: number,
  answer: Promise<Answer> | undefined,
): Promise<Answer | undefined> {
  const limit = Promise.withResolvers<never>();
  const timer = setTimeout(() => limit.reject(new Error('timeout')), milliseconds);
  try {
    return await Promise.race([answer, limit.promise]);
  } finally {
    clearTimeout(timer);
  }
}

function notReceivedOutcome(
  notReceivedReason: ResponseNotReceivedReason,
  httpStatus: number | null = null,
): PageExecutionOutcome {
  return { execution: { kind: 'NOT_RECEIVED', notReceivedReason }, httpStatus };
}

function isTimeout(failureText: string): boolean {
  return /timeout/i.test(failureText);
}
