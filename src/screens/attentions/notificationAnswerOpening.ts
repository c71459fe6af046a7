import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import {
  AttentionQuestionKind,
  BundleRequestQuestionKind,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { type AttentionQuestion, attentionQuestionOf } from './attentionQuestions.ts';
import type { BundleRequestOpening } from './bundleRequestQuestions.ts';
import { NotificationScreenErrorNumber } from './notificationScreenErrorNumber.ts';
import type { NotificationScreenPorts } from './notificationScreenPorts.ts';

export enum NotificationAnswerWindowKind {
  ATTENTION_ANSWER = 'ATTENTION_ANSWER',
  BUNDLE_REQUEST_ANSWER = 'BUNDLE_REQUEST_ANSWER',
  DOUBLE_SALE_ANSWER = 'DOUBLE_SALE_ANSWER',
}

/** Leads to the window in which the seller answers a notification. */
export type NotificationAnswerOpening =
  | AttentionAnswerOpening
  | BundleRequestAnswerOpening
  | {
      readonly kind: NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER;
      readonly notificationId: number;
    };

export type AttentionAnswerOpening = {
  readonly kind: NotificationAnswerWindowKind.ATTENTION_ANSWER;
  readonly productId: number;
  readonly questionKind: AttentionQuestionKind;
  readonly subjectId: number;
  readonly platformName: string;
  readonly platformCode: string | null;
};

export type BundleRequestAnswerOpening = {
  readonly kind: NotificationAnswerWindowKind.BUNDLE_REQUEST_ANSWER;
  readonly bundleRequestOpening: BundleRequestOpening;
  readonly platformName: string;
};

/** Each kind of window opens only where its ports are. */
export type AnswerWindowPorts = Partial<
  Pick<NotificationScreenPorts, 'doubleSaleAnswerServerPort' | 'answerPorts'>
> & {
  readonly doubleSaleAcknowledgementPort?: Pick<
    NotificationScreenPorts['serverPort'],
    'acknowledgeDoubleSale'
  >;
};

export const NOTIFICATION_ANSWER_LABEL = '対応する';

export const NOTIFICATION_QUESTION_SETTLED_NOTICE: CustomerNotice = {
  text: 'この通知は、もう対応の必要がありません（ほかの画面か別のパソコンで対応したか、状況が変わりました）。通知の一覧を読み直します。',
  errorNumber: NotificationScreenErrorNumber.NOTIFICATION_QUESTION_SETTLED.number,
};

/** Null when the notification asks nothing that a window could answer. */
export function notificationAnswerOpeningOf(
  notification: ScreenNotification,
): NotificationAnswerOpening | null {
  const { answerSubject, notificationId, notificationKind, platform, platformAccountId, product } =
    notification;
  if (notificationKind === NotificationKind.DOUBLE_SALE) {
    return { kind: NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER, notificationId };
  }
  if (!notificationKind || !answerSubject) return null;
  const { subjectId, subjectKind } = answerSubject;
  const platformName = platform?.platformName ?? PLATFORM_FALLBACK_NAME;

  const attention = ATTENTION_QUESTIONS[notificationKind];
  if (attention?.subjectKind === subjectKind && product) {
    return {
      kind: NotificationAnswerWindowKind.ATTENTION_ANSWER,
      productId: product.productId,
      questionKind: attention.questionKind,
      subjectId,
      platformName,
      platformCode: platform?.platformCode ?? null,
    };
  }
  const questionKind = BUNDLE_REQUEST_QUESTIONS[notificationKind];
  if (questionKind && subjectKind === AttentionSubjectKind.BUNDLE_REQUEST) {
    return {
      kind: NotificationAnswerWindowKind.BUNDLE_REQUEST_ANSWER,
      bundleRequestOpening: {
        questionIdentity: `${questionKind}:${subjectId}`,
        questionKind,
        bundleRequestId: subjectId,
        platformAccountId,
      },
      platformName,
    };
  }
  return null;
}

/** What the product still asks about the subject of the opening. */
export function attentionQuestionsOfOpening(
  {
    platformCode,
    questionKind,
    subjectId,
  }: Pick<AttentionAnswerOpening, 'platformCode' | 'questionKind' | 'subjectId'>,
  attentions: readonly Attention[] | undefined,
): readonly AttentionQuestion[] {
  return (attentions ?? []).flatMap((attention) => {
    const question = attentionQuestionOf(attention, platformCode);
    return question?.questionKind === questionKind && question.subjectId === subjectId
      ? question
      : [];
  });
}

export function canOpenAnswerSheet(
  { kind }: NotificationAnswerOpening,
  { answerPorts, doubleSaleAnswerServerPort }: AnswerWindowPorts,
): boolean {
  return kind === NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER
    ? doubleSaleAnswerServerPort !== undefined
    : answerPorts !== undefined;
}

const ATTENTION_QUESTIONS: {
  readonly [Kind in NotificationKind]?: {
    readonly subjectKind: AttentionSubjectKind;
    readonly questionKind: AttentionQuestionKind;
  };
} = {
  [NotificationKind.LISTING_WARNING]: {
    subjectKind: AttentionSubjectKind.LISTING_TASK,
    questionKind: AttentionQuestionKind.LISTING_TASK_WARNING,
  },
  [NotificationKind.PAGE_SYNC_WARNING]: {
    subjectKind: AttentionSubjectKind.LISTING_PAGE,
    questionKind: AttentionQuestionKind.PAGE_CONTENT_WARNING,
  },
  [NotificationKind.LISTING_UNCERTAIN]: {
    subjectKind: AttentionSubjectKind.LISTING_TASK,
    questionKind: AttentionQuestionKind.UNCERTAIN_LISTING,
  },
  [NotificationKind.SALE_CANCELLED]: {
    subjectKind: AttentionSubjectKind.SALE_CANCELLATION,
    questionKind: AttentionQuestionKind.SALE_CANCELLATION,
  },
};

const BUNDLE_REQUEST_QUESTIONS: {
  readonly [Kind in NotificationKind]?: BundleRequestQuestionKind;
} = {
  [NotificationKind.BUNDLE_REQUESTED]: BundleRequestQuestionKind.REPLY_AWAITED,
  [NotificationKind.BUNDLE_MATCH_UNCONFIRMED]: BundleRequestQuestionKind.PAGE_CONFIRMATION_AWAITED,
};
