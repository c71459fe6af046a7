import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { SaleIntakeAwaitingAnswerState } from '#screens/catalogue/sales/saleRecords.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { BUNDLE_AS_LINK_TARGET_TEXT } from '#screens/listingLinks/linkedListingTexts.ts';
import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { OPEN_PRODUCT_LABEL } from './saleAttentions.ts';

export type SaleNotice = CustomerNotice & { readonly followUps?: readonly NoticeFollowUp[] };

/** For every request that the sales screen sends to the server. */
export function noticeOfSaleAnswer(
  answer: FailedServerAnswer,
  /** The product that the sale was to be linked to. */
  productId?: number,
): SaleNotice {
  if (answer.kind !== ServerAnswerKind.REFUSED) return noticeOfFailedAnswer(answer);
  const { errorNumber, refusalReason } = answer;
  const text = TEXT_BY_REFUSAL_REASON.get(refusalReason);
  if (!text) return noticeOfFailedAnswer(answer);
  return refusalReason === SELLING_PAGE_ALREADY_EXISTS && productId
    ? { text, errorNumber, followUps: [stockLinkOf(productId)] }
    : { text, errorNumber };
}

/** Only the product's content always shows its stock, or the way to that of each variation. */
function stockLinkOf(productId: number): NoticeFollowUp {
  return {
    kind: NoticeFollowUpKind.SCREEN_LINK,
    label: OPEN_PRODUCT_LABEL,
    screenPath: productScreenPathOf(productId, { kind: ProductScreenFocusKind.PRODUCT_CONTENT }),
  };
}

const SELLING_PAGE_ALREADY_EXISTS = 'SELLING_PAGE_ALREADY_EXISTS';

const SALE_ABSENT_TEXT = 'この売却は見つかりませんでした。画面を読み直してください。';

const SALE_LINKED_OR_IGNORED_TEXT =
  'この売却は、もう紐付けたか対象外にしています。画面を読み直してください。';
const SALE_SETTLED_TEXT = 'この売却は、すでに処理されています。';

/** For a sale that an earlier answer has settled, or may have settled. */
export const EARLIER_ANSWER_TEXTS: Readonly<Record<SaleIntakeAwaitingAnswerState, string>> = {
  [SaleIntakeAwaitingAnswerState.UNLINKED]: SALE_LINKED_OR_IGNORED_TEXT,
  [SaleIntakeAwaitingAnswerState.UNCONFIRMED]: SALE_SETTLED_TEXT,
};

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ['SALE_INTAKE_ABSENT', SALE_ABSENT_TEXT],
  ['SALE_INTAKE_ABSENT_FOR_SELLER', SALE_ABSENT_TEXT],
  ['LINK_TARGET_PRODUCT_ABSENT', '紐付ける商品が見つかりませんでした。画面を読み直してください。'],
  ['SALE_INTAKE_NOT_UNLINKED', SALE_LINKED_OR_IGNORED_TEXT],
  [
    'LINK_TARGET_PRODUCT_NOT_ACTIVE',
    '紐付ける商品がゴミ箱にあります。ゴミ箱から戻してから、再度紐付けてください。',
  ],
  ['LINK_TARGET_PRODUCT_IS_BUNDLE', BUNDLE_AS_LINK_TARGET_TEXT],
  [
    'SALE_INTAKE_ACCOUNT_RELEASED',
    'このアカウントは未登録アカウントなので、売却を紐付けられません。',
  ],
  [
    'PLATFORM_NOT_PROTECTABLE',
    'このフリマは今 Selvio で扱っていないため、売却を紐付けられません。',
  ],
  ['PLATFORM_HAS_QUANTITY', 'このフリマの出品は、取り込み画面から商品に紐付けてください。'],
  [
    'LISTING_PAGE_ALREADY_REGISTERED',
    'この出品は、もう Selvio の商品に紐付いています。画面を読み直してください。',
  ],
  [
    'LINKED_VARIATION_DELETED',
    '紐付ける種類が削除されています。ほかの種類を選んで、再度紐付けてください。',
  ],
  [
    SELLING_PAGE_ALREADY_EXISTS,
    'この商品は、このアカウントで既に出品中です。同じ商品を 2 つ紐付けないよう、紐付けませんでした。この商品が売れたのなら、商品の画面で在庫を減らしてください。',
  ],
  ['LINK_TARGET_PRICE_NOT_ENTERED', '商品の基準価格を入力してから紐付けてください。'],
  [
    'SALE_INTAKE_IN_PROGRESS',
    'この売却は、いま確認中です。時間をおいてから、画面を読み直してください。',
  ],
  ['SALE_INTAKE_ALREADY_SETTLED', SALE_SETTLED_TEXT],
  [
    'BUNDLE_REQUEST_ABSENT_FOR_SELLER',
    'まとめ依頼が見つかりませんでした。画面を読み直してください。',
  ],
  [
    'BUNDLE_REQUEST_ALREADY_FINISHED',
    'このまとめ依頼は、もう終わっています。画面を読み直してください。',
  ],
  [
    'BUNDLE_LISTING_ALREADY_REGISTERED',
    'この出品は、もう Selvio に記録されています。画面を読み直してください。',
  ],
  [
    'BUNDLE_LISTING_DESCRIPTION_NOT_READ',
    'まとめ商品の説明を読み込めなかったため、記録できません。再度お試しください。',
  ],
  [
    'COMPONENT_VARIATION_NOT_OF_SELLER',
    '選んだ中身の商品が見つかりません。画面を読み直して、選び直してください。',
  ],
  [
    'DECLARED_UNSOLD_ON_UNLINKED_SALE_INTAKE',
    'この売却の状態が変わりました。画面を読み直してください。',
  ],
]);
