import * as z from 'zod/mini';
import {
  PublicCommentDeletionStateKind,
  PublicCommentsNotReadReason,
} from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import {
  nonEmptyText,
  positiveWholeNumber,
  readAs,
  readableTimeText,
  textMatching,
} from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

const commentId = textMatching(/^[0-9]+$/);

export const publicCommentsRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    externalItemId: nonEmptyText,
  }),
);

export const publicCommentDeletionRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    externalItemId: nonEmptyText,
    externalCommentId: commentId,
    deletionId: nonEmptyText,
  }),
);

export const publicCommentDeletionStateRequestValuesOf = readAs(
  z.object({ deletionId: nonEmptyText }),
);

export const publicCommentsAnswerOf = readAs(
  z.union([
    z.object({
      isRead: z.literal(true),
      comments: listOf(
        z.object({
          externalCommentId: commentId,
          body: z.string(),
          isWrittenBySeller: z.boolean(),
          postedAt: readableTimeText,
          writerName: z.nullable(z.string()),
          isDeletedBySeller: z.boolean(),
        }),
      ),
    }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(PublicCommentsNotReadReason),
      errorNumber: nonEmptyText,
      platformMessage: z.nullable(z.string()),
    }),
  ]),
);

export const publicCommentDeletionAnswerOf = readAs(
  z.union([
    z.object({ isAccepted: z.literal(true) }),
    z.object({
      isAccepted: z.literal(false),
      refusal: nonEmptyText,
      errorNumber: nonEmptyText,
    }),
  ]),
);

export const publicCommentDeletionStateAnswerOf = readAs(
  z.object({
    kind: z.enum(PublicCommentDeletionStateKind),
    errorNumber: z.nullable(z.string()),
    platformMessage: z.nullable(z.string()),
  }),
);
