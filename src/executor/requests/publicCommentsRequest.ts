import {
  PublicCommentDeletionStateKind,
  PublicCommentsNotReadReason,
} from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import {
  asReceived,
  type Check,
  eitherOf,
  exactly,
  isAnyText,
  isNonEmptyText,
  isPositiveWholeNumber,
  isReadableTimeText,
  isTruthValue,
  listOf,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';

const isCommentId: Check<string> = (value): value is string =>
  typeof value === 'string' && /^[0-9]+$/.test(value);

export const publicCommentsRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  externalItemId: isNonEmptyText,
});

export const publicCommentDeletionRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  externalItemId: isNonEmptyText,
  externalCommentId: isCommentId,
  deletionId: isNonEmptyText,
});

export const publicCommentDeletionStateRequestValuesOf = rebuilt({ deletionId: isNonEmptyText });

export const publicCommentsAnswerOf = asReceived(
  eitherOf(
    recordOf({
      isRead: exactly(true),
      comments: listOf(
        recordOf({
          externalCommentId: isCommentId,
          body: isAnyText,
          isWrittenBySeller: isTruthValue,
          postedAt: isReadableTimeText,
          writerName: nullOr(isAnyText),
          isDeletedBySeller: isTruthValue,
        }),
      ),
    }),
    recordOf({
      isRead: exactly(false),
      notReadReason: oneOf(PublicCommentsNotReadReason),
      errorNumber: isNonEmptyText,
      platformMessage: nullOr(isAnyText),
    }),
  ),
);

export const publicCommentDeletionAnswerOf = asReceived(
  eitherOf(
    recordOf({ isAccepted: exactly(true) }),
    recordOf({
      isAccepted: exactly(false),
      refusal: isNonEmptyText,
      errorNumber: isNonEmptyText,
    }),
  ),
);

export const publicCommentDeletionStateAnswerOf = rebuilt({
  kind: oneOf(PublicCommentDeletionStateKind),
  errorNumber: nullOr(isAnyText),
  platformMessage: nullOr(isAnyText),
});
