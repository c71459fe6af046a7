import { SaveEnd, type SaveOutcome } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export function contentSavingResultOf(
  answer: ServerAnswer,
  /** The seller said no to what the change would do to the listings. */
  isConfirmationDeclined = false,
): SaveOutcome {
  if (answer.kind === ServerAnswerKind.DONE) return { end: SaveEnd.SAVED, notice: null };
  return isConfirmationDeclined
    ? { end: SaveEnd.DECLINED, notice: null }
    : { end: saveEndOfAnswer(answer), notice: productContentNoticeOfFailedAnswer(answer) };
}

/** Also for photos, codes for phones and the texts of variations. */
export function productContentNoticeOfFailedAnswer(answer: FailedServerAnswer): CustomerNotice {
  const text =
    answer.kind === ServerAnswerKind.REFUSED && TEXT_BY_REFUSAL_REASON.get(answer.refusalReason);
  return text ? { text, errorNumber: answer.errorNumber } : noticeOfFailedAnswer(answer);
}

const VARIATION_DELETED_TEXT = 'この種類は削除されています。商品を開き直してください。';
const IMAGES_CHANGED_TEXT = '画像が変わっています。商品を開き直してください。';

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  [
    'PRODUCT_TEXT_BEING_GENERATED_BY_AI',
    'AI で商品名と説明を作っています。作り終えてから保存してください。',
  ],
  ['REQUIRED_VARIATION_NAME_REMOVED', '種類が 2 つ以上のときは、全ての種類に名前が必要です。'],
  ['VARIATION_ABSENT', VARIATION_DELETED_TEXT],
  ['VARIATION_NOT_OF_PRODUCT', VARIATION_DELETED_TEXT],
  [
    'CODE_CLEARING_NOT_CONFIRMED',
    'SKU・JAN が消えることの確認が済んでいません。再度保存してください。',
  ],
  ['PRODUCT_IMAGE_LIMIT_REACHED', '画像は 20 枚までです。'],
  ['LAST_IMAGE', '最後の 1 枚の画像は削除できません。'],
  ['IMAGE_ABSENT', 'この画像は削除されています。商品を開き直してください。'],
  ['IMAGES_CHANGED', IMAGES_CHANGED_TEXT],
  ['IMAGE_OF_OTHER_PRODUCT', IMAGES_CHANGED_TEXT],
]);
