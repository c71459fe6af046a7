import { useRef, useState } from 'react';
import { answerUnsellableBundle } from '#screens/attentions/answerUnsellableBundle.ts';
import {
  outcomeOfResumeAnswer,
  retryScopesInTurn,
} from '#screens/attentions/notificationOperationOutcomes.ts';
import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import {
  UnsellableBundleOperation,
  withdrawalConfirmationOf,
} from '#screens/attentions/unsellableBundle.ts';
import { RESUME_ANSWER_SCREEN_OPERATIONS } from '#screens/catalogue/confirmations/resumeAnswerScreenOperations.ts';
import { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { isResumeAnswerConfirmed } from '#screens/kit/confirmDialog/bulkStopConfirmations.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  BULK_HISTORY_SCREEN_PATH_IN_FRAME,
  SALES_SCREEN_PATH_IN_FRAME,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import {
  isSendingIntent,
  type NotificationIntent,
  NotificationIntentKind,
  type ScreenIntent,
  type SendingIntent,
  type WindowIntent,
} from './notificationIntents.ts';

/** Where the seller pressed, and so where the outcome is told. */
export enum NotificationOutcomePlace {
  NOTIFICATION_LIST = 'notification-list',
  SEEN_NOTIFICATIONS = 'seen-notifications',
}

export type NotificationOperations = {
  readonly sendingIds: ReadonlySet<number>;
  readonly outcome: {
    readonly place: NotificationOutcomePlace;
    readonly notificationId: number;
    readonly outcome: ScreenOutcome;
  } | null;
  readonly openedWindow: WindowIntent | null;
  readonly closeWindow: () => void;
  readonly press: (
    place: NotificationOutcomePlace,
    notificationId: number,
    intent: NotificationIntent,
  ) => void;
};

/** Carries out what the seller presses on a notification. */
export function useNotificationOperations(
  ports: NotificationScreenPorts,
  reread: () => Promise<void>,
): NotificationOperations {
  const openScreen = useConfirmedScreenOpening();
  const isShown = useIsShown();
  const [openedWindow, setOpenedWindow] = useState<WindowIntent | null>(null);
  const [outcome, setOutcome] = useState<NotificationOperations['outcome']>(null);
  // Several notifications may be sending, but each one only once.
  const underWayIds = useRef(new Set<number>());
  const [sendingIds, setSendingIds] = useState<ReadonlySet<number>>(new Set());

  const carryOut = async (
    place: NotificationOutcomePlace,
    notificationId: number,
    intent: SendingIntent,
  ) => {
    setOutcome(null);
    const answered = await send(ports, intent);
    if (!isShown.current) return;
    if ('productIdToOpen' in answered) {
      void openScreen(productScreenPathOf(answered.productIdToOpen));
      return;
    }
    const { outcome: answeredOutcome } = answered;
    if (answeredOutcome.shouldReread) await reread();
    setOutcome({ place, notificationId, outcome: answeredOutcome });
  };

  const press: NotificationOperations['press'] = async (place, notificationId, intent) => {
    if (!isSendingIntent(intent)) {
      if (isWindowIntent(intent)) setOpenedWindow(intent);
      else void openScreen(screenPathOf(intent));
      return;
    }
    if (underWayIds.current.has(notificationId)) return;
    underWayIds.current.add(notificationId);
    if (await isConfirmed(intent)) {
      setSendingIds(new Set(underWayIds.current));
      await carryOut(place, notificationId, intent);
    }
    underWayIds.current.delete(notificationId);
    setSendingIds(new Set(underWayIds.current));
  };

  return { sendingIds, outcome, openedWindow, closeWindow: () => setOpenedWindow(null), press };
}

function isWindowIntent(intent: WindowIntent | ScreenIntent): intent is WindowIntent {
  return 'opening' in intent || 'entrance' in intent;
}

function screenPathOf(intent: ScreenIntent): string {
  switch (intent.kind) {
    case NotificationIntentKind.OPEN_PRODUCT:
      return productScreenPathOf(intent.productId);
    case NotificationIntentKind.OPEN_PRODUCT_ATTENTIONS:
      return productScreenPathOf(intent.productId, { kind: ProductScreenFocusKind.ATTENTIONS });
    case NotificationIntentKind.OPEN_SETTINGS:
      return settingsScreenPathOf(intent.platformCode);
    case NotificationIntentKind.OPEN_SALES:
      return SALES_SCREEN_PATH_IN_FRAME;
    case NotificationIntentKind.OPEN_BULK_HISTORY:
      return BULK_HISTORY_SCREEN_PATH_IN_FRAME;
  }
}

async function isConfirmed(intent: SendingIntent): Promise<boolean> {
  switch (intent.kind) {
    case NotificationIntentKind.WITHDRAW_BUNDLE_ACCEPTANCE:
      return await askConfirmation(withdrawalConfirmationOf(intent.action.platformName));
    case NotificationIntentKind.ABORT_STOPPED_BULK:
      return await isResumeAnswerConfirmed(BulkOperationResumeAnswer.ABORT);
    default:
      return true;
  }
}

async function send(
  ports: NotificationScreenPorts,
  intent: SendingIntent,
): Promise<{ readonly outcome: ScreenOutcome } | { readonly productIdToOpen: number }> {
  const { serverPort, thisDeviceId, unsellableBundleAnswerPorts } = ports;
  switch (intent.kind) {
    case NotificationIntentKind.RETRY_ACCOUNT_FAILURES: {
      const { platformAccountId, retryScopes } = intent.action;
      const outcome = await retryScopesInTurn(retryScopes, ({ errorNumbers, operationKind }) =>
        serverPort.retryAccountFailures(platformAccountId, operationKind, errorNumbers),
      );
      return { outcome };
    }
    case NotificationIntentKind.CONTINUE_STOPPED_BULK:
    case NotificationIntentKind.ABORT_STOPPED_BULK: {
      const resumeAnswer =
        intent.kind === NotificationIntentKind.ABORT_STOPPED_BULK
          ? BulkOperationResumeAnswer.ABORT
          : BulkOperationResumeAnswer.CONTINUE_SENDING;
      const answer = await serverPort.answerResumeQuestion(
        intent.action.bulkOperationId,
        resumeAnswer,
        thisDeviceId,
        RESUME_ANSWER_SCREEN_OPERATIONS[resumeAnswer],
      );
      return { outcome: outcomeOfResumeAnswer(answer) };
    }
    case NotificationIntentKind.WITHDRAW_BUNDLE_ACCEPTANCE:
    case NotificationIntentKind.ADJUST_BUNDLE_COMPONENT_STOCK:
    case NotificationIntentKind.RESTORE_BUNDLE_COMPONENTS:
      return unsellableBundleAnswerPorts
        ? await answerUnsellableBundle(
            unsellableBundleAnswerPorts,
            intent.action,
            UNSELLABLE_BUNDLE_OPERATIONS[intent.kind],
          )
        : { productIdToOpen: intent.action.productId };
  }
}

const UNSELLABLE_BUNDLE_OPERATIONS = {
  [NotificationIntentKind.WITHDRAW_BUNDLE_ACCEPTANCE]: UnsellableBundleOperation.WITHDRAW,
  [NotificationIntentKind.ADJUST_BUNDLE_COMPONENT_STOCK]: UnsellableBundleOperation.ADJUST_STOCK,
  [NotificationIntentKind.RESTORE_BUNDLE_COMPONENTS]: UnsellableBundleOperation.RESTORE_FROM_TRASH,
};
