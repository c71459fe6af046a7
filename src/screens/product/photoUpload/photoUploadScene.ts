import { MAX_PRODUCT_PHOTO_COUNT, type PhotoBatchProblem } from './photoLineup.ts';

export enum PhotoUploadScene {
  EMPTY = 'EMPTY',
  LINEUP = 'LINEUP',
  CREATED_PRODUCTS = 'CREATED_PRODUCTS',
}

/** The photos of each product in the lineup. */
export type LinedUpProducts = readonly (readonly string[])[];

export type SelectedPhoto = {
  readonly photoIdentity: string;
  /** From 1, like `photoPosition`. */
  readonly productPosition: number;
  readonly photoPosition: number;
  /** Within the product. Null for its first photo. */
  readonly previousPhotoIdentity: string | null;
  readonly coverPhotoIdentity: string;
};

export function photoUploadSceneOf({
  productCount,
  createdProductCount,
  continuedCreatedProductCount,
}: {
  readonly productCount: number;
  readonly createdProductCount: number;
  /** How many were there when the seller chose to go on with new photos. */
  readonly continuedCreatedProductCount: number | null;
}): PhotoUploadScene {
  if (productCount > 0) return PhotoUploadScene.LINEUP;
  return createdProductCount > 0 && createdProductCount !== continuedCreatedProductCount
    ? PhotoUploadScene.CREATED_PRODUCTS
    : PhotoUploadScene.EMPTY;
}

export function photoCountOf(products: LinedUpProducts): number {
  return products.flat().length;
}

export function isOverProductPhotoLimit(photoCount: number): boolean {
  return photoCount > MAX_PRODUCT_PHOTO_COUNT;
}

export function productPhotoCountTextOf(photoCount: number): string {
  return isOverProductPhotoLimit(photoCount)
    ? `${photoCount} 枚（${MAX_PRODUCT_PHOTO_COUNT} 枚まで）`
    : `${photoCount} 枚`;
}

export function selectedPhotoOf(
  products: LinedUpProducts,
  photoIdentity: string | null,
): SelectedPhoto | null {
  if (photoIdentity === null) return null;
  const productIndex = products.findIndex((photos) => photos.includes(photoIdentity));
  const photos = products[productIndex];
  if (!photos) return null;
  const photoIndex = photos.indexOf(photoIdentity);
  return {
    photoIdentity,
    productPosition: productIndex + 1,
    photoPosition: photoIndex + 1,
    previousPhotoIdentity: photos[photoIndex - 1] ?? null,
    coverPhotoIdentity: photos[0] ?? photoIdentity,
  };
}

export function selectedPhotoLineOf({ productPosition, photoPosition }: SelectedPhoto): string {
  return `商品 ${productPosition} の ${photoPosition} 枚目を選んでいます`;
}

export function problemProductCountOf(problems: readonly PhotoBatchProblem[]): number {
  const positions = problems.map(({ messageValues }) => messageValues.productPosition);
  return new Set(positions.filter((position) => position !== undefined)).size;
}

const FIRST_PHOTO_TEXT = '1 枚目の写真が、商品一覧やフリマで最初に表示されます。';

export function photoUploadGuideOf(isTouchScreen: boolean) {
  return isTouchScreen
    ? {
        emptyLineupTitle: '写真から商品を作ります',
        emptyLineupDescription: `何件分でもまとめて選べます。${FIRST_PHOTO_TEXT}`,
        lineupHint: `写真をまとめて選び、写真を押して「ここから分ける」を選ぶと、そこで商品を分けます。写真は長押ししてから動かすと並び替えられます。${FIRST_PHOTO_TEXT}`,
        splitHint: '写真を押すと、そこから別の商品に分けられます。',
      }
    : {
        emptyLineupTitle: '写真をここにドラッグ＆ドロップ',
        emptyLineupDescription: `JPEG / PNG / HEIC。何件分でもまとめて選べます。${FIRST_PHOTO_TEXT}`,
        lineupHint: `写真をまとめて選び、写真の間のはさみを押すと、そこで商品を分けます。写真はドラッグで並び替えられます。${FIRST_PHOTO_TEXT}`,
        splitHint: '写真の間のはさみを押すと、そこで商品を分けられます。',
      };
}

/** While the seller may not know yet that one row can become several products. */
export function isSplitHintShownOf(products: LinedUpProducts, isPosting: boolean): boolean {
  return !isPosting && products.length === 1 && photoCountOf(products) >= 2;
}
