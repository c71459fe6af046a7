import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { LinkTargetProduct, LinkVariation } from './linkVariationPlan.ts';
import { type ListingSnapshot, SnapshotListingState } from './listingSnapshots.ts';

export enum ZeroStockLinkChoice {
  RESTOCK_AND_KEEP_LISTING = 'RESTOCK_AND_KEEP_LISTING',
  KEEP_ZERO_AND_END_LISTING = 'KEEP_ZERO_AND_END_LISTING',
}

export const RESTOCK_CHOICE_LABELS: Readonly<Record<ZeroStockLinkChoice, string>> = {
  RESTOCK_AND_KEEP_LISTING: '在庫を入れて出品を続ける',
  KEEP_ZERO_AND_END_LISTING: '在庫 0 のまま出品を終える',
};

export type RestockInput = {
  readonly choice: ZeroStockLinkChoice | null;
  readonly enteredStock: string;
};

export const EMPTY_RESTOCK_INPUT: RestockInput = { choice: null, enteredStock: '' };

export type ZeroStockQuestion = { readonly variationId: number; readonly text: string };

export type ZeroStockLinkAnswer = {
  readonly variationId: number;
  readonly choice: ZeroStockLinkChoice;
  /** At least 1; null when the listing ends. */
  readonly restockQuantity: number | null;
};

type NotAnswered = { readonly notice: CustomerNotice };

export function readRestockInput(input: RestockInput | undefined):
  | {
      readonly isRead: true;
      readonly choice: ZeroStockLinkChoice;
      readonly restockQuantity: number | null;
    }
  | ({ readonly isRead: false } & NotAnswered) {
  const choice = input?.choice;
  if (!choice) {
    return {
      isRead: false,
      notice: noticeOfError(ImportScreenErrorNumber.CONFIRMATION_NOT_ANSWERED),
    };
  }
  if (choice === ZeroStockLinkChoice.KEEP_ZERO_AND_END_LISTING) {
    return { isRead: true, choice, restockQuantity: null };
  }
  const entered = readWholeNumberText(input.enteredStock);
  return entered.kind === WholeNumberReadingKind.WHOLE_NUMBER && entered.wholeNumber >= 1
    ? { isRead: true, choice, restockQuantity: entered.wholeNumber }
    : {
        isRead: false,
        notice: noticeOfError(ImportScreenErrorNumber.RESTOCK_QUANTITY_NOT_ENTERED),
      };
}

/** A listing that is on sale would be linked to something that is sold out. */
export function zeroStockQuestionsOf(
  listingState: SnapshotListingState,
  linkVariations: readonly LinkVariation[],
  { variations }: LinkTargetProduct,
): readonly ZeroStockQuestion[] {
  if (listingState !== SnapshotListingState.OPEN) return [];
  return linkVariations.flatMap(({ variationId }) => {
    const variation = variations.find((one) => one.variationId === variationId);
    if (variation?.stock !== 0) return [];
    const { name } = variation;
    const subject = name === null ? '紐付ける種類' : `紐付ける種類「${name}」`;
    return [{ variationId, text: `${subject}の在庫は 0 です。` }];
  });
}

export function settleZeroStockAnswers(
  questions: readonly ZeroStockQuestion[],
  inputs: ReadonlyMap<number, RestockInput>,
):
  | { readonly isSettled: true; readonly answers: readonly ZeroStockLinkAnswer[] }
  | ({ readonly isSettled: false } & NotAnswered) {
  const answers: ZeroStockLinkAnswer[] = [];
  for (const { variationId } of questions) {
    const reading = readRestockInput(inputs.get(variationId));
    if (!reading.isRead) return { isSettled: false, notice: reading.notice };
    const { choice, restockQuantity } = reading;
    answers.push({ variationId, choice, restockQuantity });
  }
  return { isSettled: true, answers };
}

export type PreviouslyLinkedQuestion = {
  readonly productId: number;
  readonly text: string;
  readonly linkChoiceLabel: string;
  readonly newProductChoiceLabel: string;
};

export function previouslyLinkedQuestionOf({
  similarExistingProducts,
}: Pick<ListingSnapshot, 'similarExistingProducts'>): PreviouslyLinkedQuestion | null {
  const product = similarExistingProducts.find(
    ({ isPreviouslyLinkedProduct }) => isPreviouslyLinkedProduct,
  );
  return product
    ? {
        productId: product.productId,
        text: `この出品は前に『${product.name}』に紐付いていました。新しい商品にすると、同じ品物が 2 つの商品になり、二重に売れることがあります。`,
        linkChoiceLabel: '前の商品に紐付ける',
        newProductChoiceLabel: '新しい商品にする',
      }
    : null;
}
