import * as z from 'zod/mini';
import type { ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { anyObject, listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

export enum CancellationQuestionKind {
  ASK_WHETHER_TO_RETURN_STOCK = 'ASK_WHETHER_TO_RETURN_STOCK',
  /** The sold variation was deleted. */
  ASK_WHERE_TO_RETURN_STOCK = 'ASK_WHERE_TO_RETURN_STOCK',
  /** The stock is back already. */
  ASK_WHETHER_TO_RELIST = 'ASK_WHETHER_TO_RELIST',
}

export enum StockReturnChoice {
  RETURN_STOCK = 'RETURN_STOCK',
  KEEP_STOCK = 'KEEP_STOCK',
}

const questionedVariation = record({
  variationId: z.int(),
  productName: z.string(),
  variationName: z.nullable(z.string()),
  stock: z.int(),
});

/** What the seller is asked about the stock of a cancelled sale. */
export const cancellationQuestion = record(
  {
    questionKind: z.enum(CancellationQuestionKind),
    cancelledQuantity: z.int(),
    soldVariation: questionedVariation,
    isSoldVariationDeleted: z.boolean(),
    /** The stock of a bundle is held by the products in it. */
    isBundleVariation: z.boolean(),
    returnDestinations: listOf(questionedVariation),
    componentReturnQuestions: listOf(
      record({
        componentVariation: questionedVariation,
        returnDestinations: listOf(questionedVariation),
      }),
    ),
    listingSwitchChoices: listOf(
      record({
        listingSwitchId: z.int(),
        variation: questionedVariation,
        platformCode: z.string(),
      }),
    ),
  },
  { questionKind: 'question' },
);

/** What followed from the seller's answer. */
export const stockReturnAnswered = record({
  returnedQuantity: z.int(),
  relistedListingSwitches: listOf(record({ listingSwitchId: z.int() })),
  resumedListingSwitches: listOf(anyObject),
  excludedListingSwitches: listOf(
    record({
      listingSwitchId: z.int(),
      exclusionReason: z.string(),
      unmetExistenceConditions: listOf(z.coerce.string()),
    }),
  ),
});

export type StockReturnAnswered = RecordOf<typeof stockReturnAnswered>;
type QuestionedVariation = RecordOf<typeof questionedVariation>;
export type CancellationQuestion = RecordOf<typeof cancellationQuestion>;
type ComponentReturnQuestion = CancellationQuestion['componentReturnQuestions'][number];

export const STOCK_RETURN_CHOICE_GROUP_LABEL = '在庫を戻すか';
export const STOCK_RETURN_LISTING_GROUP_LABEL = '出品するフリマ';
export const STOCK_RETURN_SEND_LABEL = 'この内容で送る';
export const STOCK_RETURN_SENDING_LABEL = '送っています…';
/** Names the choice that leaves a component's stock as it is. */
export const KEEP_COMPONENT_CHOICE_NAME = 'KEEP';

export function questionedVariationLabelOf(variation: QuestionedVariation): string {
  return variation.variationName
    ? `${variation.productName} ${variation.variationName}`
    : variation.productName;
}

export function isRelistQuestion(question: CancellationQuestion): boolean {
  return question.questionKind === CancellationQuestionKind.ASK_WHETHER_TO_RELIST;
}

/** The stock has to go to another variation. */
export function isDeletedVariationQuestion(question: CancellationQuestion): boolean {
  return (
    !isRelistQuestion(question) && question.isSoldVariationDeleted && !question.isBundleVariation
  );
}

export function stockReturnQuestionTextOf(question: CancellationQuestion): string {
  if (isRelistQuestion(question)) {
    return 'キャンセルされた取引の在庫は戻してあります。出品するかを選んでください。';
  }
  // The question tells the present stock, since the seller may have put the piece back by hand already.
  if (question.isBundleVariation) {
    const text = 'まとめ商品の取引がキャンセルされました。中身の在庫を戻すかを選んでください。';
    const stockTexts = question.returnDestinations
      .filter(({ stock }) => stock > 0)
      .map((variation) => `${questionedVariationLabelOf(variation)} が ${variation.stock}`);
    return stockTexts.length === 0 ? text : `${text}今の在庫は、${stockTexts.join('、')} です。`;
  }
  if (!isDeletedVariationQuestion(question)) {
    const { cancelledQuantity, soldVariation } = question;
    const { stock } = soldVariation;
    const stockText =
      stock === 0 ? '' : `今の在庫は ${stock} で、戻すと ${stock + cancelledQuantity} になります。`;
    return `キャンセルされた取引の商品を、在庫に戻すかを選んでください。${stockText}`;
  }
  const label = questionedVariationLabelOf(question.soldVariation);
  return question.returnDestinations.length === 0
    ? `売れた種類（${label}）は削除済みで、在庫を戻せる種類がありません（商品がゴミ箱にあるか、削除していない種類がありません）。「在庫を戻さない」を選んでください。`
    : `売れた種類（${label}）は削除済みです。在庫を戻す種類を選んでください（戻さないも選べます）。`;
}

export function componentReturnQuestionTextOf(question: ComponentReturnQuestion): string {
  const label = questionedVariationLabelOf(question.componentVariation);
  return question.returnDestinations.length === 0
    ? `中身（${label}）は削除済みで、戻せる種類がありません（この中身は戻しません）。`
    : `中身（${label}）は削除済みです。戻す先を選んでください（戻さないも選べます）。`;
}

export function stockReturnChoiceOffersOf(
  question: CancellationQuestion,
): readonly StockReturnChoice[] {
  if (isRelistQuestion(question)) return [];
  return isDeletedVariationQuestion(question) && question.returnDestinations.length === 0
    ? [StockReturnChoice.KEEP_STOCK]
    : [StockReturnChoice.RETURN_STOCK, StockReturnChoice.KEEP_STOCK];
}

export function stockReturnSubjectOf(
  question: CancellationQuestion,
  platformName: string,
): { readonly name: string; readonly detail: string } {
  return {
    name: questionedVariationLabelOf(question.soldVariation),
    detail: `${platformName}・${question.cancelledQuantity} 個`,
  };
}

export function stockReturnChoiceLineOffersOf(
  question: CancellationQuestion,
): readonly ChoiceOffer[] {
  return stockReturnChoiceOffersOf(question).map((choice) => ({
    choiceName: choice,
    label: LABEL_BY_CHOICE[choice],
  }));
}

export function returnDestinationChoiceOffersOf(
  destinations: readonly QuestionedVariation[],
  canKeep: boolean,
): readonly ChoiceOffer[] {
  return [
    ...destinations.map((variation) => ({
      choiceName: String(variation.variationId),
      label: questionedVariationLabelOf(variation),
    })),
    ...(canKeep ? [{ choiceName: KEEP_COMPONENT_CHOICE_NAME, label: '戻さない' }] : []),
  ];
}

/** Null keeps the stock as it is; without a choice there is no name. */
export function returnDestinationChoiceNameOf(
  variationId: number | null | undefined,
): string | null {
  if (variationId === undefined) return null;
  return variationId === null ? KEEP_COMPONENT_CHOICE_NAME : String(variationId);
}

export function returnDestinationVariationIdOf(choiceName: string): number | null {
  return choiceName === KEEP_COMPONENT_CHOICE_NAME ? null : Number(choiceName);
}

const LABEL_BY_CHOICE: Readonly<Record<StockReturnChoice, string>> = {
  RETURN_STOCK: '在庫を戻す',
  KEEP_STOCK: '在庫を戻さない',
};
