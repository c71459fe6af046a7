import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type { DetailPlatform, ProductDetail } from '#screens/catalogue/product/productDetail.ts';

const TEXT_NAMES = { titleOverride: 'タイトル', descriptionOverride: '説明' } as const;

type TextOverride = keyof typeof TEXT_NAMES;

type ProductOnPlatforms = Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>;

export function platformsFollowingProduct(product: ProductOnPlatforms, override: TextOverride) {
  return platformsWhere(product, override, (ownText) => ownText === null);
}

/** Else a mistake would seem corrected where another text is on sale, as after an import. */
export function ownPlatformTextsLineOf(
  product: ProductOnPlatforms,
  override: TextOverride,
): string | null {
  const names = platformsWhere(product, override, (ownText) => ownText !== null).map(
    ({ platformName }) => platformName || PLATFORM_FALLBACK_NAME,
  );
  if (names.length === 0) return null;
  return `${names.join('・')}には別の${TEXT_NAMES[override]}があり、ここで直しても変わりません。`;
}

function platformsWhere(
  { listingSettings, detailPlatforms = [] }: ProductOnPlatforms,
  override: TextOverride,
  isMeant: (ownText: string | null) => boolean,
): readonly DetailPlatform[] {
  return detailPlatforms.filter(
    ({ isSelected, platformCode }) =>
      isSelected &&
      listingSettings.some(
        (setting) =>
          setting.platformCode === platformCode &&
          setting.releaseCause === null &&
          isMeant(setting[override] ?? null),
      ),
  );
}
