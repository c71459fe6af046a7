import {
  type AnswerWindowPorts,
  canOpenAnswerSheet,
  NOTIFICATION_ANSWER_LABEL,
  type NotificationAnswerOpening,
  notificationAnswerOpeningOf,
} from '#screens/attentions/notificationAnswerOpening.ts';
import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
} from '#screens/catalogue/sales/saleRecords.ts';
import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { describeSaleIntake } from './saleIntakeDescription.ts';

/** Something about a sale that waits for the seller. */
export type SaleAttention = {
  readonly identity: string;
  readonly occurredAt: Date;
  /** Decides which mark is shown. */
  readonly notificationKind: NotificationKind | null;
  readonly title: string;
  readonly elapsedText: string;
  readonly subject: {
    readonly name: string;
    readonly imageUrl: string | null;
    readonly platform: { readonly platformCode: string; readonly platformName: string } | null;
  } | null;
  readonly bodyTexts: readonly string[];
  readonly operation: SaleAttentionOperation | null;
  /** Stands beside an answer that may need a look at the product first. */
  readonly productPath: string | null;
};

export enum SaleAttentionOperationKind {
  ANSWER_NOTIFICATION = 'ANSWER_NOTIFICATION',
  ANSWER_SALE_INTAKE = 'ANSWER_SALE_INTAKE',
  OPEN_PRODUCT = 'OPEN_PRODUCT',
}

export type SaleAttentionOperation = { readonly label: string } & (
  | {
      readonly kind: SaleAttentionOperationKind.ANSWER_NOTIFICATION;
      readonly opening: NotificationAnswerOpening;
    }
  | {
      readonly kind: SaleAttentionOperationKind.ANSWER_SALE_INTAKE;
      readonly saleIntake: SaleIntakeAwaitingAnswer;
    }
  | { readonly kind: SaleAttentionOperationKind.OPEN_PRODUCT; readonly productPath: string }
);

export const OPEN_PRODUCT_LABEL = '商品を開く';

/** The newest first. */
export function saleAttentionsOf(
  notifications: readonly ScreenNotification[],
  saleIntakes: readonly SaleIntakeAwaitingAnswer[],
  now: Date,
  answerPorts: AnswerWindowPorts,
): readonly SaleAttention[] {
  // Sorting keeps this order among attentions of the same moment.
  return [
    ...notifications
      .toSorted((one, other) => other.notificationId - one.notificationId)
      .map((notification) => attentionOfNotification(notification, now, answerPorts)),
    ...saleIntakes
      .toSorted((one, other) => other.saleIntakeId - one.saleIntakeId)
      .map((saleIntake) => attentionOfSaleIntake(saleIntake, now)),
  ].sort((one, other) => other.occurredAt.getTime() - one.occurredAt.getTime());
}

function attentionOfNotification(
  notification: ScreenNotification,
  now: Date,
  answerPorts: AnswerWindowPorts,
): SaleAttention {
  const { createdAt, notificationId, notificationKind, product } = notification;
  const operation = product && operationOf(notification, product.productId, answerPorts);
  const isCancellationAnswered =
    notificationKind === NotificationKind.SALE_CANCELLED &&
    operation?.kind === SaleAttentionOperationKind.ANSWER_NOTIFICATION;
  return {
    identity: `notification:${notificationId}`,
    occurredAt: createdAt,
    notificationKind,
    title: notification.title,
    elapsedText: elapsedTextSinceContact(createdAt, now),
    subject: product && {
      name: product.productName,
      imageUrl: product.coverImageUrl,
      platform: null,
    },
    bodyTexts: notification.bodyTexts,
    operation,
    productPath: product && isCancellationAnswered ? productScreenPathOf(product.productId) : null,
  };
}

function operationOf(
  notification: ScreenNotification,
  productId: number,
  answerPorts: AnswerWindowPorts,
): SaleAttentionOperation {
  const opening = notificationAnswerOpeningOf(notification);
  if (opening && canOpenAnswerSheet(opening, answerPorts)) {
    const kind = SaleAttentionOperationKind.ANSWER_NOTIFICATION;
    return { kind, label: NOTIFICATION_ANSWER_LABEL, opening };
  }
  const kind = SaleAttentionOperationKind.OPEN_PRODUCT;
  return notification.notificationKind === NotificationKind.SALE_CANCELLED
    ? {
        kind,
        label: NOTIFICATION_ANSWER_LABEL,
        productPath: productScreenPathOf(productId, { kind: ProductScreenFocusKind.ATTENTIONS }),
      }
    : { kind, label: OPEN_PRODUCT_LABEL, productPath: productScreenPathOf(productId) };
}

export function attentionOfSaleIntake(
  saleIntake: SaleIntakeAwaitingAnswer,
  now: Date,
  titleRead: string | null = null,
): SaleAttention {
  const { firstSeenAt, platformCode, platformName, saleIntakeId, state } = saleIntake;
  const { elapsedText, factTexts, headline, stateLabel, stockNotice } = describeSaleIntake(
    saleIntake,
    now,
    titleRead,
  );
  return {
    identity: `sale-intake:${saleIntakeId}`,
    occurredAt: firstSeenAt,
    notificationKind:
      state === SaleIntakeAwaitingAnswerState.UNLINKED
        ? NotificationKind.SALE_UNLINKED
        : NotificationKind.SALE_UNCONFIRMED,
    title: stateLabel,
    elapsedText,
    subject: { name: headline, imageUrl: null, platform: { platformCode, platformName } },
    bodyTexts: [factTexts.join('・'), ...(stockNotice === null ? [] : [stockNotice])],
    operation: {
      kind: SaleAttentionOperationKind.ANSWER_SALE_INTAKE,
      label: NOTIFICATION_ANSWER_LABEL,
      saleIntake,
    },
    productPath: null,
  };
}
