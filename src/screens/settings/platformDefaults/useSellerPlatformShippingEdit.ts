import { useState } from 'react';
import {
  isRefusedForShippingMethodMisfit,
  listingFieldsWithoutShippingMethodOf,
} from '#screens/catalogue/listingFieldChoices/shippingMethods.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { shippingMethodClearedNoticeTextOf } from '#screens/catalogue/product/payerChangeNotices.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import type { PlatformShippingDefaults } from './platformShippingDefaults.ts';

export type PlatformShippingPort = Pick<SelvioSettingsScreenServer, 'editSellerPlatformShipping'>;

/** A payer that the default shipping method can't take is saved without that method. */
export function useSellerPlatformShippingEdit(
  serverPort: PlatformShippingPort,
  {
    platformCode,
    platformName,
    shippingSettingsBySellerCommonDefault: bySellerCommonDefault,
  }: SelectedPlatformInSettings,
  shownPreference: ShownSettings<SellerPlatformPreference>,
) {
  const [shippingMethodClearedText, setShippingMethodClearedText] = useState<string | null>(null);
  const { notice, requestEdit } = useSettingsEdit(shownPreference, {
    send: (edit) =>
      serverPort.editSellerPlatformShipping(
        { platformCode, ...edit },
        ScreenOperation.SAVE_PLATFORM_DEFAULTS,
      ),
    textValues: { platformName },
    editAfterRefusal: (refusal, edit, { defaultListingFields }) =>
      edit.defaultShippingPayer !== undefined && isRefusedForShippingMethodMisfit(refusal)
        ? {
            ...edit,
            defaultListingFields: listingFieldsWithoutShippingMethodOf(defaultListingFields),
          }
        : null,
  });

  const requestChange = async (change: Partial<PlatformShippingDefaults>): Promise<void> => {
    const { savedEdit } = await requestEdit(() => change);
    const chosenPayer = savedEdit?.defaultListingFields && savedEdit.defaultShippingPayer;
    const payer =
      chosenPayer === INHERIT_SETTING ? bySellerCommonDefault?.payer.effectiveValue : chosenPayer;
    setShippingMethodClearedText(
      payer ? shippingMethodClearedNoticeTextOf(platformName, payer) : null,
    );
  };

  return { notice, shippingMethodClearedText, requestChange };
}
