import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';

/** What is needed here of the saving account of a product. */
type ProductInput = {
  readonly declinedCount: () => number;
  readonly flush: () => Promise<boolean>;
  readonly hasTextAwaitingButton: () => boolean;
};

export type SavingFailureAfterLeavingNotice = {
  readonly productId: number;
  readonly title: string;
  readonly description: string | null;
  readonly openingLabel: string;
};

/**
 * Saves what was typed, since a listing would go out without it. A change that the seller gave up
 * at its question holds the listing too. Null once everything is saved.
 */
export async function noticeOfInputHoldingListing(
  input: ProductInput,
): Promise<CustomerNotice | null> {
  const declinedCountBefore = input.declinedCount();
  const isSaved = await input.flush();
  if (input.declinedCount() > declinedCountBefore) {
    const text =
      '保存しなかった変更があるため、出品していません。内容を確かめてから、再度お試しください。';
    return { text, errorNumber: '' };
  }
  return isSaved ? null : noticeOfUnsavedInput(input, '出品');
}

/** A listing or a copy takes over the product as the server has it. */
export function noticeOfUnsavedInput(
  { hasTextAwaitingButton }: Pick<ProductInput, 'hasTextAwaitingButton'>,
  heldOperation: '出品' | '複製',
): CustomerNotice {
  const mending = hasTextAwaitingButton() ? '変更を保存すると' : '保存できなかった入力を修正すると';
  return { text: `${mending}${heldOperation}できます`, errorNumber: '' };
}

/** For a change that failed when the screen of its product had gone. */
export function savingFailureAfterLeavingNoticeOf({
  productId,
  productName,
  isOperation,
  failureNotice,
}: {
  readonly productId: number;
  readonly productName: string;
  /** An operation failed, such as a listing. What was typed may be saved all the same. */
  readonly isOperation: boolean;
  /** Null for a text that can't be read, such as a price of "12a". */
  readonly failureNotice: CustomerNotice | null;
}): SavingFailureAfterLeavingNotice {
  return {
    productId,
    title: isOperation
      ? `「${productName}」への操作が終わっていません`
      : `「${productName}」の変更を保存できませんでした`,
    description: failureNotice && textWithErrorNumberOf(failureNotice),
    openingLabel: '商品を開く',
  };
}

export function textWithErrorNumberOf({ text, errorNumber }: CustomerNotice): string {
  return text.includes(errorNumber) ? text : `${text} エラー番号 ${errorNumber}`;
}
