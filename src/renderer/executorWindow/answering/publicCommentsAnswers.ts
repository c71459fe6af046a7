import {
  PublicCommentDeletionRefusal,
  type PublicCommentDeletionState,
  PublicCommentDeletionStateKind,
  PublicCommentsForScreenRefusal,
  PublicCommentsNotReadReason,
} from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import type { AnswersByKind } from './executorRequestAnswers.ts';
import { notReadAnswerOf, notSucceededAnswerOf } from './notReadAnswers.ts';

const REFUSAL_ERRORS = {
  [PublicCommentDeletionRefusal.ACCOUNT_NOT_CONFIRMED]:
    AssemblyErrorNumber.ACCOUNT_NOT_CONFIRMED_FOR_PUBLIC_COMMENTS,
  [PublicCommentDeletionRefusal.PUBLIC_COMMENT_ABSENT]:
    AssemblyErrorNumber.PUBLIC_COMMENT_ABSENT_FOR_PLATFORM,
  [PublicCommentDeletionRefusal.LOGIN_REQUIRED]:
    AssemblyErrorNumber.LOGIN_REQUIRED_FOR_PUBLIC_COMMENT_DELETION,
} as const;

const NOT_READ_REASON_BY_REFUSAL = {
  [PublicCommentsForScreenRefusal.ACCOUNT_NOT_CONFIRMED]:
    PublicCommentsNotReadReason.ACCOUNT_NOT_CONFIRMED,
  [PublicCommentsForScreenRefusal.PUBLIC_COMMENT_ABSENT]:
    PublicCommentsNotReadReason.PUBLIC_COMMENT_ABSENT,
} as const;

const DELETION_ERROR_NUMBERS = {
  [PublicCommentDeletionStateKind.WAITING]: null,
  [PublicCommentDeletionStateKind.DELETED]: null,
  [PublicCommentDeletionStateKind.NOT_STARTED]:
    AssemblyErrorNumber.PUBLIC_COMMENT_DELETION_NOT_STARTED.number,
  [PublicCommentDeletionStateKind.RESULT_UNKNOWN]:
    AssemblyErrorNumber.PUBLIC_COMMENT_DELETION_RESULT_UNKNOWN.number,
} as const;

export const PUBLIC_COMMENTS_ANSWERS: AnswersByKind<
  | ExecutorRequestKind.READ_PUBLIC_COMMENTS
  | ExecutorRequestKind.DELETE_PUBLIC_COMMENT
  | ExecutorRequestKind.READ_PUBLIC_COMMENT_DELETION
> = {
  [ExecutorRequestKind.READ_PUBLIC_COMMENTS]: async ({ screenOperations }, request) => {
    const outcome = await screenOperations.readPublicCommentsForScreen(
      terminalIdOf(request.platformAccountId),
      { externalItemId: request.externalItemId, urlId: null },
    );
    if (!outcome.isCalled) {
      const reason = NOT_READ_REASON_BY_REFUSAL[outcome.refusal];
      return { publicComments: notReadAnswerOf(reason, REFUSAL_ERRORS[outcome.refusal]) };
    }
    const { platformCallOutcome } = outcome;
    if (!platformCallOutcome.isSucceeded) {
      const reason = PublicCommentsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED;
      return { publicComments: notSucceededAnswerOf(reason, platformCallOutcome.triage) };
    }
    const comments = platformCallOutcome.succeededValue.map((comment) => ({
      ...comment,
      postedAt: comment.postedAt.toISOString(),
    }));
    return { publicComments: { isRead: true, comments } };
  },
  [ExecutorRequestKind.DELETE_PUBLIC_COMMENT]: ({ screenOperations }, request) => {
    const { deletionId, externalCommentId, externalItemId, platformAccountId } = request;
    const acceptance = screenOperations.requestPublicCommentDeletion({
      platformAccountId: terminalIdOf(platformAccountId),
      page: { externalItemId, urlId: null },
      externalCommentId,
      deletionId,
    });
    return {
      publicCommentDeletion: acceptance.isAccepted
        ? acceptance
        : { ...acceptance, errorNumber: REFUSAL_ERRORS[acceptance.refusal].number },
    };
  },
  [ExecutorRequestKind.READ_PUBLIC_COMMENT_DELETION]: ({ screenOperations }, { deletionId }) => ({
    publicCommentDeletionState: relayedDeletionStateOf(
      screenOperations.readPublicCommentDeletion(deletionId),
    ),
  }),
};

function relayedDeletionStateOf(state: PublicCommentDeletionState) {
  if (state.kind !== PublicCommentDeletionStateKind.NOT_DELETED) {
    return {
      kind: state.kind,
      errorNumber: DELETION_ERROR_NUMBERS[state.kind],
      platformMessage: null,
    };
  }
  const { errorNumber, platformMessage } = state.triage;
  return { kind: state.kind, errorNumber, platformMessage };
}
