import { warningKindNameOf } from '#executor/platforms/listingWarnings.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';

export const WARNING_CONSENT_HINT_TEXT =
  '出品の前の警告に「そのまま出品する」と答えた記録です。予約・売れた後の再出品・自動再出品で同じ警告が出たときは、確認なしで出品します。取り消すと、設定の「フリマの警告を承知して通す」がオフのときは、出品を止めて確認をお待ちします。';
export const WARNING_CONSENT_WITHDRAW_LABEL = '取り消す';
export const WARNING_CONSENT_WITHDRAWING_LABEL = '取り消し中…';

/** Null when the seller has agreed to no warning. */
export function warningConsentLineOf(
  platformCode: string,
  warningConsent: ListingSetting['warningConsent'],
): { readonly text: string; readonly hintText: string } | null {
  if (!warningConsent) return null;
  const kindName = warningKindNameOf(platformCode, warningConsent.warningKindCode) ?? '出品時';
  return { text: `${kindName}の警告を確認済み`, hintText: WARNING_CONSENT_HINT_TEXT };
}
