import { consentableWarningKindCodeOf } from '#executor/platforms/listingWarnings.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import {
  AttentionQuestionKind,
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  type StockReturnChoice,
  stockReturnChoiceLineOffersOf,
  stockReturnQuestionTextOf,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import { valuesByAttentionLineOf } from './attentionsByLine.ts';
import { contentIssueWarningTextsOf, listingWarningTextsOf } from './platformWarningTexts.ts';

/** An attention that the seller settles by an answer. */
export type AttentionQuestion = {
  /** Stays the same when the product is read again. */
  readonly questionIdentity: string;
  readonly questionKind: AttentionQuestionKind;
  /** The listing task's, the listing page's or the sale cancellation's. */
  readonly subjectId: number;
  readonly platformAccountId: number | null;
  /** Names what a page content warning is about. */
  readonly warningContentHash: string | null;
  readonly warningTexts: readonly string[];
  /** The seller may consent to such a warning once for later listings. */
  readonly consentableWarningKindCode: string | null;
  readonly cancellationQuestion: CancellationQuestion | null;
};

type AnswerChoice = WarningAnswerChoice | UncertainListingResolutionChoice | StockReturnChoice;

export type AttentionChoiceOffer = {
  readonly choice: AnswerChoice;
  readonly label: string;
  /** What the seller has to confirm before the choice is sent. */
  readonly confirmationText: string | null;
};

export type AttentionQuestionDescription = {
  readonly title: string;
  readonly text: string;
  readonly choiceOffers: readonly AttentionChoiceOffer[];
};

/** Null when there is nothing to answer, or not enough is known. */
export function attentionQuestionOf(
  attention: Omit<Attention, 'serverKindText' | 'isFailureRetryable'>,
  platformCode: string | null,
): AttentionQuestion | null {
  const questionKind = questionKindOf(attention);
  const { subjectId, platformAccountId, warningContentHash } = attention;
  const listingWarningContent = attention.listingWarning?.content;
  const cancellationQuestion = attention.cancellationQuestion ?? null;
  if (
    questionKind === null ||
    (questionKind === AttentionQuestionKind.PAGE_CONTENT_WARNING && warningContentHash === null) ||
    (questionKind === AttentionQuestionKind.SALE_CANCELLATION && !cancellationQuestion)
  ) {
    return null;
  }
  const isListingWarning = questionKind === AttentionQuestionKind.LISTING_TASK_WARNING;
  const isContentWarning = questionKind === AttentionQuestionKind.PAGE_CONTENT_WARNING;
  const warningTexts = () => {
    if (isListingWarning) return listingWarningTextsOf(listingWarningContent);
    return isContentWarning && attention.contentIssueWarning
      ? contentIssueWarningTextsOf(attention.contentIssueWarning)
      : [];
  };
  return {
    questionIdentity: `${questionKind}:${subjectId}`,
    questionKind,
    subjectId,
    platformAccountId,
    warningContentHash: isContentWarning ? warningContentHash : null,
    warningTexts: warningTexts(),
    consentableWarningKindCode:
      isListingWarning && platformCode !== null
        ? consentableWarningKindCodeOf(platformCode, listingWarningContent ?? null)
        : null,
    cancellationQuestion,
  };
}

export function answerQuestionsByLineOf(
  attentions: readonly Attention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
): ReadonlyMap<string, readonly AttentionQuestion[]> {
  return valuesByAttentionLineOf(attentions, accountPlatforms, (attention) => {
    const account = accountPlatforms.find(
      (one) => one.platformAccountId === attention.platformAccountId,
    );
    return attentionQuestionOf(attention, account?.platformCode ?? null);
  });
}

export function describeAttentionQuestion(
  { questionKind, cancellationQuestion }: AttentionQuestion,
  platformName: string,
): AttentionQuestionDescription {
  switch (questionKind) {
    case AttentionQuestionKind.LISTING_TASK_WARNING:
      return {
        title: `${platformName}の出品前の警告`,
        text: `${platformName}が出品の前に警告を返しました。そのまま出品するか、やめるかを選んでください。`,
        choiceOffers: [
          offer(WarningAnswerChoice.SEND_AS_IS, 'そのまま出品する'),
          offer(WarningAnswerChoice.WITHHOLD, 'やめる'),
        ],
      };
    case AttentionQuestionKind.PAGE_CONTENT_WARNING:
      return {
        title: `${platformName}の反映の警告`,
        text: `${platformName}が内容の反映に警告を返しました。そのまま反映するか、やめるかを選んでください。やめると、この内容は送らず、次に内容を変えたときに改めて送ります。`,
        choiceOffers: [
          offer(WarningAnswerChoice.SEND_AS_IS, 'そのまま反映する'),
          offer(WarningAnswerChoice.WITHHOLD, 'やめる'),
        ],
      };
    case AttentionQuestionKind.UNCERTAIN_LISTING:
      return {
        title: `${platformName}に出品できたか分かりません`,
        text: `${platformName}への出品の結果が分かりません。もう一度出品するか、フリマにできていた出品と紐付けるか、やめるかを選んでください。`,
        choiceOffers: [
          offer(
            UncertainListingResolutionChoice.RELIST,
            'もう一度出品する',
            `${platformName}の出品中の一覧に同じ商品が無いことを確認してから再度出品してください。出ていれば「この出品と紐付ける」を選んでください。`,
          ),
          offer(UncertainListingResolutionChoice.LINK_LISTING, 'この出品と紐付ける'),
          offer(
            UncertainListingResolutionChoice.WITHDRAW,
            'やめる',
            'フリマに出品できていることがあります。そのときは、後から出品できたと分かっても Selvio には取り込まれない未取り込みの出品として残ります（売れると未取り込みの出品の売却になります）。やめますか？',
          ),
        ],
      };
    case AttentionQuestionKind.SALE_CANCELLATION:
      return {
        title: '取引がキャンセルされました',
        text: cancellationQuestion ? stockReturnQuestionTextOf(cancellationQuestion) : '',
        choiceOffers: cancellationQuestion
          ? stockReturnChoiceLineOffersOf(cancellationQuestion).map(
              ({ choiceName, label }) => offer(choiceName as StockReturnChoice, label), // its choices are named so
            )
          : [],
      };
  }
}

function questionKindOf({
  kind,
  subjectKind,
}: Pick<Attention, 'kind' | 'subjectKind'>): AttentionQuestionKind | null {
  return QUESTION_KINDS.get(`${kind}:${subjectKind}`) ?? null;
}

const QUESTION_KINDS: ReadonlyMap<string, AttentionQuestionKind> = new Map([
  [
    `${AttentionKind.WARNING_REPLY_AWAITED}:${AttentionSubjectKind.LISTING_TASK}`,
    AttentionQuestionKind.LISTING_TASK_WARNING,
  ],
  [
    `${AttentionKind.WARNING_REPLY_AWAITED}:${AttentionSubjectKind.LISTING_PAGE}`,
    AttentionQuestionKind.PAGE_CONTENT_WARNING,
  ],
  [
    `${AttentionKind.LISTING_RESULT_UNCERTAIN}:${AttentionSubjectKind.LISTING_TASK}`,
    AttentionQuestionKind.UNCERTAIN_LISTING,
  ],
  [
    `${AttentionKind.SALE_CANCELLATION_REPLY_AWAITED}:${AttentionSubjectKind.SALE_CANCELLATION}`,
    AttentionQuestionKind.SALE_CANCELLATION,
  ],
]);

function offer(
  choice: AnswerChoice,
  label: string,
  confirmationText: string | null = null,
): AttentionChoiceOffer {
  return { choice, label, confirmationText };
}
