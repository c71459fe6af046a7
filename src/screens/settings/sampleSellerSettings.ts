import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  BusinessEntityKind,
  HashtagLayout,
  PlatformState,
} from '#screens/catalogue/settingValues/settingValues.ts';

/** The settings of a seller who has changed nothing yet, for samples and tests. */
export function sampleSellerSettings(different: Partial<SellerSettings> = {}): SellerSettings {
  return {
    sellerCommonSettings: {
      ...INHERITED_SHIPPING,
      shouldAcceptPlatformWarnings: false,
      priceRoundingUnitYen: 10,
      hashtagLayout: HashtagLayout.VERTICAL,
      shouldGenerateWithAiOnPhotoUpload: false,
      purchaseGreeting: null,
    },
    isPlatformPriceEnabled: false,
    platformPriceDisablingConfirmation: null,
    selectedPlatforms: [],
    platformAccounts: [],
    platformOperatingDevice: null,
    businessEntityKind: BusinessEntityKind.SOLE_PROPRIETOR,
    isTaxableBusiness: false,
    ...different,
  };
}

export function sampleSelectedPlatform(
  platformCode: string,
  platformName: string,
  displayOrder: number,
  preference: Partial<SellerPlatformPreference> = {},
): SelectedPlatformInSettings {
  return {
    platformCode,
    platformName,
    displayOrder,
    platformState: PlatformState.LAUNCHED,
    hasExpiry: false,
    sellerPlatformPreference: {
      ...INHERITED_SHIPPING,
      defaultListingFields: {},
      defaultAutoRelist: AutoRelistChoice.DISABLED,
      feeRateForEstimate: null,
      initialPriceAdjustment: null,
      ...preference,
    },
  };
}

const INHERITED_SHIPPING = {
  defaultShippingPayer: ShippingPayerSetting.INHERIT,
  defaultShippingDuration: ShippingDurationSetting.INHERIT,
  defaultShippingOriginPrefecture: 'INHERIT',
};
