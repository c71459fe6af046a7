import { isSamePhotoOrder } from './rememberedCreations.ts';

/** How far a posting of photos came. Stored, so that one which was cut off can be told and finished. */
export type StartedPhotoPosting = {
  readonly postingId: string;
  readonly contentTemplateId: number | null;
  readonly shouldGenerateWithAi: boolean;
  readonly wasInterruptionTold: boolean;
  readonly products: readonly StartedProduct[];
};

export type StartedProduct = ProductOfPosting & {
  readonly createdProductId: number | null;
  readonly areDestinationsChosen: boolean;
  readonly isAiGenerationRequested: boolean;
};

type ProductOfPosting = {
  readonly photoIdentities: readonly string[];
  readonly firstPhotoName: string;
  readonly skuCode: string | null;
};

type Postings = readonly StartedPhotoPosting[];

export function startedPhotoPostingOf(
  postingId: string,
  choices: Pick<StartedPhotoPosting, 'contentTemplateId' | 'shouldGenerateWithAi'>,
  products: readonly ProductOfPosting[],
): StartedPhotoPosting {
  return {
    postingId,
    contentTemplateId: choices.contentTemplateId,
    shouldGenerateWithAi: choices.shouldGenerateWithAi,
    wasInterruptionTold: false,
    products: products.map(({ photoIdentities, firstPhotoName, skuCode }) => ({
      photoIdentities,
      firstPhotoName,
      skuCode,
      createdProductId: null,
      areDestinationsChosen: false,
      isAiGenerationRequested: false,
    })),
  };
}

/** Whoever posts anew is done with what was cut off before. */
export function postingsAfterPostingStarted(
  postings: Postings,
  startedPosting: StartedPhotoPosting,
  runningPostingIds: readonly string[],
): Postings {
  return [
    ...postings.filter(({ postingId }) => runningPostingIds.includes(postingId)),
    startedPosting,
  ];
}

export function postingsAfterProductCreated(
  postings: Postings,
  postingId: string,
  photoIdentities: readonly string[],
  createdProductId: number,
): Postings {
  return withProducts(postings, postingId, (product) =>
    isSamePhotoOrder(product.photoIdentities, photoIdentities)
      ? { ...product, createdProductId }
      : product,
  );
}

export function postingsAfterDestinationsChosen(postings: Postings, postingId: string): Postings {
  return withProducts(postings, postingId, (product) =>
    product.createdProductId === null ? product : { ...product, areDestinationsChosen: true },
  );
}

export function postingsAfterAiGenerationRequested(
  postings: Postings,
  postingId: string,
  productId: number,
): Postings {
  return withProducts(postings, postingId, (product) =>
    product.createdProductId === productId
      ? { ...product, isAiGenerationRequested: true }
      : product,
  );
}

/** One that is neither forgotten nor complete stays, and counts as cut off from now on. */
export function postingsAfterPostingFinished(
  postings: Postings,
  postingId: string,
  shouldForget: boolean,
): Postings {
  return postings.filter(
    (posting) =>
      posting.postingId !== postingId ||
      (!shouldForget && posting.products.some(({ createdProductId }) => createdProductId === null)),
  );
}

function withProducts(
  postings: Postings,
  postingId: string,
  change: (product: StartedProduct) => StartedProduct,
): Postings {
  return postings.map((posting) =>
    posting.postingId === postingId
      ? { ...posting, products: posting.products.map(change) }
      : posting,
  );
}
