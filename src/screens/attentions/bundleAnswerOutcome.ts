import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { AnswerOutcome } from './attentionAnswers.ts';
import { BundleRequestAnswerChoice } from './bundleRequestQuestions.ts';

export function bundleAnswerOutcomeOf(
  choice: BundleRequestAnswerChoice,
  answer: ServerAnswer,
): AnswerOutcome & { readonly resultText: string | null } {
  if (answer.kind === ServerAnswerKind.DONE) {
    return {
      isAnswered: true,
      shouldReread: true,
      notice: null,
      resultText: RESULT_TEXTS[choice],
    };
  }
  const generalNotice = noticeOfFailedAnswer(answer);
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    return {
      isAnswered: false,
      shouldReread: false,
      notice: generalNotice,
      isEndOpen: isEndOpen(answer),
      resultText: null,
    };
  }
  const isSettledElsewhere = REASONS_OF_SETTLED_REQUESTS.has(answer.refusalReason);
  return {
    isAnswered: isSettledElsewhere,
    shouldReread: isSettledElsewhere,
    notice: {
      text: TEXT_BY_REFUSAL_REASON.get(answer.refusalReason) ?? generalNotice.text,
      errorNumber: answer.errorNumber,
    },
    resultText: null,
  };
}

const RESULT_TEXTS: Readonly<Record<BundleRequestAnswerChoice, string>> = {
  [BundleRequestAnswerChoice.ACCEPT]:
    '承諾をフリマに送る順番に入れました。送り終えると、フリマにまとめ商品が出品されます。',
  [BundleRequestAnswerChoice.DECLINE]:
    'このまとめ依頼で「承諾しない」を選びました。購入者へのご連絡は、フリマのアプリで行ってください。',
  [BundleRequestAnswerChoice.CONFIRM_BUNDLE_LISTING]:
    'まとめ商品を記録しました。まとめ商品が売れると、中身の商品の在庫が減ります。',
};

const REASONS_OF_SETTLED_REQUESTS: ReadonlySet<string> = new Set([
  'BUNDLE_REQUEST_ABSENT',
  'BUNDLE_REQUEST_ABSENT_FOR_SELLER',
  'BUNDLE_REQUEST_ALREADY_BUNDLED',
  'BUNDLE_REQUEST_ALREADY_DECLINED',
  'BUNDLE_REQUEST_ALREADY_FINISHED',
]);

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ['BUNDLE_REQUEST_ABSENT', 'まとめ依頼が見つかりません。画面を読み直してください。'],
  ['BUNDLE_REQUEST_ABSENT_FOR_SELLER', 'まとめ依頼が見つかりません。画面を読み直してください。'],
  [
    'REQUESTED_LISTING_PAGE_NOT_SINGLE_VARIATION',
    '依頼された出品に、種類が 2 つ以上載っています。Selvio では承諾できません。フリマのアプリで対応してください。',
  ],
  ['BUNDLE_REQUEST_ALREADY_BUNDLED', 'このまとめ依頼は、まとめ商品を記録して終わっています。'],
  ['BUNDLE_REQUEST_ALREADY_DECLINED', 'このまとめ依頼は、すでに「承諾しない」を選んでいます。'],
  ['BUNDLE_REQUEST_ALREADY_FINISHED', 'このまとめ依頼は、もう終わっています。'],
  ['BUNDLE_REQUEST_EXPIRED', 'まとめ依頼の確認の期限を過ぎたため、承諾できません。'],
  [
    'REQUESTED_LISTING_NOT_IMPORTED',
    '依頼された出品に、Selvio に取り込んでいない出品があります。先に取り込んでから承諾してください。',
  ],
  ['REQUESTED_PRODUCT_TRASHED_OR_DELETED', '依頼された商品が、ゴミ箱にあるか削除されています。'],
  ['REQUESTED_VARIATION_DELETED', '依頼された商品の種類が削除されています。'],
  [
    'REQUESTED_LISTING_NOT_OPEN',
    '依頼された出品のうち、出品中でないものがあります（売れた・取り下げた）。',
  ],
  ['BUNDLE_SELLABLE_QUANTITY_ZERO', 'まとめた場合の在庫が足りないため、承諾できません。'],
  [
    'SHIPPING_VALUES_TO_CHOOSE',
    '元の出品の配送の設定がそろっていないため、Selvio では承諾できません（配送の設定を選ぶ欄はまだありません）。フリマのアプリで対応してください。',
  ],
  [
    'CHOSEN_SHIPPING_VALUES_NOT_USABLE',
    '選んだ配送の設定では承諾できません。フリマのアプリで対応してください。',
  ],
  ['ACCEPT_BEING_SENT', '承諾を送っている（送った結果を確かめている）ので、閉じられません。'],
  ['SALE_INTAKE_ABSENT_FOR_SELLER', '売却が見つかりません。画面を読み直してください。'],
  ['SALE_INTAKE_NOT_UNLINKED', 'この売却は、もう紐付け待ちではありません。'],
  [
    'BUNDLE_LISTING_ALREADY_REGISTERED',
    'この出品は、もう Selvio の出品として記録されています。ほかの候補を選んでください。',
  ],
  [
    'BUNDLE_LISTING_DESCRIPTION_NOT_READ',
    'まとめ商品の説明を読めなかったため、記録できません。再度お試しください。',
  ],
  [
    'COMPONENT_VARIATION_NOT_OF_SELLER',
    '選んだ中身の商品が見つかりません。画面を読み直してください。',
  ],
]);
