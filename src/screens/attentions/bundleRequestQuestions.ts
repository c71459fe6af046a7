import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { BundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import { BundleRequestQuestionKind } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import type { BundleListingConfirmation } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';
import { valuesByAttentionLineOf } from './attentionsByLine.ts';

export enum BundleRequestAnswerChoice {
  ACCEPT = 'ACCEPT',
  DECLINE = 'DECLINE',
  CONFIRM_BUNDLE_LISTING = 'CONFIRM_BUNDLE_LISTING',
}

/** Leads to a question about a buyer's request for several listings together. */
export type BundleRequestOpening = {
  readonly questionIdentity: string;
  readonly questionKind: BundleRequestQuestionKind;
  readonly bundleRequestId: number;
  readonly platformAccountId: number | null;
};

export type BundleRequestChoiceOffer = {
  readonly choice: BundleRequestAnswerChoice;
  readonly label: string;
  /** What the seller has to confirm before the choice is sent. */
  readonly confirmationText: string | null;
};

/** A product in the bundle, with a variation that Selvio knows. */
export type BundleComponentOffer = { readonly variationId: number; readonly label: string };

type RequestedListing = BundleRequestQuestion['requestedListings'][number];

export function bundleRequestOpeningOf({
  kind,
  subjectKind,
  subjectId,
  platformAccountId,
}: Pick<
  Attention,
  'kind' | 'subjectKind' | 'subjectId' | 'platformAccountId'
>): BundleRequestOpening | null {
  const questionKind = kind && QUESTION_KINDS[kind];
  if (!questionKind || subjectKind !== AttentionSubjectKind.BUNDLE_REQUEST) return null;
  return {
    questionIdentity: `${questionKind}:${subjectId}`,
    questionKind,
    bundleRequestId: subjectId,
    platformAccountId,
  };
}

export function bundleRequestOpeningsByLineOf(
  attentions: readonly Attention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
): ReadonlyMap<string, readonly BundleRequestOpening[]> {
  return valuesByAttentionLineOf(attentions, accountPlatforms, bundleRequestOpeningOf);
}

export function bundleRequestPlatformNameOf(
  [opening]: readonly Pick<BundleRequestOpening, 'platformAccountId'>[],
  accountPlatforms: readonly Pick<AccountPlatform, 'platformAccountId' | 'platformName'>[],
): string {
  const account = accountPlatforms.find(
    (one) => one.platformAccountId === opening?.platformAccountId,
  );
  return account?.platformName ?? PLATFORM_FALLBACK_NAME;
}

export function bundleRequestQuestionTitleOf(
  questionKind: BundleRequestQuestionKind,
  platformName: string,
): string {
  return questionKind === BundleRequestQuestionKind.REPLY_AWAITED
    ? `${platformName}のまとめ依頼`
    : 'まとめ依頼の商品の確定';
}

export function describeBundleRequestQuestion(
  questionKind: BundleRequestQuestionKind,
  question: BundleRequestQuestion,
  platformName: string,
): {
  readonly title: string;
  readonly texts: readonly string[];
  readonly choiceOffers: readonly BundleRequestChoiceOffer[];
} {
  const { requestOutcome, acceptTaskState, requestedListings, suggestedPrice } = question;
  const stateText =
    TEXT_BY_REQUEST_OUTCOME.get(requestOutcome) ?? TEXT_BY_ACCEPT_TASK_STATE.get(acceptTaskState);
  const canChoose =
    requestOutcome === null && acceptTaskState !== 'IN_FLIGHT' && acceptTaskState !== 'UNCERTAIN';
  // An accepted bundle has taken these listings itself: that is no obstacle.
  const isAcceptable = questionKind === BundleRequestQuestionKind.REPLY_AWAITED && canChoose;
  const closingText = isAcceptable && isAnyObstructed(question) ? NOT_ACCEPTABLE_TEXT : stateText;
  return {
    title: bundleRequestQuestionTitleOf(questionKind, platformName),
    texts: [
      'まとめて購入したいと依頼された商品:',
      ...requestedListings.map((listing) => {
        const obstacleText = isAcceptable ? obstacleTextOf(listing) : '';
        return `・${requestedListingTextOf(listing)}${obstacleText}`;
      }),
      `希望価格: ${formatNumberJa(suggestedPrice)} 円`,
      ...(closingText ? [closingText] : []),
    ],
    choiceOffers: canChoose ? choiceOffersOf(questionKind, question) : [],
  };
}

export function bundleComponentOffersOf({
  requestedListings,
}: Pick<BundleRequestQuestion, 'requestedListings'>): readonly BundleComponentOffer[] {
  const offers = new Map<number, BundleComponentOffer>();
  for (const listing of requestedListings) {
    const { variationId } = listing;
    if (variationId === null || offers.has(variationId)) continue;
    offers.set(variationId, { variationId, label: requestedListingTextOf(listing) });
  }
  return [...offers.values()];
}

/** The selection is the listing that the seller chose, once it is read. */
export function isConfirmationSendable(
  selection: { readonly bundleListing: BundleListing } | null,
  componentVariationIds: ReadonlySet<number>,
): boolean {
  return selection !== null && componentVariationIds.size > 0;
}

export function bundleListingConfirmationOf(
  externalItemId: string,
  bundleListing: BundleListing,
  componentOffers: readonly BundleComponentOffer[],
  chosenVariationIds: ReadonlySet<number>,
): BundleListingConfirmation {
  return {
    externalItemId,
    bundleListing,
    componentVariationIds: componentOffers
      .map(({ variationId }) => variationId)
      .filter((variationId) => chosenVariationIds.has(variationId)),
  };
}

const QUESTION_KINDS: Readonly<Partial<Record<AttentionKind, BundleRequestQuestionKind>>> = {
  [AttentionKind.BUNDLE_REQUEST_REPLY_AWAITED]: BundleRequestQuestionKind.REPLY_AWAITED,
  [AttentionKind.BUNDLE_PAGE_CONFIRMATION_AWAITED]:
    BundleRequestQuestionKind.PAGE_CONFIRMATION_AWAITED,
};

const TEXT_BY_REQUEST_OUTCOME: ReadonlyMap<string | null, string> = new Map([
  ['BUNDLED', 'このまとめ依頼は、まとめ商品を記録して終わっています。'],
  ['DECLINED', 'このまとめ依頼は、すでに「承諾しない」を選んでいます。'],
]);

const TEXT_BY_ACCEPT_TASK_STATE: ReadonlyMap<string | null, string> = new Map([
  ['WAITING', '承諾をフリマに送る順番を待っています。'],
  ['IN_FLIGHT', '承諾をフリマに送っています。送り終えるまで、ほかの選択はできません。'],
  [
    'UNCERTAIN',
    '承諾がフリマに届いたかを確かめています。確かめ終えるまで、ほかの選択はできません。',
  ],
  ['FAILED', '承諾をフリマに送信できませんでした。通知の「まとめて再試行」で送り直せます。'],
]);

/** Each text follows the name of its listing. */
const TEXT_BY_SALE_OBSTACLE: ReadonlyMap<string, string> = new Map([
  ['REQUESTED_LISTING_NOT_IMPORTED', '先に取り込んでください'],
  ['REQUESTED_LISTING_PAGE_NOT_SINGLE_VARIATION', '種類が 2 つ以上載っています'],
  ['REQUESTED_PRODUCT_TRASHED_OR_DELETED', 'ゴミ箱にあるか、削除されています'],
  ['REQUESTED_VARIATION_DELETED', '種類が削除されています'],
  ['REQUESTED_LISTING_NOT_OPEN', 'もう出品中ではありません（売れた・取り下げた）'],
  ['BUNDLE_SELLABLE_QUANTITY_ZERO', '在庫が足りません'],
  ['SHIPPING_VALUES_TO_CHOOSE', '配送の設定が決まっていないか、ほかの商品と違います'],
]);

const NOT_ACCEPTABLE_TEXT =
  'このままでは、Selvio で承諾できません。購入者へのご連絡は、フリマのアプリで行ってください。';

const DECLINE_CONFIRMATION_TEXT =
  '「承諾しない」を選ぶと、Selvio ではこのまとめ依頼を終えます（フリマには何も送りません）。購入者へのご連絡は、フリマのアプリで行ってください。';

function choiceOffersOf(
  questionKind: BundleRequestQuestionKind,
  question: BundleRequestQuestion,
): readonly BundleRequestChoiceOffer[] {
  const declineOffer = (label: string) => ({
    choice: BundleRequestAnswerChoice.DECLINE,
    label,
    confirmationText: DECLINE_CONFIRMATION_TEXT,
  });
  if (questionKind === BundleRequestQuestionKind.REPLY_AWAITED) {
    const acceptOffer = {
      choice: BundleRequestAnswerChoice.ACCEPT,
      label: 'Selvio で承諾する',
      confirmationText: null,
    };
    const canAccept = question.acceptTaskState === null && !isAnyObstructed(question);
    return [...(canAccept ? [acceptOffer] : []), declineOffer('承諾しない')];
  }
  const confirmingOffer = {
    choice: BundleRequestAnswerChoice.CONFIRM_BUNDLE_LISTING,
    label: 'まとめ商品を確定する',
    confirmationText: null,
  };
  return [
    ...(question.candidateListings.length > 0 ? [confirmingOffer] : []),
    declineOffer('まとめ依頼は承諾しなかった'),
  ];
}

function isAnyObstructed({ requestedListings }: BundleRequestQuestion): boolean {
  return requestedListings.some(({ saleObstacle }) => saleObstacle);
}

function obstacleTextOf({ saleObstacle }: RequestedListing): string {
  if (!saleObstacle) return '';
  return `: ${TEXT_BY_SALE_OBSTACLE.get(saleObstacle) ?? 'ほかの商品とまとめて売れません'}`;
}

function requestedListingTextOf({
  externalItemId,
  productName,
  variationName,
}: RequestedListing): string {
  if (productName === null) return `Selvio に取り込んでいない出品（${externalItemId}）`;
  return variationName ? `${productName}（${variationName}）` : productName;
}
