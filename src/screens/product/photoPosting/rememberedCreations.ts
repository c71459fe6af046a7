import type { ProductToCreate } from '#screens/catalogue/product/productEdits.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** A product that was sent to the server for creation. It is remembered before it leaves. */
export type RememberedCreation = {
  readonly creatingRequestId: string;
  readonly rememberedAtMilliseconds: number;
  /** Null until the server has told it. */
  readonly createdProductId: number | null;
  readonly photoIdentities: readonly string[];
  readonly productToCreate: ProductToCreate;
};

type CreationToSend = Pick<RememberedCreation, 'photoIdentities' | 'productToCreate'> & {
  readonly freshRequestId: string;
};

export const MAX_REMEMBERED_CREATION_COUNT = 400;
export const CREATION_REMEMBERING_MILLISECONDS = 7 * 24 * 60 * 60 * 1000;

export function isSameProductToCreate(one: ProductToCreate, other: ProductToCreate): boolean {
  return (
    one.name === other.name &&
    one.description === other.description &&
    one.basePrice === other.basePrice &&
    one.condition === other.condition &&
    one.skuCode === other.skuCode
  );
}

export function isSamePhotoOrder(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((identity, index) => identity === other[index]);
}

/** The same product from the same photos is sent under its earlier id, so the server makes no second one. */
export function chooseCreatingRequestId(
  remembered: RememberedCreation | null,
  { productToCreate, photoIdentities, freshRequestId }: CreationToSend,
): string {
  return remembered &&
    isSameProductToCreate(remembered.productToCreate, productToCreate) &&
    isSamePhotoOrder(remembered.photoIdentities, photoIdentities)
    ? remembered.creatingRequestId
    : freshRequestId;
}

export function chooseBatchCreatingRequestId(
  creations: readonly RememberedCreation[],
  creation: CreationToSend,
): string {
  const remembered = creations.find(({ photoIdentities }) =>
    isSamePhotoOrder(photoIdentities, creation.photoIdentities),
  );
  return chooseCreatingRequestId(remembered ?? null, creation);
}

export function shouldKeepUnansweredCreation(answerKind: ServerAnswerKind): boolean {
  return answerKind !== ServerAnswerKind.DONE;
}

export function creationsWithinRememberingPeriod(
  creations: readonly RememberedCreation[],
  nowMilliseconds: number,
): readonly RememberedCreation[] {
  return creations.filter(
    ({ rememberedAtMilliseconds }) =>
      nowMilliseconds - rememberedAtMilliseconds <= CREATION_REMEMBERING_MILLISECONDS,
  );
}

export function previouslyCreatedProductIdOf(
  creations: readonly RememberedCreation[],
  creatingRequestId: string,
): number | null {
  const remembered = creations.find((creation) => creation.creatingRequestId === creatingRequestId);
  return remembered?.createdProductId ?? null;
}

export function creationsBeforeSending(
  creations: readonly RememberedCreation[],
  creation: RememberedCreation,
): readonly RememberedCreation[] {
  const others = creations.filter(
    ({ photoIdentities }) => !isSamePhotoOrder(photoIdentities, creation.photoIdentities),
  );
  return [...others, creation].slice(-MAX_REMEMBERED_CREATION_COUNT);
}

export function creationsAfterAnswer(
  creations: readonly RememberedCreation[],
  creatingRequestId: string,
  answerKind: ServerAnswerKind,
  createdProductId: number | null,
): readonly RememberedCreation[] {
  if (shouldKeepUnansweredCreation(answerKind)) return creations;
  return creations.map((creation) =>
    creation.creatingRequestId === creatingRequestId ? { ...creation, createdProductId } : creation,
  );
}
