import {
  TaskClaimAnswerKind,
  type TaskReportAnswer,
  type UnclaimedTaskClaimAnswer,
} from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
  shouldResendLater,
} from '#shared/serverClient/serverAnswer.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';

type UndeliveredServerAnswer = Exclude<ServerAnswer, { readonly kind: ServerAnswerKind.DONE }>;

type UndeliveredTaskServerAnswer = {
  readonly isDelivered: false;
  readonly refusedErrorNumber?: string;
};

/** For an answer that no later sending can change: a program of ours is wrong. */
export function notAcceptedErrorOf(operationId: string, answer: ServerAnswer): CallerMistakeError {
  return new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
    operationId,
    httpStatus: answer.kind === ServerAnswerKind.NOT_ACCEPTED ? answer.httpStatus : null,
    mismatch: `受け口が要求を受けなかった（${JSON.stringify(answer)}。端末の要求の形か、受け口の道の誤り）`,
  });
}

export function undeliveredTaskServerAnswerOf(
  operationId: string,
  answer: UndeliveredServerAnswer,
): UndeliveredTaskServerAnswer {
  if (answer.kind === ServerAnswerKind.REFUSED) {
    return { isDelivered: false, refusedErrorNumber: answer.errorNumber };
  }
  if (shouldResendLater(answer)) return { isDelivered: false };
  throw notAcceptedErrorOf(operationId, answer);
}

export function taskReportAnswerOf(operationId: string, answer: ServerAnswer): TaskReportAnswer {
  switch (answer.kind) {
    case ServerAnswerKind.DONE:
      return { isDelivered: true, isSkipped: false };
    case ServerAnswerKind.SKIPPED:
      return { isDelivered: true, isSkipped: true };
    case ServerAnswerKind.REFUSED:
    case ServerAnswerKind.NOT_ACCEPTED:
    case ServerAnswerKind.NOT_REACHED:
      return undeliveredTaskServerAnswerOf(operationId, answer);
  }
}

export function unclaimedTaskClaimAnswerOf(
  operationId: string,
  answer: UndeliveredServerAnswer,
): UnclaimedTaskClaimAnswer {
  const { refusedErrorNumber } = undeliveredTaskServerAnswerOf(operationId, answer);
  return refusedErrorNumber === undefined
    ? { kind: TaskClaimAnswerKind.NOT_DELIVERED }
    : { kind: TaskClaimAnswerKind.REFUSED, errorNumber: refusedErrorNumber };
}
