import { useState, useSyncExternalStore } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { PHOTOS_LANE } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { productContentNoticeOfFailedAnswer } from '../fields/contentSavingAnswers.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { noticeOfNonPhotoFiles, sortOutPhotoFiles } from './photoFiles.ts';
import { readPhotosIntoMemory } from './photoMemoryReading.ts';
import {
  acceptDroppedImageFiles,
  arrangementAfterAddition,
  type ImageArrangement,
  type ImageDropTarget,
  imageDeletionConfirmationOf,
  imageReorderToSend,
  moveProductImage,
  noticeOfPhotosNotAdded,
  noticeOfProductImageFileNotRead,
  noticeOfProductImageFileNotSaved,
  noticeOfUnreadablePhotos,
} from './productImages.ts';

export type ProductImageChangesInputs = Pick<
  ProductSectionProps<'productDetailServerPort' | 'productImageFileSaving'>,
  'ports' | 'product' | 'readingNumber' | 'account'
>;

/**
 * Adds, moves, deletes and saves the images of a product. Changes go on when the seller leaves the product;
 * what fails then is told all the same.
 */
export function useProductImageChanges({
  ports,
  product,
  readingNumber,
  account,
}: ProductImageChangesInputs) {
  const serverPort = ports.productDetailServerPort;
  const fileSaving = ports.productImageFileSaving;
  const { productId, images } = product;
  const readIds = imageIdsOf(product);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const failedChange = useFailedChange({
    record: product,
    account,
    showNotice: setNotice,
    isListed: true,
  });
  /** The order after a move, shown until a reading brings it. */
  const [movedIds, setMovedIds] = useState<ImageArrangement | null>(null);
  const [awaitedReadingNumber, setAwaitedReadingNumber] = useState(0);
  const isSending = useSyncExternalStore(account.listenForChange, () =>
    account.isSavingInLane(PHOTOS_LANE),
  );
  // Until the awaited reading, the images are those from before the change.
  const isBusy = isSending || readingNumber < awaitedReadingNumber;
  const shownIds = (isBusy && movedIds) || readIds;

  /** Gives what the server made of it; null after a failure, which is told. */
  const send = async <DoneBody>(
    call: () => Promise<ServerAnswer<DoneBody>>,
    /** Tells from the images that it was done: a second try would add a photo twice. */
    isDoneOn: (imageIds: readonly number[]) => boolean,
    noticeOf = (reason: CustomerNotice) => reason,
  ): Promise<{ readonly doneBody: DoneBody } | null> => {
    const answer = await call();
    if (answer.kind === ServerAnswerKind.DONE) {
      setAwaitedReadingNumber(nextReadingNumber());
      return answer;
    }
    failedChange.tell({
      notice: noticeOf(productContentNoticeOfFailedAnswer(answer)),
      isDoneOn: isEndOpen(answer) ? (latest) => isDoneOn(imageIdsOf(latest)) : undefined,
    });
    return null;
  };

  const addPhotos = async (
    port: ProductDetailServerPort,
    files: readonly File[],
    target: ImageDropTarget,
  ) => {
    const { photosInMemory, unreadablePhotoNames } = await readPhotosIntoMemory(files);
    const unreadableNotice = noticeOfUnreadablePhotos(unreadablePhotoNames);
    if (unreadableNotice) failedChange.tell({ notice: unreadableNotice });
    const addedIds: number[] = [];
    for (const photo of photosInMemory) {
      const isLast = photo === photosInMemory.at(-1);
      const imageCountWithIt = readIds.length + addedIds.length + 1;
      const added = await send(
        () => port.addProductImage(productId, photo),
        ({ length }) => isLast && length === imageCountWithIt,
        (reason) => noticeOfPhotosNotAdded(reason, files.length),
      );
      if (!added) break;
      addedIds.push(added.doneBody.productImageId);
    }
    const reorder = imageReorderToSend(
      [...readIds, ...addedIds],
      arrangementAfterAddition(readIds, addedIds, target),
    );
    if (reorder) {
      await send(
        () => port.reorderProductImages(productId, reorder, ScreenOperation.ADD_PRODUCT_IMAGE),
        isArrangedAs(reorder),
      );
    }
  };

  return {
    shownIds,
    isBusy,
    notice,
    canChange: serverPort !== undefined && !isBusy,
    isWritable: serverPort !== undefined,

    addPhotos: (files: readonly File[], target: ImageDropTarget) => {
      const { photoFiles, nonPhotoFileCount } = sortOutPhotoFiles(files);
      const { acceptedFileCount, refusal } = acceptDroppedImageFiles(
        images.length,
        photoFiles.length,
      );
      failedChange.clear();
      setNotice(
        refusal
          ? {
              text: refusal.errorDescription.customerGuide,
              errorNumber: refusal.errorDescription.number,
            }
          : noticeOfNonPhotoFiles(nonPhotoFileCount),
      );
      if (!serverPort || acceptedFileCount === 0) return;
      setMovedIds(null);
      void account.enqueue(PHOTOS_LANE, () =>
        addPhotos(serverPort, photoFiles.slice(0, acceptedFileCount), target),
      );
    },

    moveImage: (productImageId: number, target: ImageDropTarget) => {
      const reorder = imageReorderToSend(
        readIds,
        moveProductImage(shownIds, productImageId, target),
      );
      if (!serverPort || !reorder) return;
      setMovedIds(reorder);
      void account.enqueue(PHOTOS_LANE, async () => {
        const reordered = await send(
          () =>
            serverPort.reorderProductImages(
              productId,
              reorder,
              ScreenOperation.REORDER_PRODUCT_IMAGES,
            ),
          isArrangedAs(reorder),
        );
        if (!reordered) setMovedIds(null);
      });
    },

    deleteImage: async (productImageId: number) => {
      const question = imageDeletionConfirmationOf(product, productImageId);
      if (!serverPort || !(await askConfirmation(question))) return;
      setMovedIds(null);
      await account.enqueue(PHOTOS_LANE, () =>
        send(
          () => serverPort.deleteProductImage(productImageId),
          (imageIds) => !imageIds.includes(productImageId),
        ),
      );
    },

    /** Missing where the window can't save files. */
    saveImageFile:
      serverPort && fileSaving
        ? async (productImageId: number) => {
            const answer = await serverPort.readProductImageFile(productImageId);
            if (answer.kind !== ServerAnswerKind.DONE) {
              setNotice(noticeOfProductImageFileNotRead(answer));
              return;
            }
            const isSaved = await fileSaving.saveImageFile(answer.doneBody);
            setNotice(isSaved ? null : noticeOfProductImageFileNotSaved());
          }
        : undefined,
  };
}

function imageIdsOf({ images }: Pick<ProductDetail, 'images'>): readonly number[] {
  return images.map(({ productImageId }) => productImageId);
}

function isArrangedAs(arrangement: ImageArrangement) {
  return (imageIds: readonly number[]) => imageIds.join() === arrangement.join();
}
