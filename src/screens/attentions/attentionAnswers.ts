import { QUESTION_SETTLED_TEXT } from '#screens/catalogue/attentions/settledQuestion.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import { awaitedInputsTextOf } from '#screens/catalogue/product/needsSettingLines.ts';
import {
  ListingExclusionReason,
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type StockReturnAnswered,
  StockReturnChoice,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { unmetExistenceConditionTextOf } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import type {
  AttentionAnswerServerPort,
  StockReturnAnswer,
} from '#screens/server/attentions/attentionAnswerServer.ts';
import type { NamedLinkCandidate } from '#screens/server/imports/importScreenServer.ts';
import { STOCK_GONE_TO_SHORT_TRADE_TEXT } from './attentionAnswerSheetTexts.ts';
import type { AttentionQuestion } from './attentionQuestions.ts';

/** What the seller's answer came to. */
export type AnswerOutcome = {
  /** The question waits no longer, whoever settled it. */
  readonly isAnswered: boolean;
  readonly shouldReread: boolean;
  readonly notice: CustomerNotice | null;
  /** The answer may have been taken although nothing came back. */
  readonly isEndOpen?: boolean;
};

/** The listing on the marketplace that an uncertain listing became. */
export type LinkTarget = {
  readonly externalItemId: string;
  readonly urlId: string | null;
  readonly listingSwitchId: number;
};

export function listingTaskWarningAnswerOf(
  { consentableWarningKindCode }: Pick<AttentionQuestion, 'consentableWarningKindCode'>,
  choice: WarningAnswerChoice,
): Parameters<AttentionAnswerServerPort['answerListingTaskWarning']>[1] {
  const isSentAsIs = choice === WarningAnswerChoice.SEND_AS_IS;
  return { choice, consentedWarningKindCode: isSentAsIs ? consentableWarningKindCode : null };
}

/** The answer holds for the content that the seller saw. */
export function pageContentWarningAnswerOf(
  { warningContentHash }: Pick<AttentionQuestion, 'warningContentHash'>,
  choice: WarningAnswerChoice,
): Parameters<AttentionAnswerServerPort['answerPageContentWarning']>[1] {
  return { choice, contentHash: warningContentHash ?? '' };
}

export function uncertainListingResolutionOf(
  resolutionChoice: UncertainListingResolutionChoice,
  linkTarget: LinkTarget | null,
  isConfirmed = false,
): Parameters<AttentionAnswerServerPort['resolveUncertainListing']>[1] {
  const isLinked = resolutionChoice === UncertainListingResolutionChoice.LINK_LISTING;
  return {
    resolutionChoice,
    isRelistConfirmed: isConfirmed && resolutionChoice === UncertainListingResolutionChoice.RELIST,
    listingToLink:
      isLinked && linkTarget
        ? {
            externalItemId: linkTarget.externalItemId,
            urlId: linkTarget.urlId,
            listedVariations: [
              { listingSwitchId: linkTarget.listingSwitchId, externalVariantId: null },
            ],
          }
        : null,
  };
}

export function uncertainListingSwitchIdOf(
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  listingTaskId: number,
): number | null {
  const listingSwitch = listingSettings
    .flatMap(({ listingSwitches }) => listingSwitches)
    .find(({ listingTask }) => listingTask?.listingTaskId === listingTaskId);
  return listingSwitch?.listingSwitchId ?? null;
}

export function linkTargetsOf(
  linkCandidates: readonly NamedLinkCandidate[],
  platformAccountId: number | null,
): readonly NamedLinkCandidate[] {
  return linkCandidates.filter((candidate) => candidate.platformAccountId === platformAccountId);
}

export function answerOutcomeOf(answer: ServerAnswer): AnswerOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    return { isAnswered: true, shouldReread: true, notice: null };
  }
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    return {
      isAnswered: false,
      shouldReread: false,
      notice: noticeOfFailedAnswer(answer),
      isEndOpen: isEndOpen(answer),
    };
  }
  const isAnswered = REASONS_OF_SETTLED_QUESTIONS.has(answer.refusalReason);
  return {
    isAnswered,
    // The question remains, about other content.
    shouldReread: isAnswered || answer.refusalReason === 'CONTENT_ISSUE_REWRITTEN',
    notice: isAnswered
      ? { text: QUESTION_SETTLED_TEXT, errorNumber: answer.errorNumber }
      : failureNoticeOf(answer),
  };
}

export function stockReturnResultTextsOf(
  { stockReturnChoice }: Pick<StockReturnAnswer, 'stockReturnChoice'>,
  {
    returnedQuantity,
    relistedListingSwitches,
    resumedListingSwitches: { length: resumedCount },
    excludedListingSwitches,
  }: StockReturnAnswered,
  listingOffers: readonly { readonly listingSwitchId: number; readonly label: string }[],
  product: Pick<ProductDetail, 'basePrice' | 'listingSettings' | 'variations'>,
): readonly string[] {
  const labelOf = (listingSwitchId: number) =>
    listingOffers.find((one) => one.listingSwitchId === listingSwitchId)?.label ??
    PLATFORM_FALLBACK_NAME;
  const heldTexts = relistedListingSwitches.flatMap(({ listingSwitchId }) => {
    const listingSetting = product.listingSettings.find(({ listingSwitches }) =>
      listingSwitches.some((one) => one.listingSwitchId === listingSwitchId),
    );
    const awaitedText = listingSetting && awaitedInputsTextOf(listingSetting, product);
    return awaitedText
      ? `${labelOf(listingSwitchId)}: 商品の画面で${awaitedText}を入力すると、出品が始まります。`
      : [];
  });
  const plannedCount = relistedListingSwitches.length - heldTexts.length;
  const isReturned = stockReturnChoice === StockReturnChoice.RETURN_STOCK;
  return [
    ...(returnedQuantity > 0 ? [`在庫を ${returnedQuantity} 戻しました。`] : []),
    ...(isReturned && returnedQuantity === 0 ? [STOCK_GONE_TO_SHORT_TRADE_TEXT] : []),
    ...(plannedCount > 0 ? [`出品の予定を作りました（${plannedCount} 件）。`] : []),
    ...heldTexts,
    ...(resumedCount > 0 ? [`キャンセルで止まった出品を再開します（${resumedCount} 件）。`] : []),
    ...excludedListingSwitches.map(
      (excluded) => `${labelOf(excluded.listingSwitchId)}: ${exclusionTextOf(excluded)}`,
    ),
  ];
}

const REASONS_OF_SETTLED_QUESTIONS: ReadonlySet<string> = new Set([
  'WARNED_LISTING_TASK_ABSENT',
  'LISTING_TASK_NOT_WARNING_HELD',
  'WARNED_LISTING_PAGE_ABSENT',
  'CONTENT_ISSUE_NOT_AWAITING_REPLY',
  'LISTING_TASK_ABSENT',
  'LISTING_TASK_NOT_UNCERTAIN',
  'SALE_CANCELLATION_ABSENT',
  'NO_QUESTION_TO_ANSWER',
]);

function exclusionTextOf({
  exclusionReason,
  unmetExistenceConditions,
}: StockReturnAnswered['excludedListingSwitches'][number]): string {
  switch (exclusionReason) {
    case ListingExclusionReason.ALREADY_ON_SALE:
      return 'すでに出品中です。';
    case ListingExclusionReason.LISTING_IN_PROGRESS:
      return '出品の処理中です。終わるまでお待ちください。';
    default:
      return unmetExistenceConditions.map(unmetExistenceConditionTextOf).join('');
  }
}
