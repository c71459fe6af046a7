import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DetailPlatform,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';

// A change of the product doesn't reach a marketplace that has its own: a mistake would seem corrected there.

const TEXT_NAMES = { titleOverride: 'タイトル', descriptionOverride: '説明' } as const;

type TextOverride = keyof typeof TEXT_NAMES;

type ProductOnPlatforms = Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>;

export function platformsWithTextOfProduct(product: ProductOnPlatforms, override: TextOverride) {
  return platformsWhere(product, (setting) => (setting[override] ?? null) === null);
}

export function ownPlatformTextsLineOf(
  product: ProductOnPlatforms,
  override: TextOverride,
): string | null {
  const names = namesWhere(product, (setting) => (setting[override] ?? null) !== null);
  return names && `${names}には別の${TEXT_NAMES[override]}があり、ここで直しても変わりません。`;
}

export function ownPlatformPhotosLineOf(product: ProductOnPlatforms): string | null {
  const names = namesWhere(product, (setting) => Boolean(setting.selectedProductImageIds?.length));
  return names && `${names}には、そのフリマで選んだ写真だけを送ります。`;
}

/** Null for none. */
function namesWhere(
  product: ProductOnPlatforms,
  isMeant: (setting: ListingSetting) => boolean,
): string | null {
  const names = platformsWhere(product, isMeant).map(
    ({ platformName }) => platformName || PLATFORM_FALLBACK_NAME,
  );
  return names.length === 0 ? null : names.join('・');
}

function platformsWhere(
  { listingSettings, detailPlatforms = [] }: ProductOnPlatforms,
  isMeant: (setting: ListingSetting) => boolean,
): readonly DetailPlatform[] {
  return detailPlatforms.filter(
    ({ isSelected, platformCode }) =>
      isSelected &&
      listingSettings.some(
        (setting) =>
          setting.platformCode === platformCode &&
          setting.releaseCause === null &&
          isMeant(setting),
      ),
  );
}
