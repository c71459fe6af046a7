import type { ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { UncertainListingResolutionChoice } from '#screens/catalogue/product/productAnswerEnums.ts';
import { stockReturnSubjectOf } from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { AttentionChoiceOffer, AttentionQuestion } from './attentionQuestions.ts';

export const ATTENTION_ANSWER_SHEET_TITLE = '対応を選ぶ';
export const ATTENTION_ANSWER_SENT_TEXT = '選んだ内容を送りました。';
export const STOCK_GONE_TO_SHORT_TRADE_TEXT =
  '戻った物は在庫不足だった取引に回るので、在庫は増えません。';
export const ATTENTION_CONFIRMATION_BACK_LABEL = '戻る';

export function answerSheetTitleOf(
  questions: readonly Pick<AttentionQuestion, 'cancellationQuestion'>[],
): string {
  return questions.every(({ cancellationQuestion }) => cancellationQuestion)
    ? 'キャンセルされた商品をどうしますか'
    : ATTENTION_ANSWER_SHEET_TITLE;
}

export function questionCountTextOf({
  ordinal,
  totalCount,
}: {
  readonly ordinal: number;
  readonly totalCount: number;
}): string {
  return `${ordinal} 件目 / ${totalCount} 件`;
}

export function attentionAnswerSubjectOf(
  productName: string,
  { cancellationQuestion }: Pick<AttentionQuestion, 'cancellationQuestion'>,
  platformName: string,
): { readonly name: string; readonly detail: string } {
  return cancellationQuestion
    ? stockReturnSubjectOf(cancellationQuestion, platformName)
    : { name: productName, detail: platformName };
}

export function attentionChoiceLineOffersOf(
  choiceOffers: readonly Pick<AttentionChoiceOffer, 'choice' | 'label'>[],
  unavailableChoices: readonly string[],
): readonly ChoiceOffer[] {
  return choiceOffers.map(({ choice, label }) => ({
    choiceName: choice,
    label,
    unavailableReason: unavailableChoices.includes(choice) ? unavailableReasonOf(choice) : null,
  }));
}

export function confirmationTextOfChoice(
  choiceOffers: readonly Pick<AttentionChoiceOffer, 'choice' | 'confirmationText'>[],
  choice: string,
): string | null {
  return choiceOffers.find((offer) => offer.choice === choice)?.confirmationText ?? null;
}

export function confirmedChoiceLabelOf(label: string): string {
  return `${label}（確かめた）`;
}

function unavailableReasonOf(choice: string): string {
  return choice === UncertainListingResolutionChoice.LINK_LISTING
    ? '紐付ける出品を選ぶと押せます。'
    : '今は選べません。';
}
