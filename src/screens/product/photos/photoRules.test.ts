import { expect, test } from 'vitest';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { LargePhotoStep, largePhotoViewOf, steppedLargePhotoIdOf } from './largePhotoView.ts';
import {
  createdProductCountOf,
  PRODUCT_COUNT_NOT_READ,
  productCountReadingAfter,
} from './mobileQr.ts';
import { noticeOfNonPhotoFiles, sortOutPhotoFiles } from './photoFiles.ts';
import { photoIdentityOf, photoNameOf } from './photoIdentity.ts';
import {
  acceptDroppedImageFiles,
  arrangementAfterAddition,
  IMAGE_DROP_AT_END,
  imageDeletionConfirmationOf,
  imageDropBefore,
  imageReorderToSend,
  moveProductImage,
} from './productImages.ts';

test.each([
  [18, 5, 2, 3],
  [20, 1, 0, 1],
  [0, 20, 20, 0],
])('with %i images, of %i files %i fit', (imageCount, fileCount, accepted, refused) => {
  const { acceptedFileCount, refusal } = acceptDroppedImageFiles(imageCount, fileCount);
  expect(acceptedFileCount).toBe(accepted);
  expect(refusal?.messageValues.refusedFileCount ?? 0).toBe(refused);
});

test.each([
  ['before itself', 2, imageDropBefore(2), null],
  ['before the one that follows', 1, imageDropBefore(2), null],
  ['to the front', 3, imageDropBefore(1), [3, 1, 2]],
  ['to the end', 1, IMAGE_DROP_AT_END, [2, 3, 1]],
  ['before one that is gone', 1, imageDropBefore(9), [2, 3, 1]],
])('an image dropped %s', (_place, movedId, target, reorder) => {
  expect(imageReorderToSend([1, 2, 3], moveProductImage([1, 2, 3], movedId, target))).toEqual(
    reorder,
  );
});

test('added photos keep their order where they are dropped', () => {
  expect(arrangementAfterAddition([1, 2], [7, 8], imageDropBefore(1))).toEqual([7, 8, 1, 2]);
  expect(arrangementAfterAddition([1, 2], [7, 8], IMAGE_DROP_AT_END)).toEqual([1, 2, 7, 8]);
});

test('who deletes a photo hears which variations have no other', () => {
  const variationOf = (name: string, selectedProductImageIds: readonly number[]) => ({
    name,
    selectedProductImageIds,
  });
  const product = {
    images: [1, 2].map((productImageId) => ({ productImageId })),
    // The third photo was deleted before.
    variations: [variationOf('紺', [2, 3]), variationOf('赤', [1, 2]), variationOf('茶', [])],
  } as unknown as ProductDetail; // no more is read
  const linesFor = (id: number) =>
    imageDeletionConfirmationOf(product, id).sections.map(({ lines }) => lines[0]);
  expect([linesFor(2), linesFor(1)]).toEqual([['紺'], []]);
});

test('the first photo stands in for one that is gone, and steps go around', () => {
  expect(largePhotoViewOf([4, 5], 9)).toEqual({ productImageId: 4, photoNumber: 1, photoCount: 2 });
  expect(largePhotoViewOf([], 9)).toBeNull();
  expect(steppedLargePhotoIdOf([4, 5, 6], 4, LargePhotoStep.PREVIOUS)).toBe(6);
  expect(steppedLargePhotoIdOf([4, 5, 6], 6, LargePhotoStep.NEXT)).toBe(4);
  expect(steppedLargePhotoIdOf([4, 5, 6], 9, LargePhotoStep.NEXT)).toBe(5);
});

test('a photo is told by its name where the system gives no type', () => {
  const photos = [
    { name: 'a.webp', type: 'image/webp' },
    { name: 'IMG_1.HEIC', type: '' },
    { name: 'IMG_1.JPG', type: '' },
    { name: 'IMG_1', type: '' },
  ];
  const others = [
    { name: 'IMG_1.MOV', type: 'video/quicktime' },
    { name: 'IMG_1.AAE', type: '' },
    { name: '.DS_Store', type: '' },
  ];
  const { photoFiles, nonPhotoFileCount } = sortOutPhotoFiles([...others, ...photos]);
  expect(photoFiles).toEqual(photos);
  expect(noticeOfNonPhotoFiles(nonPhotoFileCount)?.text).toMatch(/（3 件）$/);
});

test('a photo’s name may hold colons', () => {
  const photo = { name: '12:30 夕方.jpg', size: 10, lastModified: 5 };
  expect(photoNameOf(photoIdentityOf(photo))).toBe(photo.name);
});

test('products made since the window opened are counted from the first count', () => {
  const first = productCountReadingAfter(PRODUCT_COUNT_NOT_READ, 40);
  expect(createdProductCountOf(first)).toBe(0);
  expect(createdProductCountOf(productCountReadingAfter(first, 42))).toBe(2);
  expect(createdProductCountOf(productCountReadingAfter(first, 39))).toBe(0);
});
