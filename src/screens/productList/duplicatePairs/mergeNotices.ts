import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import {
  MergeBlocker,
  type MergeDirection,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type RefusedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { RelinkingRefusalDetails } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import { DuplicateProductPairScreenErrorNumber, noticeOfEntry } from '../state/errors.ts';

/** The step whose answer stopped a merge. */
export enum MergeStopStage {
  RELINK = 'RELINK',
  TRASH = 'TRASH',
}

export type FailedMergeAnswer = FailedServerAnswer<Partial<RelinkingRefusalDetails>>;

export const UNEXPECTED_MERGING_ANSWER_NOTICE = noticeOfEntry(
  DuplicateProductPairScreenErrorNumber.MERGING_ANSWER_UNEXPECTED,
);

/** The server decides what can be merged, and may know reasons that this version doesn't. */
function mergeBlockerNoticeOf(mergeBlocker: string): CustomerNotice {
  const known = Object.values(MergeBlocker).find((one) => one === mergeBlocker);
  return known
    ? noticeOfEntry(DuplicateProductPairScreenErrorNumber[`MERGE_BLOCKED_BY_${known}`])
    : UNEXPECTED_MERGING_ANSWER_NOTICE;
}

/** Null when the products can be merged this way. */
export function firstMergeBlockerNoticeOf({
  mergeBlockers: [firstBlocker],
}: Pick<MergeDirection, 'mergeBlockers'>): CustomerNotice | null {
  return firstBlocker === undefined ? null : mergeBlockerNoticeOf(firstBlocker);
}

export function mergeStopNoticeOf(
  answer: FailedMergeAnswer,
  stage: MergeStopStage,
): CustomerNotice {
  switch (answer.kind) {
    case ServerAnswerKind.SERVER_MISTAKE:
      return generalStopNoticeOf(answer.errorNumber);
    case ServerAnswerKind.REFUSED: {
      const { errorNumber, refusalReason } = answer;
      const text =
        (stage === MergeStopStage.RELINK && textOfNewBlocker(answer)) ||
        TEXT_BY_REFUSAL_REASON[stage].get(refusalReason);
      return text ? { text, errorNumber } : generalStopNoticeOf(errorNumber);
    }
    default:
      return failureNoticeOf(answer);
  }
}

function generalStopNoticeOf(errorNumber: string): CustomerNotice {
  return {
    text: `1 つにできませんでした。「もう一度確かめる」を押して、内容をご確認ください。\n${platformFailureInquiryLineOf(errorNumber)}`,
    errorNumber,
  };
}

const MERGE_BLOCKED = 'DUPLICATE_PRODUCT_MERGE_BLOCKED';

/** Something changed since the seller saw the pair. */
function textOfNewBlocker({
  mergeBlockers = [],
  refusalReason,
}: RefusedServerAnswer<Partial<RelinkingRefusalDetails>>): string | undefined {
  if (refusalReason !== MERGE_BLOCKED) return undefined;
  return TEXTS_OF_NEW_BLOCKERS.find(([blocker]) => mergeBlockers.includes(blocker))?.[1];
}

/** What the seller must know most comes first. */
const TEXTS_OF_NEW_BLOCKERS: readonly (readonly [MergeBlocker, string])[] = [
  [
    MergeBlocker.LISTING_PAGE_HAS_SALES,
    '1 つにする前に、移す出品が売れました。残すほうの商品の出品は、まだ出品中です。同じ品物なら、残すほうの商品を開いて在庫をご確認ください。',
  ],
  [
    MergeBlocker.STOCKS_DIFFER,
    '1 つにする前に在庫が変わったため、1 つにするのを止めました。どちらかが売れた場合は、もう片方の出品がまだ出品中です。商品を開いて在庫をご確認ください。',
  ],
  [
    MergeBlocker.PAGE_SYNC_IN_PROGRESS,
    '出品の内容を送っている途中のため、1 つにするのを止めました。時間をおいてから「もう一度確かめる」を押してください。',
  ],
  [
    MergeBlocker.IMAGES_UNLIKE_SENT,
    '写真の変更がまだフリマに送られていないため、1 つにするのを止めました。時間をおいてから「もう一度確かめる」を押してください。',
  ],
  [
    MergeBlocker.CONDITIONS_DIFFER,
    '同じ品物かを確かめた後に、商品の状態が変わったため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
  ],
  [
    MergeBlocker.PRICES_DIFFER_WITHOUT_PLATFORM_PRICE,
    '同じ品物かを確かめた後に、価格が変わったため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
  ],
];

const TEXT_BY_REFUSAL_REASON: Readonly<Record<MergeStopStage, ReadonlyMap<string, string>>> = {
  [MergeStopStage.RELINK]: new Map([
    [
      MERGE_BLOCKED,
      '同じ品物かを確かめた後に出品が変わったため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
    ],
    [
      'LINK_TARGET_CHANGED_SINCE_SEEN',
      'ほかの端末で出品の紐付け先が変わったため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
    ],
    [
      'LINK_TARGET_PRODUCT_TRASHED',
      '残すほうの商品がゴミ箱にあるため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
    ],
    [
      'ZERO_STOCK_CHOICE_MISSING',
      '残すほうの商品の在庫が 0 のため、1 つにするのを止めました。どちらかが売れた場合は、もう片方の出品がまだ出品中です。商品を開いて在庫をご確認ください。',
    ],
    [
      'PAGE_ENDING_NOT_CONFIRMED',
      '1 つにすると、ほかのフリマの出品が終わるため、1 つにするのを止めました。商品を開いて在庫をご確認ください。',
    ],
    [
      'PLATFORM_CONTENT_NOT_KEEPABLE',
      '1 つにすると、移す出品の内容が変わるため、1 つにするのを止めました。商品を開いて、2 つの商品の内容（説明・写真など）をご確認ください。',
    ],
  ]),
  [MergeStopStage.TRASH]: new Map([
    [
      'PAGE_ENDING_NOT_CONFIRMED',
      '残さないほうの商品に出品中の出品があるため、ゴミ箱に入れずに止めました。「もう一度確かめる」を押してください。',
    ],
    [
      'LISTING_IN_PROGRESS',
      '残さないほうの商品が出品の処理中のため、ゴミ箱に入れずに止めました。時間をおいてから「もう一度確かめる」を押してください。',
    ],
    [
      MERGE_BLOCKED,
      '1 つにする途中で在庫が変わったため、残さないほうの商品をゴミ箱に入れずに止めました。商品を開いて在庫をご確認ください。',
    ],
    [
      'KEPT_PRODUCT_NOT_ACTIVE',
      '残すほうの商品がゴミ箱にあるため、1 つにするのを止めました。「もう一度確かめる」を押してください。',
    ],
  ]),
};
