import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerCommonSettings } from '#screens/catalogue/settings/sellerSettings.ts';

export const PLATFORM_PRICE_DISABLING_REFUSED_TEXT =
  'フリマ別価格をやめると、次の商品の価格がフリマで出せる範囲の外になります。先に基準価格を変更してください。';

/** The settings have their own words for some refusals. */
export function noticeOfSettingsAnswer(
  answer: FailedServerAnswer,
  textValues: TextValues = {},
): CustomerNotice {
  if (answer.kind === ServerAnswerKind.REFUSED) {
    const text = TEXT_BY_REFUSAL_REASON.get(answer.refusalReason);
    if (text !== undefined) return { text, errorNumber: answer.errorNumber };
  }
  return noticeOfFailedAnswer(answer, textValues);
}

export function sellerCommonSettingsEditScreenOperationOf(
  edit: Partial<SellerCommonSettings>,
): ScreenOperation {
  if (edit.purchaseGreeting !== undefined) return ScreenOperation.SAVE_PURCHASE_GREETING;
  if (edit.priceRoundingUnitYen !== undefined) return ScreenOperation.CHANGE_PRICE_ROUNDING;
  return edit.shouldAcceptPlatformWarnings !== undefined ||
    edit.shouldGenerateWithAiOnPhotoUpload !== undefined
    ? ScreenOperation.CHANGE_SELLER_DEFAULT_CHECK
    : ScreenOperation.SAVE_SELLER_DEFAULTS;
}

export function platformPriceSwitchScreenOperationOf(isToBeUsed: boolean): ScreenOperation {
  return isToBeUsed
    ? ScreenOperation.USE_PLATFORM_PRICE
    : ScreenOperation.STOP_USING_PLATFORM_PRICE;
}

/** Names the first field and the first check of an edit. */
export function settingFailureTextValuesOf(
  edit: object,
): Pick<TextValues, 'fieldName' | 'checkName'> {
  const names = Object.keys(edit);
  const fieldName = names.map((name) => FIELD_NAMES.get(name)).find(Boolean);
  const checkName = names.map((name) => CHECK_NAMES.get(name)).find(Boolean);
  return { ...(fieldName && { fieldName }), ...(checkName && { checkName }) };
}

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ['LISTING_IN_PROGRESS', '出品の処理中です。処理が終わってから操作してください。'],
  [
    'LISTING_SWITCH_ON_REMAINING',
    'このフリマで出品中・出品待ちの商品があります。先にすべての出品を取り消してください。',
  ],
  [
    'LIVE_LISTING_REMAINING',
    'このフリマに出品中・公開停止の商品が残っています。出品を取り消し、取り消しが終わってから外してください。',
  ],
  [
    'PAGE_SYNC_PENDING',
    'このフリマへの取り消しの反映が終わっていません。終わってから再度外してください。',
  ],
  ['PRICE_OUTSIDE_PLATFORM_RANGE_AFTER_DISABLING', PLATFORM_PRICE_DISABLING_REFUSED_TEXT],
  ['PLATFORM_NOT_LAUNCHED', 'このフリマはまだ提供していません。'],
  ['SHIPPING_VALUE_NOT_ACCEPTED', 'このフリマでは選べない配送の設定です。'],
]);

const FIELD_NAMES: ReadonlyMap<string, string> = new Map([
  ['defaultShippingPayer', '送料の負担'],
  ['defaultShippingDuration', '発送までの日数'],
  ['defaultShippingOriginPrefecture', '発送元の地域'],
  ['hashtagLayout', 'ハッシュタグの並び'],
  ['defaultAutoRelist', '自動再出品'],
]);

const CHECK_NAMES: ReadonlyMap<string, string> = new Map([
  ['shouldAcceptPlatformWarnings', 'フリマの警告（食品・化粧品など）を承知して通す'],
  ['shouldGenerateWithAiOnPhotoUpload', '写真を上げたら AI で商品名と説明を作る'],
]);
