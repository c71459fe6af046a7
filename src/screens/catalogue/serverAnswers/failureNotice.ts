import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { failureGuideOf } from '#screens/catalogue/guides/customerGuide.ts';
import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import { type FailedServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/** What a screen tells the seller about a failure. */
export type CustomerNotice = {
  /** May hold line breaks. */
  readonly text: string;
  readonly errorNumber: string;
  /** The first occurrence of the label in the text leads to the screen. */
  readonly screenLink?: { readonly label: string; readonly screenPath: string };
  /** The notice is true only while the product is being listed. */
  readonly isAboutListingInProgress?: true;
};

/** The notice of a failed answer on every screen that has no refusal texts of its own. */
export function noticeOfFailedAnswer(
  answer: FailedServerAnswer,
  textValues: TextValues = {},
): CustomerNotice {
  if (answer.kind === ServerAnswerKind.REFUSED) {
    const text = refusalTextOfReason(answer.refusalReason);
    if (text !== null) {
      const isFault = !TEXT_BY_REASON_WITHOUT_FAULT.has(answer.refusalReason);
      return {
        text,
        errorNumber: isFault ? answer.errorNumber : '',
        ...(answer.refusalReason === LISTING_IN_PROGRESS && { isAboutListingInProgress: true }),
      };
    }
  }
  return failureNoticeOf(answer, textValues);
}

/** Without the fixed refusal texts, for screens that have their own. */
export function failureNoticeOf(
  answer: FailedServerAnswer,
  textValues: TextValues = {},
): CustomerNotice {
  switch (answer.kind) {
    case ServerAnswerKind.NOT_REACHED:
      return noticeOf(ListingScreenErrorNumber.SERVER_NOT_REACHED);
    case ServerAnswerKind.REQUEST_TOO_LARGE:
      return noticeOf(ListingScreenErrorNumber.PHOTOS_TOO_LARGE);
    case ServerAnswerKind.TOO_MANY_REQUESTS:
      return noticeOf(ListingScreenErrorNumber.TOO_MANY_REQUESTS);
    case ServerAnswerKind.REFUSED:
    case ServerAnswerKind.ABSENT:
    case ServerAnswerKind.MALFORMED:
    case ServerAnswerKind.NOT_AUTHENTICATED:
    case ServerAnswerKind.SELLER_NOT_REGISTERED:
    case ServerAnswerKind.SERVER_MISTAKE:
      return {
        text: failureGuideOf({ ...answer, textValues }),
        errorNumber: answer.errorNumber,
      };
  }
}

/** What is told once a notice isn't true any more: another one may have taken its place. */
export function withoutNotice(untrueNotice: CustomerNotice | null) {
  return (toldNotice: CustomerNotice | null): CustomerNotice | null =>
    toldNotice === untrueNotice ? null : toldNotice;
}

export function refusalTextOfReason(refusalReason: string): string | null {
  return TEXT_BY_REFUSAL_REASON.get(refusalReason) ?? null;
}

function noticeOf(entry: {
  readonly number: string;
  readonly customerGuide: string;
}): CustomerNotice {
  return { text: entry.customerGuide, errorNumber: entry.number };
}

const LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS';
const MOVED_BEFORE = 'この出品は、ほかの画面で先に紐付け直されています。';

/** Told without an error number, which would look like a fault. */
const TEXT_BY_REASON_WITHOUT_FAULT: ReadonlyMap<string, string> = new Map([
  ['OTHER_DEVICE_OPERATING', 'メイン PC は別の PC です。'],
  // Another window was first. To try again is of no use, or would do the same thing twice.
  ['LINK_TARGET_CHANGED_SINCE_SEEN', MOVED_BEFORE],
  ['LISTING_PAGE_MOVED', MOVED_BEFORE],
  ['LISTING_LINKED_ALREADY', 'この出品は、もう商品に紐付いています。'],
  ['STOCK_RAISED_MEANWHILE', '在庫はほかの画面で先に増えています。今の数をご確認ください。'],
  [
    'PLATFORM_PRICE_NOT_ENABLED',
    '設定の「フリマ別価格を使う」が OFF になったため、価格を変えていません。',
  ],
  ['LAST_VARIATION', '残りの種類がこれだけのため、削除できません。'],
  ['SALE_ALREADY_CANCELLED', 'この取引は、もうキャンセルとして記録されています。'],
  ['SALE_NOT_RETURNABLE', 'この売却は、もう返品かキャンセルとして記録されています。'],
]);

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ...TEXT_BY_REASON_WITHOUT_FAULT,
  ['PRODUCT_ABSENT', '商品が見つかりません。'],
  ['PRODUCT_NOT_ACTIVE', 'ゴミ箱にある商品は操作できません。'],
  ['PRODUCT_TRASHED', 'ゴミ箱にある商品は出品できません。'],
  ['PRODUCT_NOT_IN_TRASH', 'この商品はゴミ箱にありません。'],
  ['PRODUCT_ALREADY_TRASHED', 'この商品はすでにゴミ箱にあります。'],
  [
    'PLATFORM_NOT_SELECTED',
    'このフリマは利用するフリマに選ばれていません。設定の「利用するフリマ」で選んでください。',
  ],
  ['PLATFORM_UNAVAILABLE', 'このフリマは今は使えません。'],
  [
    'VARIATION_NAME_ABSENT',
    '種類が 2 つ以上あるときは、全部の種類に種類名が必要です。種類名の無い種類に名前を付けてから出品してください。',
  ],
  ['VARIATION_NAME_DUPLICATED', '同じ種類名があります。別の名前にしてください。'],
  ['LISTING_SETTING_ABSENT', '出品先の設定が見つかりません。'],
  ['LISTING_SWITCH_ABSENT', '出品先が見つかりません。'],
  [LISTING_IN_PROGRESS, '出品の処理中です。終わるまでお待ちください。'],
  ['ALREADY_ON_SALE', 'すでに出品中です。'],
  [
    'LISTING_AWAITING_ITEM_ID',
    'フリマの出品と紐付けている間は、出品できません。紐付けが終わってから、再度「出品する」を押してください。',
  ],
  [
    'UNENDED_PAGE_ON_PLATFORM',
    'このフリマにこの商品の出品がまだあります。その出品が終わると出品できます。',
  ],
  [
    'LISTING_TRACKED_AS_OTHER_PRODUCT',
    'このフリマに、この商品と同じ出品が、ほかの商品の出品として記録されています。その出品が終わると出品できます。',
  ],
  [
    'LISTING_SETTING_USED',
    'このフリマは出品したことがあるため、出品先から外せません。出品をやめるときは「取り下げる」を押してください。',
  ],
  [
    'IN_APPARENT_STOCK_PRIORITY_ORDER',
    'このフリマは見かけの在庫の詳細設定に入っているため、出品先から外せません。詳細設定でこのフリマを外してから、再度チェックを外してください。',
  ],
  ['ACCOUNT_RELEASED', 'このフリマのアカウントは解除されています。'],
  ['PAGE_NOT_ENDED', 'フリマの出品の取り下げが終わってから削除してください。'],
  ['TASK_REMAINING', 'フリマの出品の取り下げが終わってから削除してください。'],
  ['LINK_TARGET_PRODUCT_ABSENT', '紐付け先の商品が見つかりません。'],
  [
    'LINK_TARGET_PRODUCT_TRASHED',
    '紐付け先の商品はゴミ箱にあります。元に戻してから、再度お試しください。',
  ],
  ['LINK_REQUEST_PENDING', '紐付けの要求が終わってから操作してください。'],
  [
    'EXTERNAL_ACCOUNT_IN_USE_BY_ANOTHER_SELLER',
    'このアカウントは、ほかの Selvio アカウントで使われ始めました。次のログインの確認で、あらためてお聞きします。',
  ],
  [
    'EXTERNAL_ACCOUNT_NO_LONGER_IN_USE_BY_ANOTHER_SELLER',
    'このアカウントは、ほかの Selvio アカウントで使われなくなりました。次のログインの確認で、あらためてお聞きします。',
  ],
]);
