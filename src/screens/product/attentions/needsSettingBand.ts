import { NeedsSettingDestinationKind } from '#screens/catalogue/product/needsSettingReasons.ts';

export const NEEDS_SETTING_JUMP_LABELS: Readonly<Record<NeedsSettingDestinationKind, string>> = {
  [NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS]: '出品項目の欄へ',
  [NeedsSettingDestinationKind.PLATFORM_CATEGORY_ATTRIBUTES]: '商品の詳細の欄へ',
  [NeedsSettingDestinationKind.PLATFORM_PRICE]: '価格の欄へ',
  [NeedsSettingDestinationKind.VARIATION_PRICES]: '在庫と種類へ',
  [NeedsSettingDestinationKind.PLATFORM_SHIPPING]: '配送の欄へ',
  [NeedsSettingDestinationKind.PRODUCT_CONDITION]: '商品の状態の欄へ',
  [NeedsSettingDestinationKind.PRODUCT_CONTENT]: '商品名と説明の欄へ',
  [NeedsSettingDestinationKind.PLATFORM_SECTION]: 'フリマの欄へ',
};

/** Stands beside the first line of a band that shows no more on a narrow screen. */
export function noticeLinesDetailLabelOf(lineCount: number): string {
  return lineCount > 1 ? `ほか ${lineCount - 1} 件` : '詳しく';
}
