import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** Why a product can't be listed yet with what stands on the screen. */
export enum ProductInputSaving {
  SAVING = 'SAVING',
  /** Something typed is not saved, and not on its way. */
  NOT_SAVED = 'NOT_SAVED',
}

export type SavingFailureAfterLeavingNotice = {
  readonly productId: number;
  readonly title: string;
  readonly description: string | null;
  readonly openingLabel: string;
};

export function productInputSavingOf(
  account: Pick<SavingAccount, 'isSaving' | 'hasUnsavedText'>,
): ProductInputSaving | null {
  if (account.isSaving()) return ProductInputSaving.SAVING;
  return account.hasUnsavedText() ? ProductInputSaving.NOT_SAVED : null;
}

/** For a change that failed when the screen of its product had gone. */
export function savingFailureAfterLeavingNoticeOf({
  productId,
  productName,
  failureNotice,
}: {
  readonly productId: number;
  readonly productName: string;
  /** Null for a text that can't be read, such as a price of "12a". */
  readonly failureNotice: CustomerNotice | null;
}): SavingFailureAfterLeavingNotice {
  return {
    productId,
    title: `「${productName}」の変更を保存できませんでした`,
    description: failureNotice && textWithErrorNumberOf(failureNotice),
    openingLabel: '商品を開く',
  };
}

function textWithErrorNumberOf({ text, errorNumber }: CustomerNotice): string {
  return text.includes(errorNumber) ? text : `${text} エラー番号 ${errorNumber}`;
}
