import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { RESUME_QUESTION_TEXTS } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import {
  FailureRetryOperationKind,
  NotificationKind,
  type ScreenNotification,
  type UnsellableBundleAlternativeKind,
  unsellableBundleAlternativeOf,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';

export enum NotificationActionKind {
  NONE = 'NONE',
  OPEN_PRODUCT = 'OPEN_PRODUCT',
  ANSWER_ON_PRODUCT = 'ANSWER_ON_PRODUCT',
  RETRY_ACCOUNT_FAILURES = 'RETRY_ACCOUNT_FAILURES',
  OPEN_SETTINGS = 'OPEN_SETTINGS',
  OPEN_BULK_HISTORY = 'OPEN_BULK_HISTORY',
  OPEN_SALES = 'OPEN_SALES',
  ANSWER_STOPPED_BULK_OPERATION = 'ANSWER_STOPPED_BULK_OPERATION',
  ANSWER_UNSELLABLE_BUNDLE = 'ANSWER_UNSELLABLE_BUNDLE',
}

/** The one thing that a notification lets the seller do. */
export type NotificationAction =
  | { readonly kind: NotificationActionKind.NONE }
  | {
      readonly kind: NotificationActionKind.OPEN_PRODUCT | NotificationActionKind.ANSWER_ON_PRODUCT;
      readonly label: string;
      readonly productId: number;
    }
  | RetryAccountFailuresAction
  | {
      readonly kind: NotificationActionKind.OPEN_SETTINGS;
      readonly label: string;
      readonly platformCode: string | null;
    }
  | {
      readonly kind: NotificationActionKind.OPEN_BULK_HISTORY | NotificationActionKind.OPEN_SALES;
      readonly label: string;
    }
  | AnswerStoppedBulkOperationAction
  | AnswerUnsellableBundleAction;

export type RetryAccountFailuresAction = {
  readonly kind: NotificationActionKind.RETRY_ACCOUNT_FAILURES;
  readonly label: string;
  readonly platformAccountId: number;
  readonly retryScopes: readonly RetryScope[];
};

export type AnswerStoppedBulkOperationAction = {
  readonly kind: NotificationActionKind.ANSWER_STOPPED_BULK_OPERATION;
  readonly bulkOperationId: string;
  readonly continueLabel: string;
  readonly abortLabel: string;
};

export type AnswerUnsellableBundleAction = {
  readonly kind: NotificationActionKind.ANSWER_UNSELLABLE_BUNDLE;
  /** The bundle's own product, not one of its components. */
  readonly productId: number;
  readonly platformAccountId: number;
  readonly platformName: string;
  readonly alternative: UnsellableBundleAlternativeKind | null;
};

/** Which failures of an account are tried again. */
export type RetryScope = {
  readonly operationKind: FailureRetryOperationKind;
  /** Null for every failure of the kind. */
  readonly errorNumbers: readonly string[] | null;
};

/** Leads to the window that lists an account's failures. */
export type RetryableFailuresEntrance = {
  readonly label: string;
  readonly platformAccountId: number;
  readonly operationKind: FailureRetryOperationKind;
  readonly platformName: string | null;
};

export type NotificationDescription = {
  /** True where the server's texts don't name the marketplace. */
  readonly shouldShowPlatformName: boolean;
  readonly action: NotificationAction;
  readonly retryableFailuresEntrance: RetryableFailuresEntrance | null;
};

export function describeNotification(notification: ScreenNotification): NotificationDescription {
  const { bodyTexts, platform, title } = notification;
  const retryScopes = retryScopesOf(notification);
  return {
    shouldShowPlatformName:
      platform !== null &&
      ![title, ...bodyTexts].some((text) => text.includes(platform.platformName)),
    action: actionOf(notification, retryScopes),
    retryableFailuresEntrance: entranceOf(notification, retryScopes),
  };
}

const OPEN_PRODUCT_LABEL = '商品を開く';

function actionOf(
  notification: ScreenNotification,
  retryScopes: readonly RetryScope[],
): NotificationAction {
  const { answerSubject, notificationKind, platform, platformAccountId, product } = notification;
  if (
    notificationKind === NotificationKind.BUNDLE_COMPONENT_NOT_SELLABLE &&
    product &&
    platformAccountId !== null
  ) {
    return {
      kind: NotificationActionKind.ANSWER_UNSELLABLE_BUNDLE,
      productId: product.productId,
      platformAccountId,
      platformName: platform?.platformName ?? PLATFORM_FALLBACK_NAME,
      alternative: unsellableBundleAlternativeOf(
        notification.unsellableBundle?.notSellableReason ?? null,
      ),
    };
  }
  if (answerSubject?.subjectKind === AttentionSubjectKind.BULK_OPERATION) {
    return {
      kind: NotificationActionKind.ANSWER_STOPPED_BULK_OPERATION,
      bulkOperationId: String(answerSubject.subjectId),
      continueLabel: RESUME_QUESTION_TEXTS.continueLabel,
      abortLabel: RESUME_QUESTION_TEXTS.abortLabel,
    };
  }
  if (notificationKind && KINDS_ANSWERED_ON_PRODUCT.has(notificationKind)) {
    if (!product) return { kind: NotificationActionKind.NONE };
    return {
      kind: NotificationActionKind.ANSWER_ON_PRODUCT,
      label: answerSubject ? OPEN_PRODUCT_LABEL : '対応する',
      productId: product.productId,
    };
  }
  if (platformAccountId !== null && retryScopes.length > 0) {
    return {
      kind: NotificationActionKind.RETRY_ACCOUNT_FAILURES,
      label: 'まとめて再試行',
      platformAccountId,
      retryScopes,
    };
  }
  switch (notificationKind) {
    case NotificationKind.BULK_FINISHED:
      return { kind: NotificationActionKind.OPEN_BULK_HISTORY, label: '一括の履歴を開く' };
    case NotificationKind.NOT_LOGGED_IN:
      return {
        kind: NotificationActionKind.OPEN_SETTINGS,
        label: 'ログインはこちら',
        platformCode: platform?.platformCode ?? null,
      };
    case NotificationKind.SALE_UNLINKED:
    case NotificationKind.SALE_UNCONFIRMED:
      return { kind: NotificationActionKind.OPEN_SALES, label: '売却を開く' };
    default:
      return product
        ? {
            kind: NotificationActionKind.OPEN_PRODUCT,
            label: OPEN_PRODUCT_LABEL,
            productId: product.productId,
          }
        : { kind: NotificationActionKind.NONE };
  }
}

const KINDS_ANSWERED_ON_PRODUCT: ReadonlySet<NotificationKind> = new Set([
  NotificationKind.LISTING_WARNING,
  NotificationKind.PAGE_SYNC_WARNING,
  NotificationKind.LISTING_UNCERTAIN,
  NotificationKind.SALE_CANCELLED,
]);

/** None without an account. */
function retryScopesOf({
  bulkFailureRetries,
  notificationKind,
  platformAccountId,
  product,
}: ScreenNotification): readonly RetryScope[] {
  if (platformAccountId === null) return [];
  if (bulkFailureRetries.length > 0) {
    return bulkFailureRetries.map(({ errorNumbers, operationKind }) => ({
      operationKind,
      errorNumbers,
    }));
  }
  const operationKind = notificationKind && RETRIED_OPERATION_KINDS[notificationKind];
  // A failure of one product is answered on its screen.
  return operationKind && !product ? [{ operationKind, errorNumbers: null }] : [];
}

const RETRIED_OPERATION_KINDS: {
  readonly [Kind in NotificationKind]?: FailureRetryOperationKind;
} = {
  [NotificationKind.LISTING_FAILED]: FailureRetryOperationKind.LISTING_TASK,
  [NotificationKind.PAGE_SYNC_FAILED]: FailureRetryOperationKind.REJECTED_CONTENT,
  [NotificationKind.BUNDLE_ACCEPT_FAILED]: FailureRetryOperationKind.BUNDLE_ACCEPT_TASK,
};

/** The window lists all failures of one kind, so only those can be looked at one by one. */
function entranceOf(
  { platform, platformAccountId }: ScreenNotification,
  [scope, ...furtherScopes]: readonly RetryScope[],
): RetryableFailuresEntrance | null {
  if (platformAccountId === null || !scope || scope.errorNumbers || furtherScopes.length > 0) {
    return null;
  }
  return {
    label: '失敗を 1 件ずつ見る',
    platformAccountId,
    operationKind: scope.operationKind,
    platformName: platform?.platformName ?? null,
  };
}
