import { INHERIT_SETTING } from '../settingValues/settingValues.ts';
import { shortShippingValueTextOf } from '../settingValues/settingValueTexts.ts';
import { ShippingSettingSource } from './listingStateEnums.ts';
import type { ListingSetting } from './productDetail.ts';

// Who pays the shipping limits the shipping methods.

export enum PayerChangeNoticeKind {
  SHIPPING_METHOD_CLEARED = 'SHIPPING_METHOD_CLEARED',
  SHIPPING_METHOD_CHOICE_NEEDED = 'SHIPPING_METHOD_CHOICE_NEEDED',
}

/** What the seller's last choice of a payer did to a listing. */
export type PayerChange = {
  readonly changedPayer: string;
  readonly isShippingMethodCleared: boolean;
  readonly isPayerSaved: boolean;
};

/** The listing as it stands since the payer was chosen. */
export type PayerChangeState = {
  readonly selectedPayer: string;
  readonly effectivePayer: string | null;
  /** The marketplace's default shipping method doesn't fit the payer. */
  readonly shouldChooseShippingMethodOnProduct: boolean;
  readonly hasShippingMethodChosen: boolean;
  readonly defaultShippingMethodName: string | null;
};

/** Null when nothing is left to do. */
export function payerChangeNoticeOf(
  platformName: string,
  payerChange: PayerChange | null,
  state: PayerChangeState,
): { readonly kind: PayerChangeNoticeKind; readonly text: string } | null {
  if (!payerChange) return null;
  const { changedPayer, isShippingMethodCleared, isPayerSaved } = payerChange;
  const { effectivePayer } = state;
  const isKept = state.selectedPayer === changedPayer;
  if (!isShippingMethodCleared) {
    return state.shouldChooseShippingMethodOnProduct && isKept && effectivePayer !== null
      ? {
          kind: PayerChangeNoticeKind.SHIPPING_METHOD_CHOICE_NEEDED,
          text: shippingMethodChoiceNeededTextOf(
            platformName,
            effectivePayer,
            state.defaultShippingMethodName,
          ),
        }
      : null;
  }
  const kind = PayerChangeNoticeKind.SHIPPING_METHOD_CLEARED;
  if (!isPayerSaved) {
    return { kind, text: shippingMethodClearedPayerNotChangedTextOf(platformName) };
  }
  if (isKept && state.hasShippingMethodChosen) return null;
  const payer = isKept ? effectivePayer : changedPayer;
  return payer === null || payer === INHERIT_SETTING
    ? null
    : { kind, text: shippingMethodClearedNoticeTextOf(platformName, payer) };
}

/** The listings that follow the product's payer, and whose shipping method doesn't fit the new one. */
export function commonPayerChoiceNeededPlatformsOf<
  Setting extends Pick<ListingSetting, 'shippingSettings' | 'shouldChooseShippingMethodOnProduct'>,
>(
  changedCommonPayer: string | null,
  readCommonPayer: string,
  listingSettings: readonly Setting[],
): readonly { readonly listingSetting: Setting; readonly effectivePayer: string }[] {
  // Until the new payer is read, the listings stand as they were before it.
  if (changedCommonPayer === null || readCommonPayer !== changedCommonPayer) return [];
  return listingSettings.flatMap((listingSetting) => {
    const payer = listingSetting.shippingSettings?.payer;
    return listingSetting.shouldChooseShippingMethodOnProduct &&
      payer &&
      payer.source !== ShippingSettingSource.LISTING_SETTING &&
      payer.effectiveValue !== null
      ? [{ listingSetting, effectivePayer: payer.effectiveValue }]
      : [];
  });
}

export function shippingMethodClearedNoticeTextOf(platformName: string, payer: string): string {
  const payerText = shortShippingValueTextOf('payer', payer);
  return `${platformName}の送料の負担を${payerText}にしたため、配送方法の選択を外しました。${payerText}で使える配送方法を選んでください。`;
}

export function shippingMethodClearedPayerNotChangedTextOf(platformName: string): string {
  return `${platformName}の配送方法の選択を外しました。送料の負担は変更できませんでした。再度、送料の負担を選んでください。`;
}

/** Null names the marketplace's default shipping method. */
export function payerFollowingShippingMethodTextOf(
  shippingMethodName: string | null,
  payer: string,
): string {
  const methodText = shippingMethodName ?? '既定の配送方法';
  return `${methodText}のため${shortShippingValueTextOf('payer', payer)}で出品します。`;
}

export function shippingMethodChoiceNeededTextOf(
  platformName: string,
  payer: string,
  defaultShippingMethodName: string | null,
): string {
  const payerText = shortShippingValueTextOf('payer', payer);
  const nameText = defaultShippingMethodName === null ? '' : `（${defaultShippingMethodName}）`;
  return `${platformName}の既定の配送方法${nameText}は${payerText}では使えないため、${payerText}で使える配送方法を選んでください。`;
}
