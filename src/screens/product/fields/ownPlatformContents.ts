import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DetailPlatform,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';

// A change of the product doesn't reach who has something of its own: a mistake would seem corrected there.

const TEXT_NAMES = { titleOverride: 'タイトル', descriptionOverride: '説明' } as const;

type TextOverride = keyof typeof TEXT_NAMES;

type ProductOnPlatforms = Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>;

export function platformsWithTextOfProduct(product: ProductOnPlatforms, override: TextOverride) {
  return platformsWhere(product, (setting) => (setting[override] ?? null) === null);
}

/** Also of variations: where each has a listing of its own, it may say something else. */
export function ownTextsLineOf(
  product: ProductOnPlatforms & Pick<ProductDetail, 'variations'>,
  override: TextOverride,
): string | null {
  const hasOwnText = (one: Partial<Record<TextOverride, string | null>>) =>
    (one[override] ?? null) !== null;
  const names = [
    ...namesWhere(product, hasOwnText),
    ...product.variations.filter(hasOwnText).map(({ name }) => `「${name?.trim() || '種類'}」`),
  ];
  if (names.length === 0) return null;
  return `${names.join('・')}には別の${TEXT_NAMES[override]}があり、ここで直しても変わりません。`;
}

export function ownPlatformPhotosLineOf(product: ProductOnPlatforms): string | null {
  const names = namesWhere(product, (setting) => Boolean(setting.selectedProductImageIds?.length));
  if (names.length === 0) return null;
  return `${names.join('・')}には、そのフリマで選んだ写真だけを送ります。`;
}

function namesWhere(
  product: ProductOnPlatforms,
  isMeant: (setting: ListingSetting) => boolean,
): readonly string[] {
  return platformsWhere(product, isMeant).map(
    ({ platformName }) => platformName || PLATFORM_FALLBACK_NAME,
  );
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
