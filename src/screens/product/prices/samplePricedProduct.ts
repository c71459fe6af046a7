import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type {
  InitialPriceAdjustment,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';

/**
 * For samples and tests: two variations at 1,000 yen on three marketplaces. Rakuma has a price of its own
 * for the red one; the seller has given up Yahoo! Auctions.
 */
export const SAMPLE_PRICED_PRODUCT = {
  productId: 7,
  name: 'デニムジャケット',
  basePrice: 1000,
  state: ProductState.ACTIVE,
  variations: [
    { variationId: 1, name: '赤' },
    { variationId: 2, name: '青' },
  ].map((variation) => ({
    ...variation,
    stock: 1,
    variationPrice: null,
    apparentStockQuantity: null,
    detailedAllocation: { isEnabled: false, priorityOrder: [] },
  })),
  listingSettings: [
    listingSettingOf('MERCARI', 20, [null, null]),
    listingSettingOf('RAKUMA', 30, [1100, null]),
    listingSettingOf('YAHOO_AUCTIONS', 40, [1500, 1500]),
  ],
  detailPlatforms: [
    { platformCode: 'RAKUMA', platformName: 'ラクマ', isSelected: true },
    { platformCode: 'MERCARI', platformName: 'メルカリ', isSelected: true },
    { platformCode: 'YAHOO_AUCTIONS', platformName: 'Yahoo!オークション', isSelected: false },
  ],
} as unknown as ProductDetail; // prices need no more

export function sampleSellerSettingsWith({
  isPlatformPriceEnabled = true,
  initialPriceAdjustment = null,
}: {
  readonly isPlatformPriceEnabled?: boolean;
  /** Of Mercari. */
  readonly initialPriceAdjustment?: InitialPriceAdjustment | null;
}): SellerSettings {
  return {
    isPlatformPriceEnabled,
    sellerCommonSettings: { priceRoundingUnitYen: 100 },
    selectedPlatforms: [
      { platformCode: 'MERCARI', sellerPlatformPreference: { initialPriceAdjustment } },
    ],
  } as unknown as SellerSettings; // prices need no more
}

function listingSettingOf(
  platformCode: string,
  firstSwitchId: number,
  platformPrices: readonly (number | null)[],
) {
  return {
    listingSettingId: firstSwitchId,
    platformCode,
    releaseCause: null,
    listingPages: [],
    listingSwitches: platformPrices.map((platformPrice, index) => ({
      listingSwitchId: firstSwitchId + index + 1,
      variationId: index + 1,
      platformPrice,
    })),
  };
}
