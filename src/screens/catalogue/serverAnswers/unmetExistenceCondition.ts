/** Why a listing switch that was turned on started no listing. */
export enum UnmetExistenceCondition {
  OUT_OF_STOCK = 'OUT_OF_STOCK',
  SWITCH_OFF = 'SWITCH_OFF',
  VARIATION_DELETED = 'VARIATION_DELETED',
  PRODUCT_TRASHED = 'PRODUCT_TRASHED',
  BUNDLE_PRODUCT = 'BUNDLE_PRODUCT',
  ACCOUNT_CANNOT_SELL = 'ACCOUNT_CANNOT_SELL',
  NOT_IN_PRIORITY_ORDER = 'NOT_IN_PRIORITY_ORDER',
  ENTERED_ZERO = 'ENTERED_ZERO',
  AUTO_RELIST_DISABLED = 'AUTO_RELIST_DISABLED',
  PAGE_TO_REPLACE_ENDED_EXTERNALLY = 'PAGE_TO_REPLACE_ENDED_EXTERNALLY',
  UNENDED_PAGE_ON_LISTING_SETTING = 'UNENDED_PAGE_ON_LISTING_SETTING',
}

/** For a condition that this version does not know. */
export const UNKNOWN_UNMET_CONDITION_TEXT = '出品できない状態です。';

export function unmetExistenceConditionTextOf(condition: string): string {
  return TEXT_BY_CONDITION.get(condition) ?? UNKNOWN_UNMET_CONDITION_TEXT;
}

export function noticeOfListingSwitchTurnedOn({
  listingTaskId,
  unmetExistenceConditions,
}: {
  readonly listingTaskId: number | null;
  readonly unmetExistenceConditions: readonly string[];
}): { readonly isListingStarted: boolean; readonly reasonTexts: readonly string[] } {
  return listingTaskId === null
    ? {
        isListingStarted: false,
        reasonTexts: unmetExistenceConditions.map(unmetExistenceConditionTextOf),
      }
    : { isListingStarted: true, reasonTexts: [] };
}

const TEXT_BY_CONDITION: ReadonlyMap<string, string> = new Map(
  Object.entries({
    [UnmetExistenceCondition.OUT_OF_STOCK]: '在庫が 0 です。',
    [UnmetExistenceCondition.SWITCH_OFF]: '出品スイッチが OFF です。',
    [UnmetExistenceCondition.VARIATION_DELETED]: '種類が削除されています。',
    [UnmetExistenceCondition.PRODUCT_TRASHED]: '商品がゴミ箱にあります。',
    [UnmetExistenceCondition.BUNDLE_PRODUCT]: 'まとめ商品です。',
    [UnmetExistenceCondition.ACCOUNT_CANNOT_SELL]:
      'このフリマのアカウントでは出品できません（ログインして、アカウントを追加してください）。',
    [UnmetExistenceCondition.NOT_IN_PRIORITY_ORDER]: '詳細設定の並びに入っていません。',
    [UnmetExistenceCondition.ENTERED_ZERO]: '詳細設定で出す数が 0 です。',
    [UnmetExistenceCondition.AUTO_RELIST_DISABLED]: '自動再出品が OFF です。',
    [UnmetExistenceCondition.PAGE_TO_REPLACE_ENDED_EXTERNALLY]:
      '再出品する前の出品が、フリマですでに終わっていました。',
    [UnmetExistenceCondition.UNENDED_PAGE_ON_LISTING_SETTING]: 'すでに出品中のページがあります。',
  } satisfies Record<UnmetExistenceCondition, string>),
);
