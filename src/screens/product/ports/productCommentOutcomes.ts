import type { publicCommentsAnswerOf } from '#executor/requests/publicCommentsRequest.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** A public comment under a listing, as the executor reads it. */
export type ProductComment = Extract<
  ReturnType<typeof publicCommentsAnswerOf>,
  { readonly isRead: true }
>['comments'][number];

export type ProductCommentsReading =
  | { readonly isRead: true; readonly comments: readonly ProductComment[] }
  | { readonly isRead: false; readonly failureNotice: CustomerNotice };

export type ProductCommentReplyRequest = {
  readonly productId: number;
  readonly commentBody: string;
  readonly creatingRequestId: string;
  readonly platformsForNaming: readonly NamedPlatform[];
};

export enum ProductCommentReplyOutcomeKind {
  SENT = 'SENT',
  NOT_STARTED = 'NOT_STARTED',
  NOT_SENT = 'NOT_SENT',
  /** It may still be sent. */
  STILL_WAITING = 'STILL_WAITING',
}

export type ProductCommentReplyOutcome =
  | { readonly kind: ProductCommentReplyOutcomeKind.SENT }
  | {
      readonly kind: ProductCommentReplyOutcomeKind.NOT_STARTED;
      readonly notice: CustomerNotice;
      readonly exceededLimitLines: readonly string[];
      readonly canSendAgain: boolean;
    }
  | {
      readonly kind: ProductCommentReplyOutcomeKind.NOT_SENT;
      readonly notice: CustomerNotice;
      readonly shouldRereadComments: boolean;
    }
  | {
      readonly kind: ProductCommentReplyOutcomeKind.STILL_WAITING;
      readonly notice: CustomerNotice;
    };

export enum ProductCommentDeletionOutcomeKind {
  DELETED = 'DELETED',
  NOT_DELETED = 'NOT_DELETED',
  RESULT_UNKNOWN = 'RESULT_UNKNOWN',
}

export type ProductCommentDeletionOutcome =
  | { readonly kind: ProductCommentDeletionOutcomeKind.DELETED }
  | {
      readonly kind: Exclude<
        ProductCommentDeletionOutcomeKind,
        ProductCommentDeletionOutcomeKind.DELETED
      >;
      readonly failureNotice: CustomerNotice;
    };
