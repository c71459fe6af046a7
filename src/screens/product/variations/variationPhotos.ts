import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { DetailPlatform, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { shownVariationNameOf } from '#screens/productFields/variationTextFields.ts';
import {
  shouldOfferVariationImageSelection,
  shownImageSelectionOf,
} from '../fields/imageSelection.ts';
import {
  type Destination,
  destinationDetailPlatformsOf,
  destinationPageUnitsOf,
  namedDestinationOf,
  PageUnit,
  pageUnitOf,
  variationsToListOf,
} from './pageUnits.ts';

export type ProductPageImageNotice = Destination & { readonly text: string };

/** Photos of its own are of use to a variation where it has a page of its own. */
export function isVariationImageSelectionOffered(product: ProductDetail): boolean {
  return canVariationsHavePhotos(product) && !isEveryDestinationOnePage(product);
}

/** Why no variation can have photos of its own; null while one can, or where nobody would expect it. */
export function variationImageUnusedTextOf(product: ProductDetail): string | null {
  if (!canVariationsHavePhotos(product) || !isEveryDestinationOnePage(product)) return null;
  const names = destinationPageUnitsOf(product).productPagePlatforms.map(
    ({ platformName }) => platformName,
  );
  return `${names.join('・')}は種類ごとの写真を持てません。`;
}

export function variationImageSummaryOf(
  selectedImageIds: readonly number[],
  productImageIds: readonly number[],
): {
  /** Null for the product's own cover. */
  readonly coverProductImageId: number | null;
  readonly selectedImageCount: number;
  readonly text: string;
} {
  const shownIds = shownImageSelectionOf(selectedImageIds, productImageIds);
  const count = shownIds.length;
  return {
    coverProductImageId: shownIds[0] ?? null,
    selectedImageCount: count,
    text: count === 0 ? '商品の写真を使います（写真を選ぶ）' : `写真 ${count} 枚を選んでいます`,
  };
}

/** What the marketplaces get that show all variations on one page. */
export function productPageImageNoticesOf(
  product: ProductDetail,
): readonly ProductPageImageNotice[] {
  return destinationDetailPlatformsOf(product)
    .filter((platform) => pageUnitOf(platform) === PageUnit.PRODUCT)
    .map((platform) => {
      const destination = namedDestinationOf(platform);
      const photos = photosSentTo(platform, product);
      const text = `${destination.platformName}は種類ごとの写真を持てないため、${photos}を送ります。`;
      return { ...destination, text };
    });
}

export function productPageVariationsNoticeOf(
  platformCode: string,
  product: ProductDetail,
): string | null {
  const platform = product.detailPlatforms?.find((one) => one.platformCode === platformCode);
  if (!platform || pageUnitOf(platform) !== PageUnit.PRODUCT) return null;
  const count = variationsToListOf(product, platformCode).length;
  if (product.variations.length < 2 || count === 0) return null;
  const { platformName } = namedDestinationOf(platform);
  return `${platformName}は、1 つの商品ページに ${count} 種類を並べて出品します。写真は種類ごとに分けられません。`;
}

export function variationImagePickerTextsOf(
  variationName: string | null,
  selectedCount: number,
): { readonly title: string; readonly guide: string } {
  const name = shownVariationNameOf(variationName);
  const countText = selectedCount > 0 ? `（${selectedCount} 枚）` : '';
  return {
    title: `${name}の写真${countText}`,
    guide: `商品の写真から、${name}の出品に使う写真を選びます。押した順に並び、1 枚目の写真が最初に表示されます。`,
  };
}

function canVariationsHavePhotos({ state, variations, images }: ProductDetail): boolean {
  return (
    state === ProductState.ACTIVE &&
    variations.some((variation) => variation.selectedProductImageIds !== undefined) &&
    shouldOfferVariationImageSelection(variations.length, images.length)
  );
}

function isEveryDestinationOnePage({ listingSettings, detailPlatforms }: ProductDetail): boolean {
  const codes = listingSettings
    .filter((setting) => setting.releaseCause === null)
    .map((setting) => setting.platformCode);
  const isOnePage = (code: string) =>
    pageUnitOf(detailPlatforms?.find((one) => one.platformCode === code)) === PageUnit.PRODUCT;
  return codes.length > 0 && codes.every(isOnePage);
}

function photosSentTo(
  { platformCode, maxImageCount }: DetailPlatform,
  { images, listingSettings }: ProductDetail,
): string {
  const setting = listingSettings.find(
    (one) => one.platformCode === platformCode && one.releaseCause === null,
  );
  const selectedIds = shownImageSelectionOf(
    setting?.selectedProductImageIds ?? [],
    images.map(({ productImageId }) => productImageId),
  );
  return selectedIds.length > 0
    ? `「送る写真」で選んだ写真（${selectedIds.length} 枚）`
    : `商品の写真（${Math.min(images.length, maxImageCount)} 枚）`;
}
