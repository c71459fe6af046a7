import type { NotificationAnswerOpening } from '#screens/attentions/notificationAnswerOpening.ts';
import type {
  AnswerStoppedBulkOperationAction,
  AnswerUnsellableBundleAction,
  RetryAccountFailuresAction,
  RetryableFailuresEntrance,
} from '#screens/attentions/notificationDescription.ts';
import type {
  EventLineActionKind,
  EventOperationWeight,
} from '#screens/catalogue/lists/eventLinePolicy.ts';

/** What a press on a notification asks the screen to do. */
export enum NotificationIntentKind {
  OPEN_ANSWER_SHEET = 'open-answer-sheet',
  OPEN_RETRYABLE_FAILURES = 'open-retryable-failures',
  OPEN_PRODUCT = 'open-product',
  OPEN_PRODUCT_ATTENTIONS = 'open-product-attentions',
  OPEN_SETTINGS = 'open-settings',
  OPEN_SALES = 'open-sales',
  OPEN_BULK_HISTORY = 'open-bulk-history',
  RETRY_ACCOUNT_FAILURES = 'retry-account-failures',
  CONTINUE_STOPPED_BULK = 'continue-stopped-bulk',
  ABORT_STOPPED_BULK = 'abort-stopped-bulk',
  WITHDRAW_BUNDLE_ACCEPTANCE = 'withdraw-bundle-acceptance',
  ADJUST_BUNDLE_COMPONENT_STOCK = 'adjust-bundle-component-stock',
  RESTORE_BUNDLE_COMPONENTS = 'restore-bundle-components',
}

export type NotificationIntent = WindowIntent | ScreenIntent | SendingIntent;

/** Opens a window over the notifications. */
export type WindowIntent =
  | {
      readonly kind: NotificationIntentKind.OPEN_ANSWER_SHEET;
      readonly opening: NotificationAnswerOpening;
      readonly productCoverImageUrl: string | null;
    }
  | {
      readonly kind: NotificationIntentKind.OPEN_RETRYABLE_FAILURES;
      readonly entrance: RetryableFailuresEntrance;
    };

/** Leads to another screen. */
export type ScreenIntent =
  | {
      readonly kind:
        | NotificationIntentKind.OPEN_PRODUCT
        | NotificationIntentKind.OPEN_PRODUCT_ATTENTIONS;
      readonly productId: number;
    }
  | {
      readonly kind: NotificationIntentKind.OPEN_SETTINGS;
      readonly platformCode: string | null;
    }
  | { readonly kind: NotificationIntentKind.OPEN_SALES | NotificationIntentKind.OPEN_BULK_HISTORY };

/** Sends something to the server. */
export type SendingIntent =
  | {
      readonly kind: NotificationIntentKind.RETRY_ACCOUNT_FAILURES;
      readonly action: RetryAccountFailuresAction;
    }
  | {
      readonly kind:
        | NotificationIntentKind.CONTINUE_STOPPED_BULK
        | NotificationIntentKind.ABORT_STOPPED_BULK;
      readonly action: AnswerStoppedBulkOperationAction;
    }
  | {
      readonly kind:
        | NotificationIntentKind.WITHDRAW_BUNDLE_ACCEPTANCE
        | NotificationIntentKind.ADJUST_BUNDLE_COMPONENT_STOCK
        | NotificationIntentKind.RESTORE_BUNDLE_COMPONENTS;
      readonly action: AnswerUnsellableBundleAction;
    };

export function isSendingIntent(intent: NotificationIntent): intent is SendingIntent {
  return 'action' in intent;
}

/** What a notification's line offers. */
export type NotificationLineAction =
  | {
      readonly kind: EventLineActionKind.OPERATIONS;
      readonly primary: {
        readonly label: string;
        readonly weight: EventOperationWeight;
        readonly intent: NotificationIntent;
      };
      readonly quiet: { readonly label: string; readonly intent: NotificationIntent } | null;
    }
  | {
      readonly kind: EventLineActionKind.DESTINATION;
      readonly intent: NotificationIntent;
    }
  | { readonly kind: EventLineActionKind.NONE };
