import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  type SendingOutcome,
  sendWithCountConfirmation,
} from '#screens/catalogue/confirmations/confirmedSending.ts';
import {
  CountConfirmationStage,
  type RequestedCountConfirmation,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import {
  requestedCountConfirmationOfAnswer,
  type ServerAnswer,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export const DELETION_BUTTON_LABEL = '削除';
export const SENDING_BUTTON_LABEL = '送信中…';
export const TRASHED_PRODUCT_ACTION_HEADING = '操作';

export function isTrashedProductActionShown(tab: ProductListTab): boolean {
  return tab === ProductListTab.TRASH;
}

export function restoringButtonNameOf(productName: string): string {
  return `${productName}を元に戻す`;
}

export function deletionButtonNameOf(productName: string): string {
  return `${productName}を削除する`;
}

export function restoredTextOf(productName: string): string {
  return `「${productName}」を元に戻しました。売るには、商品の画面で「出品する」を押してください。`;
}

export function deletedTextOf(productName: string): string {
  return `「${productName}」を削除しました。`;
}

/** The count is that of the comments that wait to be sent. */
export function productDeletionConfirmationOf(
  productName: string,
  { count, stage }: RequestedCountConfirmation,
): Confirmation {
  const lines = [
    ...(stage === CountConfirmationStage.COUNT_CHANGED
      ? ['取り消されるコメントの送信の数が変わりました。再度ご確認ください。']
      : []),
    `「${productName}」をゴミ箱から削除します。この操作は元に戻せません。`,
    ...(count > 0 ? [`${count} 件のコメントの送信も一緒に取り消されます。`] : []),
  ];
  return {
    title: '商品を削除しますか？',
    description: lines.join('\n'),
    sections: [],
    confirmLabel: '削除する',
  };
}

export function deleteTrashedProductWithConfirmation<Answer extends ServerAnswer>({
  productName,
  send,
  askUser,
}: {
  readonly productName: string;
  readonly send: (confirmedCount: number | null) => Promise<Answer>;
  readonly askUser: (confirmation: Confirmation) => Promise<boolean>;
}): Promise<SendingOutcome<Answer>> {
  return sendWithCountConfirmation({
    send,
    requestedCountConfirmationOf: requestedCountConfirmationOfAnswer,
    confirmationContentOf: (requested) => productDeletionConfirmationOf(productName, requested),
    askUser,
  });
}
