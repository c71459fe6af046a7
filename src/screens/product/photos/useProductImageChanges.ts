import { useState, useSyncExternalStore } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { PHOTOS_LANE } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productServerPorts.ts';
import { productContentNoticeOfFailedAnswer } from '../fields/contentSavingAnswers.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { readPhotosIntoMemory } from './photoMemoryReading.ts';
import {
  acceptDroppedImageFiles,
  arrangementAfterAddition,
  type ImageArrangement,
  type ImageDropTarget,
  imageReorderToSend,
  moveProductImage,
  noticeOfProductImageFileNotRead,
  noticeOfProductImageFileNotSaved,
  noticeOfUnreadablePhotos,
  PRODUCT_IMAGE_DELETION_CONFIRMATION,
} from './productImages.ts';

export type ProductImageChangesInputs = Pick<
  ProductSectionProps<'productDetailServerPort' | 'productImageFileSaving'>,
  'ports' | 'product' | 'readingNumber' | 'account'
>;

type ImageNotice = CustomerNotice & {
  /** With the photo whose answer got lost: asked to try again, the seller would add it twice. */
  readonly imageCountIfDone?: number | undefined;
};

/**
 * Adds, moves, deletes and saves the images of a product. Changes go on when the seller leaves the product;
 * what fails then is told all the same.
 */
export function useProductImageChanges({
  ports,
  product: { productId, images },
  readingNumber,
  account,
}: ProductImageChangesInputs) {
  const serverPort = ports.productDetailServerPort;
  const fileSaving = ports.productImageFileSaving;
  const readIds = images.map(({ productImageId }) => productImageId);
  const isShown = useIsShown();
  const [notice, setNotice] = useState<ImageNotice | null>(null);
  if (notice?.imageCountIfDone === images.length) setNotice(null);
  /** Shown ahead of the reading that will tell it. */
  const [movedIds, setMovedIds] = useState<ImageArrangement | null>(null);
  const [awaitedReadingNumber, setAwaitedReadingNumber] = useState(0);
  const isSending = useSyncExternalStore(account.listenForChange, () =>
    account.isSavingInLane(PHOTOS_LANE),
  );
  // Until then the images are those from before the change.
  const isBusy = isSending || readingNumber < awaitedReadingNumber;
  const shownIds = (isBusy && movedIds) || readIds;

  const tell = (failureNotice: ImageNotice) => {
    if (isShown.current) setNotice(failureNotice);
    else account.tellUnsavedChange(failureNotice);
  };
  /** Gives what the server made of it; null after a failure, which is told. */
  const send = async <DoneBody>(
    call: () => Promise<ServerAnswer<DoneBody>>,
    imageCountIfDone?: number,
  ): Promise<{ readonly doneBody: DoneBody } | null> => {
    const answer = await call();
    if (answer.kind === ServerAnswerKind.DONE) {
      setAwaitedReadingNumber(nextReadingNumber());
      return answer;
    }
    const isDonePerhaps = answer.kind === ServerAnswerKind.NOT_REACHED;
    tell({
      ...productContentNoticeOfFailedAnswer(answer),
      imageCountIfDone: isDonePerhaps ? imageCountIfDone : undefined,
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
    if (unreadableNotice) tell(unreadableNotice);
    const addedIds: number[] = [];
    for (const photo of photosInMemory) {
      const isLast = photo === photosInMemory.at(-1);
      const added = await send(
        () => port.addProductImage(productId, photo),
        isLast ? readIds.length + addedIds.length + 1 : undefined,
      );
      if (!added) break;
      addedIds.push(added.doneBody.productImageId);
    }
    const reorder = imageReorderToSend(
      [...readIds, ...addedIds],
      arrangementAfterAddition(readIds, addedIds, target),
    );
    if (reorder) {
      await send(() =>
        port.reorderProductImages(productId, reorder, ScreenOperation.ADD_PRODUCT_IMAGE),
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
      const { acceptedFileCount, refusal } = acceptDroppedImageFiles(images.length, files.length);
      setNotice(
        refusal && {
          text: refusal.errorDescription.customerGuide,
          errorNumber: refusal.errorDescription.number,
        },
      );
      if (!serverPort || acceptedFileCount === 0) return;
      setMovedIds(null);
      void account.enqueue(PHOTOS_LANE, () =>
        addPhotos(serverPort, files.slice(0, acceptedFileCount), target),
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
        const reordered = await send(() =>
          serverPort.reorderProductImages(
            productId,
            reorder,
            ScreenOperation.REORDER_PRODUCT_IMAGES,
          ),
        );
        if (!reordered) setMovedIds(null);
      });
    },

    deleteImage: async (productImageId: number) => {
      if (!serverPort || !(await askConfirmation(PRODUCT_IMAGE_DELETION_CONFIRMATION))) return;
      setMovedIds(null);
      await account.enqueue(PHOTOS_LANE, () =>
        send(() => serverPort.deleteProductImage(productImageId)),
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
