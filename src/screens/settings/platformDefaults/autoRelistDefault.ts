import type { SettingChoiceField } from '#screens/catalogue/choices/settingChoiceField.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  AUTO_RELIST_TEXTS,
  choicesFromTexts,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';

type DefaultAutoRelist = SellerPlatformPreference['defaultAutoRelist'];

export const AUTO_RELIST_DEFAULT_SCOPE_TEXT =
  '商品ごとに選んでいない場合は、この設定が使われます。';
export const AUTO_RELIST_DEFAULT_HINT_TEXT =
  '出品の期間が終わって売れ残ったときに、自動で再出品するかの既定です。変えると、次に期間が終わったときから新しい既定で決まります。商品ごとに「する」「しない」を選んだ出品は変わりません。';

/** Only listings that expire are relisted by themselves. */
export function isAutoRelistDefaultOffered({ hasExpiry }: SelectedPlatformInSettings): boolean {
  return hasExpiry;
}

export function describeAutoRelistDefaultEditing(
  current: DefaultAutoRelist,
): SettingChoiceField<DefaultAutoRelist> {
  return { selectedValue: current, choices: choicesFromTexts(AUTO_RELIST_TEXTS, current) };
}
