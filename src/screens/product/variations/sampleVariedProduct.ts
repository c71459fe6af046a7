import { ContentItem, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';

/**
 * For samples and tests: Mercari and Rakuma have a page for each variation, Mercari Shops has one for the
 * product. The switches are numbered by marketplace and variation: 21 is Rakuma's for the first one.
 */
export function sampleVariedProductOf(
  variations: readonly Partial<ProductVariation>[],
): ProductDetail {
  const shownVariations = variations.map((variation, index) => ({
    variationId: index + 1,
    name: null,
    stock: 1,
    skuCode: null,
    janCode: null,
    titleOverride: null,
    descriptionOverride: null,
    titleUsedWithoutOverride: 'デニムジャケット',
    descriptionUsedWithoutOverride: '',
    variationPrice: null,
    selectedProductImageIds: [],
    apparentStockQuantity: null,
    detailedAllocation: { isEnabled: false, priorityOrder: [] },
    ...variation,
  }));
  const platforms = [
    { platformCode: 'MERCARI', platformName: 'メルカリ', hasVariants: false, hasQuantity: false },
    { platformCode: 'RAKUMA', platformName: 'ラクマ', hasVariants: false, hasQuantity: false },
    {
      platformCode: 'MERCARI_SHOPS',
      platformName: 'メルカリShops',
      hasVariants: true,
      hasQuantity: true,
    },
  ];
  return {
    productId: 7,
    name: 'デニムジャケット',
    description: '',
    basePrice: 4800,
    state: ProductState.ACTIVE,
    images: [SAMPLE_PHOTOS.coat, SAMPLE_PHOTOS.whiteShirt, SAMPLE_PHOTOS.shoes].map(
      (signedUrl, index) => ({ productImageId: index + 1, path: `${index + 1}.jpg`, signedUrl }),
    ),
    variations: shownVariations,
    listingSettings: platforms.map(({ platformCode }, index) => ({
      listingSettingId: index + 1,
      platformCode,
      releaseCause: null,
      listingPages: [],
      listingSwitches: shownVariations.map(({ variationId }) => ({
        listingSwitchId: (index + 1) * 10 + variationId,
        variationId,
        isOn: true,
        platformPrice: null,
      })),
    })),
    detailPlatforms: platforms.map((platform) => ({
      ...platform,
      isSelected: true,
      maxImageCount: 10,
      itemsSentToPlatform:
        platform.platformCode === 'RAKUMA'
          ? [ContentItem.TITLE]
          : [ContentItem.TITLE, ContentItem.VARIATION_NAME, ContentItem.SKU_CODE],
    })),
  } as unknown as ProductDetail; // the variations need no more
}
