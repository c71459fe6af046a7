import { ProductState } from './listingStateEnums.ts';
import type { ProductDetail } from './productDetail.ts';

export const TRASHED_PRODUCT_BADGE_LABEL = 'ゴミ箱';
export const RESTORING_BUTTON_LABEL = '元に戻す';
export const PRODUCT_RESTORED_TEXT =
  '元に戻しました。売るには、フリマの欄で「出品する」を押してください。';

/** Null for a product that is not in the trash. */
export function trashedProductGuideOf(
  { state }: Pick<ProductDetail, 'state'>,
  canRestore: boolean,
): { readonly guideText: string; readonly isRestoringOffered: boolean } | null {
  if (state !== ProductState.TRASHED) return null;
  return {
    guideText: canRestore
      ? 'ゴミ箱にある商品です。出品や編集をするには、元に戻してください。'
      : 'ゴミ箱にある商品です。出品や編集はできません。',
    isRestoringOffered: canRestore,
  };
}
