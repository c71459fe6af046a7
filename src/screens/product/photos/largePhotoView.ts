import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { reactionSummaryOf } from '../facts/platformCardDisplay.ts';

export enum LargePhotoStep {
  PREVIOUS = 'PREVIOUS',
  NEXT = 'NEXT',
}

export type LargePhotoView = {
  readonly productImageId: number;
  /** From 1. */
  readonly photoNumber: number;
  readonly photoCount: number;
};

/** The first photo stands in for a chosen one that is gone. Null without photos. */
export function largePhotoViewOf(
  imageIds: readonly number[],
  chosenId: number | null,
): LargePhotoView | null {
  const index = shownIndexOf(imageIds, chosenId);
  const productImageId = imageIds[index];
  return productImageId === undefined
    ? null
    : { productImageId, photoNumber: index + 1, photoCount: imageIds.length };
}

/** After the last photo comes the first. */
export function steppedLargePhotoIdOf(
  imageIds: readonly number[],
  currentId: number,
  step: LargePhotoStep,
): number {
  const index = shownIndexOf(imageIds, currentId);
  const steppedIndex = step === LargePhotoStep.NEXT ? (index + 1) % imageIds.length : index - 1;
  return imageIds.at(steppedIndex) ?? currentId;
}

/** Null when no marketplace has told how buyers react. */
export function productReactionLineOf(
  reactionTotal: ProductDetail['reactionTotal'],
): string | null {
  return reactionTotal ? reactionSummaryOf(reactionTotal) : null;
}

function shownIndexOf(imageIds: readonly number[], chosenId: number | null): number {
  return Math.max(chosenId === null ? 0 : imageIds.indexOf(chosenId), 0);
}
