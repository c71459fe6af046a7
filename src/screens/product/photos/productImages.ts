import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  ListingScreenErrorNumber,
  ProductContentScreenErrorNumber,
} from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { FailedServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { shownVariationNameOf } from '#screens/productFields/variationTextFields.ts';
import { productContentNoticeOfFailedAnswer } from '../fields/contentSavingAnswers.ts';
import { shownImageSelectionOf } from '../fields/imageSelection.ts';

/** The ids of a product's images in the order in which they are shown. */
export type ImageArrangement = readonly number[];

export enum ImageDropTargetKind {
  BEFORE_IMAGE = 'BEFORE_IMAGE',
  AT_END = 'AT_END',
}

export type ImageDropTarget =
  | { readonly kind: ImageDropTargetKind.BEFORE_IMAGE; readonly productImageId: number }
  | { readonly kind: ImageDropTargetKind.AT_END };

export const IMAGE_DROP_AT_END: ImageDropTarget = { kind: ImageDropTargetKind.AT_END };

export const MAX_PRODUCT_IMAGE_COUNT = 20;

/** Names the variations that lose their only photo: buyers would see another colour there. */
export function imageDeletionConfirmationOf(
  { images, variations }: Pick<ProductDetail, 'images' | 'variations'>,
  productImageId: number,
): Confirmation {
  const imageIds = images.map((image) => image.productImageId);
  const names = variations
    .filter(({ selectedProductImageIds }) => {
      const [first, second] = shownImageSelectionOf(selectedProductImageIds ?? [], imageIds);
      return first === productImageId && second === undefined;
    })
    .map(({ name }) => shownVariationNameOf(name));
  return {
    title: 'この写真を削除しますか？',
    description: '削除すると元に戻せません。',
    sections:
      names.length > 0
        ? [
            {
              heading: 'この写真だけを選んでいる種類',
              lines: [names.join('・'), '削除すると、出品の写真が商品の写真に変わります。'],
            },
          ]
        : [],
    confirmLabel: '削除する',
  };
}

export function imageDropBefore(productImageId: number): ImageDropTarget {
  return { kind: ImageDropTargetKind.BEFORE_IMAGE, productImageId };
}

/** The first files are taken, as many as the product has room for. */
export function acceptDroppedImageFiles(imageCount: number, fileCount: number) {
  const acceptedFileCount = Math.min(fileCount, Math.max(MAX_PRODUCT_IMAGE_COUNT - imageCount, 0));
  const refusedFileCount = fileCount - acceptedFileCount;
  return {
    acceptedFileCount,
    refusal:
      refusedFileCount > 0
        ? {
            errorDescription: ProductContentScreenErrorNumber.IMAGE_LIMIT_EXCEEDED,
            messageValues: { refusedFileCount, maximumImageCount: MAX_PRODUCT_IMAGE_COUNT },
          }
        : null,
  };
}

export function arrangementAfterAddition(
  arrangement: ImageArrangement,
  addedIds: readonly number[],
  target: ImageDropTarget,
): ImageArrangement {
  const index =
    target.kind === ImageDropTargetKind.BEFORE_IMAGE
      ? arrangement.indexOf(target.productImageId)
      : -1;
  return arrangement.toSpliced(index < 0 ? arrangement.length : index, 0, ...addedIds);
}

export function moveProductImage(
  arrangement: ImageArrangement,
  movedId: number,
  target: ImageDropTarget,
): ImageArrangement {
  if (target.kind === ImageDropTargetKind.BEFORE_IMAGE && target.productImageId === movedId) {
    return arrangement;
  }
  const others = arrangement.filter((productImageId) => productImageId !== movedId);
  return arrangementAfterAddition(others, [movedId], target);
}

/** Null when the server has this order already. */
export function imageReorderToSend(
  serverOrder: ImageArrangement,
  arrangement: ImageArrangement,
): ImageArrangement | null {
  const isSame =
    serverOrder.length === arrangement.length &&
    serverOrder.every((productImageId, index) => productImageId === arrangement[index]);
  return isSame ? null : arrangement;
}

export function canDeleteProductImage(imageCount: number): boolean {
  return imageCount > 1;
}

export function noticeOfProductImageFileNotRead(answer: FailedServerAnswer): CustomerNotice {
  return productContentNoticeOfFailedAnswer(answer);
}

export function noticeOfProductImageFileNotSaved(): CustomerNotice {
  const { customerGuide, number } = ListingScreenErrorNumber.PRODUCT_IMAGE_FILE_NOT_SAVED;
  return { text: customerGuide, errorNumber: number };
}

/**
 * Of several photos, some have mostly arrived. The notice says so: else the seller would add these twice, or
 * list the product without the others.
 */
export function noticeOfPhotosNotAdded(
  reason: CustomerNotice,
  chosenPhotoCount: number,
): CustomerNotice {
  if (chosenPhotoCount === 1) return reason;
  const text = `選んだ写真 ${chosenPhotoCount} 枚のうち、追加できていないものがあります。足りない写真だけを追加してください。`;
  return { ...reason, text: `${text}\n${reason.text}` };
}

export function noticeOfUnreadablePhotos(photoNames: readonly string[]): CustomerNotice | null {
  const { customerGuide, number } = ListingScreenErrorNumber.PHOTO_UNREADABLE;
  return photoNames.length === 0
    ? null
    : { text: `${customerGuide}（${photoNames.join('、')}）`, errorNumber: number };
}
