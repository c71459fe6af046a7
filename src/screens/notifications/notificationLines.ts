import {
  NOTIFICATION_ANSWER_LABEL,
  type NotificationAnswerOpening,
} from '#screens/attentions/notificationAnswerOpening.ts';
import {
  type AnswerUnsellableBundleAction,
  describeNotification,
  NotificationActionKind,
  type NotificationDescription,
} from '#screens/attentions/notificationDescription.ts';
import {
  type NotificationMarkPicture,
  notificationMarkPictureOf,
} from '#screens/attentions/notificationMarks.ts';
import { UNSELLABLE_BUNDLE_LABELS } from '#screens/attentions/unsellableBundle.ts';
import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  EventLineActionKind,
  EventMarkTone,
  EventOperationWeight,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import {
  NotificationKind,
  type ScreenNotification,
  UnsellableBundleAlternativeKind,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import {
  type NotificationIntent,
  NotificationIntentKind,
  type NotificationLineAction,
} from './notificationIntents.ts';
import { arrangeNotifications } from './notificationPaging.ts';
import { PLATFORM_LOGIN_PLACE_TEXT, SEEN_NOTIFICATIONS_TEXTS } from './notificationScreenTexts.ts';
import {
  linkRelistSkippedToSales,
  RELIST_SKIPPED_ON_SALE_TEXTS,
  type SoldNoticeFacts,
  soldNoticeFactsOf,
} from './soldNoticeFacts.ts';

type Platform = { readonly platformCode: string; readonly platformName: string };

export type NotificationLine = {
  readonly notificationId: number;
  readonly markPicture: NotificationMarkPicture;
  readonly markTone: EventMarkTone;
  readonly title: string;
  readonly timeText: string;
  readonly subject: {
    readonly name: string;
    readonly imageUrl: string | null;
    readonly platform: Platform | null;
  } | null;
  readonly soldFacts: SoldNoticeFacts | null;
  readonly bodyTexts: readonly string[];
  readonly consequenceNoteTexts: readonly string[];
  readonly action: NotificationLineAction;
  /** Set once the seller has settled the notification. */
  readonly stateMarkText?: string;
};

export type NotificationGroups = {
  readonly attentionLines: readonly NotificationLine[];
  readonly freshLines: readonly NotificationLine[];
};

/** What can be done where the screen is shown. */
export type NotificationLineAbilities = {
  /** Null when no window here answers it. */
  readonly answerOpeningOf: (notification: ScreenNotification) => NotificationAnswerOpening | null;
  readonly canAnswerUnsellableBundle: boolean;
  readonly hostKind: ScreenHostKind;
  readonly canLogInToPlatformsHere: boolean;
  readonly declaredPlatforms: readonly Platform[];
};

export function describeNotificationGroups(
  notifications: readonly ScreenNotification[],
  now: Date,
  abilities: NotificationLineAbilities,
): NotificationGroups {
  const { lineOf, notificationsToShow } = linesOf(notifications, now, abilities);
  const arranged = arrangeNotifications(notificationsToShow);
  return {
    attentionLines: arranged.filter(({ isInformational }) => !isInformational).map(lineOf),
    freshLines: arranged.filter(({ isInformational }) => isInformational).map(lineOf),
  };
}

/** In the order in which the server lists them. */
export function describeSeenNotificationLines(
  notifications: readonly ScreenNotification[],
  now: Date,
  abilities: NotificationLineAbilities,
): readonly NotificationLine[] {
  const { lineOf, notificationsToShow } = linesOf(notifications, now, abilities);
  return notificationsToShow.map((notification) => {
    const line = lineOf(notification);
    if (notification.isInformational) return line;
    const { product } = notification;
    return {
      ...line,
      markTone: EventMarkTone.PLAIN,
      stateMarkText: SEEN_NOTIFICATIONS_TEXTS.settledMark,
      action: product
        ? destinationTo({ kind: NotificationIntentKind.OPEN_PRODUCT, productId: product.productId })
        : { kind: EventLineActionKind.NONE },
    };
  });
}

function linesOf(
  notifications: readonly ScreenNotification[],
  now: Date,
  abilities: NotificationLineAbilities,
) {
  const { notificationsToShow, soldNotificationIdsWithRelistSkipped } =
    linkRelistSkippedToSales(notifications);
  const lineOf = (notification: ScreenNotification): NotificationLine => {
    const { createdAt, isInformational, notificationId, notificationKind, soldNotice, title } =
      notification;
    const description = describeNotification(notification);
    const isRelistSkipped = soldNotificationIdsWithRelistSkipped.has(notificationId);
    return {
      notificationId,
      markPicture: notificationMarkPictureOf(notificationKind),
      markTone: markToneOf(notification),
      title,
      timeText: elapsedTextSinceContact(createdAt, now),
      subject: subjectOf(notification, description),
      soldFacts: soldNotice && soldNoticeFactsOf(soldNotice, abilities.declaredPlatforms),
      bodyTexts: bodyTextsOf(notification, abilities),
      consequenceNoteTexts: isRelistSkipped ? [RELIST_SKIPPED_ON_SALE_TEXTS.note] : [],
      action: actionOf(notification, description, abilities, !isInformational || isRelistSkipped),
    };
  };
  return { notificationsToShow, lineOf };
}

function markToneOf({ isInformational, notificationKind }: ScreenNotification): EventMarkTone {
  if (!isInformational) return EventMarkTone.ATTENTION;
  return notificationKind === NotificationKind.SOLD ? EventMarkTone.SOLD : EventMarkTone.PLAIN;
}

/** What the texts don't name: where it happened, and to which product. */
function subjectOf(
  { platform, product, title }: ScreenNotification,
  { shouldShowPlatformName }: NotificationDescription,
): NotificationLine['subject'] {
  const names = [
    platform && shouldShowPlatformName ? platform.platformName : null,
    product && !title.includes(product.productName) ? product.productName : null,
  ].filter((name) => name !== null);
  return names.length > 0
    ? { name: names.join('・'), imageUrl: product?.coverImageUrl ?? null, platform }
    : null;
}

function bodyTextsOf(
  { bodyTexts, notificationKind, soldNotice }: ScreenNotification,
  { hostKind }: NotificationLineAbilities,
): readonly string[] {
  // The facts of the sale take the texts' place.
  if (soldNotice) return [];
  return notificationKind === NotificationKind.NOT_LOGGED_IN &&
    hostKind === ScreenHostKind.WEB_SCREEN
    ? [...bodyTexts, PLATFORM_LOGIN_PLACE_TEXT]
    : bodyTexts;
}

/** A line without buttons leads to its destination as a whole. */
function actionOf(
  notification: ScreenNotification,
  description: NotificationDescription,
  abilities: NotificationLineAbilities,
  hasButtons: boolean,
): NotificationLineAction {
  const { action, retryableFailuresEntrance: entrance } = description;
  const destination = destinationOf(description, abilities);
  switch (action.kind) {
    case NotificationActionKind.ANSWER_UNSELLABLE_BUNDLE:
      return unsellableBundleActionOf(action, abilities);
    case NotificationActionKind.RETRY_ACCOUNT_FAILURES:
      return settlingWith(
        {
          label: action.label,
          intent: { kind: NotificationIntentKind.RETRY_ACCOUNT_FAILURES, action },
        },
        entrance && {
          label: entrance.label,
          intent: { kind: NotificationIntentKind.OPEN_RETRYABLE_FAILURES, entrance },
        },
      );
    case NotificationActionKind.ANSWER_STOPPED_BULK_OPERATION:
      if (notification.isInformational) return { kind: EventLineActionKind.NONE };
      return settlingWith(
        {
          label: action.continueLabel,
          intent: { kind: NotificationIntentKind.CONTINUE_STOPPED_BULK, action },
        },
        {
          label: action.abortLabel,
          intent: { kind: NotificationIntentKind.ABORT_STOPPED_BULK, action },
        },
      );
  }
  const opening = notification.isInformational ? null : abilities.answerOpeningOf(notification);
  if (opening) {
    return settlingWith(
      {
        label: NOTIFICATION_ANSWER_LABEL,
        intent: {
          kind: NotificationIntentKind.OPEN_ANSWER_SHEET,
          opening,
          productCoverImageUrl: notification.product?.coverImageUrl ?? null,
        },
      },
      action.kind === NotificationActionKind.ANSWER_ON_PRODUCT ? destination : null,
    );
  }
  if (!destination) return { kind: EventLineActionKind.NONE };
  return hasButtons
    ? {
        kind: EventLineActionKind.OPERATIONS,
        primary: { ...destination, weight: EventOperationWeight.MOVING },
        quiet: null,
      }
    : destinationTo(destination.intent);
}

type Operation = { readonly label: string; readonly intent: NotificationIntent };

function destinationOf(
  { action }: NotificationDescription,
  { canLogInToPlatformsHere }: NotificationLineAbilities,
): Operation | null {
  switch (action.kind) {
    case NotificationActionKind.OPEN_PRODUCT:
      return {
        label: action.label,
        intent: { kind: NotificationIntentKind.OPEN_PRODUCT, productId: action.productId },
      };
    case NotificationActionKind.ANSWER_ON_PRODUCT:
      return {
        label: action.label,
        intent: {
          kind: NotificationIntentKind.OPEN_PRODUCT_ATTENTIONS,
          productId: action.productId,
        },
      };
    case NotificationActionKind.OPEN_SETTINGS:
      return {
        label: canLogInToPlatformsHere ? action.label : '設定を開く',
        intent: { kind: NotificationIntentKind.OPEN_SETTINGS, platformCode: action.platformCode },
      };
    case NotificationActionKind.OPEN_SALES:
      return { label: action.label, intent: { kind: NotificationIntentKind.OPEN_SALES } };
    case NotificationActionKind.OPEN_BULK_HISTORY:
      return { label: action.label, intent: { kind: NotificationIntentKind.OPEN_BULK_HISTORY } };
    default:
      return null;
  }
}

function unsellableBundleActionOf(
  action: AnswerUnsellableBundleAction,
  { canAnswerUnsellableBundle }: NotificationLineAbilities,
): NotificationLineAction {
  const { alternative, productId } = action;
  if (!canAnswerUnsellableBundle) {
    return destinationTo({ kind: NotificationIntentKind.OPEN_PRODUCT, productId });
  }
  return settlingWith(
    {
      label: UNSELLABLE_BUNDLE_LABELS.withdraw,
      intent: { kind: NotificationIntentKind.WITHDRAW_BUNDLE_ACCEPTANCE, action },
    },
    alternative && {
      label: UNSELLABLE_BUNDLE_LABELS[alternative],
      intent: { kind: INTENT_BY_ALTERNATIVE[alternative], action },
    },
  );
}

const INTENT_BY_ALTERNATIVE = {
  [UnsellableBundleAlternativeKind.ADJUST_STOCK]:
    NotificationIntentKind.ADJUST_BUNDLE_COMPONENT_STOCK,
  [UnsellableBundleAlternativeKind.RESTORE_FROM_TRASH]:
    NotificationIntentKind.RESTORE_BUNDLE_COMPONENTS,
} as const;

function settlingWith(primary: Operation, quiet: Operation | null): NotificationLineAction {
  return {
    kind: EventLineActionKind.OPERATIONS,
    primary: { ...primary, weight: EventOperationWeight.SETTLING },
    quiet,
  };
}

function destinationTo(intent: NotificationIntent): NotificationLineAction {
  return { kind: EventLineActionKind.DESTINATION, intent };
}
