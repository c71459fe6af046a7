import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ProductOfPhotos } from '../photoPosting/rememberedProducts.ts';
import {
  divideIntoProducts,
  lineupOfProducts,
  MAX_PRODUCT_PHOTO_COUNT,
  type PhotoBatchProblem,
  type PhotoLineup,
} from './photoLineup.ts';

/** What became of a product that was posted. */
export type PostedProduct = {
  readonly photoIdentities: readonly string[];
  readonly answerKind: ServerAnswerKind;
  readonly createdProductId: number | null;
  /** An earlier posting of the same photos had made it. */
  readonly wasCreatedBefore: boolean;
};

export type PostingProgress = { readonly postedCount: number; readonly productCount: number };

type SkuTextByFirstPhoto = Readonly<Record<string, string>>;

export const PHOTO_PREVIEW_FAILED_NOTICE = noticeOfEntry(
  ListingScreenErrorNumber.PHOTO_PREVIEW_FAILED,
);

const SKU_CODE_MAX_LENGTH = 64;

export function checkPhotoBatch(
  lineup: PhotoLineup,
  skuTextByFirstPhoto: SkuTextByFirstPhoto,
):
  | { readonly isReady: false; readonly problems: readonly PhotoBatchProblem[] }
  | { readonly isReady: true; readonly productsToPost: readonly ProductOfPhotos[] } {
  const products = divideIntoProducts(lineup).map((photoIdentities, index) => ({
    productPosition: index + 1,
    photoIdentities,
    skuText: skuTextByFirstPhoto[photoIdentities[0] ?? ''] ?? '',
  }));
  const problems = [
    ...(products.length === 0
      ? [
          {
            errorDescription: ListingScreenErrorNumber.PHOTO_MISSING,
            messageValues: { photoCount: 0 },
          },
        ]
      : []),
    ...products.flatMap(({ productPosition, photoIdentities, skuText }) => [
      ...(photoIdentities.length > MAX_PRODUCT_PHOTO_COUNT
        ? [
            {
              errorDescription: ListingScreenErrorNumber.PRODUCT_TOO_MANY_PHOTOS,
              messageValues: { productPosition, photoCount: photoIdentities.length },
            },
          ]
        : []),
      ...(isSkuTooLong(skuText)
        ? [
            {
              errorDescription: ListingScreenErrorNumber.SKU_TOO_LONG,
              messageValues: { productPosition, skuLength: textLengthOf(skuText.trim()) },
            },
          ]
        : []),
    ]),
  ];
  if (problems.length > 0) return { isReady: false, problems };
  return {
    isReady: true,
    productsToPost: products.map(({ photoIdentities, skuText }) => ({
      photoIdentities,
      skuCode: readSkuCode(skuText),
    })),
  };
}

/** A photo was moved or taken out. Whichever photo now comes first, a typed SKU stays with its product. */
export function skuTextsAfterPhotoMove(
  skuTextByFirstPhoto: SkuTextByFirstPhoto,
  lineupBefore: PhotoLineup,
  lineupAfter: PhotoLineup,
  movedPhotoIdentity: string,
): SkuTextByFirstPhoto {
  const productsBefore = divideIntoProducts(lineupBefore);
  const productsAfter = divideIntoProducts(lineupAfter);
  const firstPhotos = new Set([...productsBefore, ...productsAfter].map(([first]) => first));
  const others = Object.entries(skuTextByFirstPhoto).filter(([photo]) => !firstPhotos.has(photo));
  const skuTexts = new Map(others);
  for (const photos of productsBefore) {
    const skuText = skuTextByFirstPhoto[photos[0] ?? ''];
    const stayingPhoto = photos.find((photo) => photo !== movedPhotoIdentity) ?? movedPhotoIdentity;
    const firstPhoto = productsAfter.find((product) => product.includes(stayingPhoto))?.[0];
    if (skuText && firstPhoto !== undefined && !skuTexts.has(firstPhoto)) {
      skuTexts.set(firstPhoto, skuText);
    }
  }
  return Object.fromEntries(skuTexts);
}

export function decidePostButton({
  isPreparingPhotos,
  postingProgress,
  productCount,
  problemCount,
}: {
  readonly isPreparingPhotos: boolean;
  readonly postingProgress: PostingProgress | null;
  readonly productCount: number;
  readonly problemCount: number;
}): { readonly isEnabled: boolean; readonly label: string } {
  return {
    isEnabled: !isPreparingPhotos && !postingProgress && productCount > 0 && problemCount === 0,
    label: postButtonLabelOf(isPreparingPhotos, postingProgress, productCount),
  };
}

/** What was not created stays lined up. */
export function settlePhotoBatchPosting(postedProducts: readonly PostedProduct[]): {
  readonly createdProductIds: readonly number[];
  readonly previouslyCreatedProductIds: readonly number[];
  readonly lineupLeft: PhotoLineup;
} {
  const createdIdOf = ({ answerKind, createdProductId }: PostedProduct) =>
    answerKind === ServerAnswerKind.DONE ? createdProductId : null;
  const idsOf = (products: readonly PostedProduct[]) =>
    products.map(createdIdOf).filter((productId) => productId !== null);
  return {
    createdProductIds: idsOf(postedProducts.filter(({ wasCreatedBefore }) => !wasCreatedBefore)),
    previouslyCreatedProductIds: idsOf(
      postedProducts.filter(({ wasCreatedBefore }) => wasCreatedBefore),
    ),
    lineupLeft: lineupOfProducts(
      postedProducts
        .filter((posted) => createdIdOf(posted) === null)
        .map(({ photoIdentities }) => photoIdentities),
    ),
  };
}

export function noticeOfPhotoBatchProblem({ errorDescription }: PhotoBatchProblem): CustomerNotice {
  return noticeOfEntry(errorDescription);
}

export function readSkuCode(skuText: string): string | null {
  return skuText.trim() || null;
}

export function isSkuTooLong(skuText: string): boolean {
  return textLengthOf(skuText.trim()) > SKU_CODE_MAX_LENGTH;
}

function postButtonLabelOf(
  isPreparingPhotos: boolean,
  postingProgress: PostingProgress | null,
  productCount: number,
): string {
  if (postingProgress) {
    return `投稿中…（${postingProgress.postedCount} / ${postingProgress.productCount} 件）`;
  }
  if (isPreparingPhotos) return '写真を読み込み中…';
  return productCount === 0 ? '投稿する' : `${productCount} 件を投稿する`;
}

function noticeOfEntry({
  customerGuide,
  number,
}: PhotoBatchProblem['errorDescription']): CustomerNotice {
  return { text: customerGuide, errorNumber: number };
}
