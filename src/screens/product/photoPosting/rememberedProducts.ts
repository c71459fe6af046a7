/** A product that is posted from photos. It is remembered before it leaves, so that it is never made twice. */
export type RememberedProduct = {
  readonly creatingRequestId: string;
  readonly rememberedAtMilliseconds: number;
  readonly photoIdentities: readonly string[];
  readonly skuCode: string | null;
  /** Null until the server has told it. */
  readonly createdProductId: number | null;
  /** What is still to be done for it. Null once its posting has ended. */
  readonly posting: PostingOfProduct | null;
};

export type PostingOfProduct = PostingChoices & {
  readonly postingId: string;
  readonly areDestinationsChosen: boolean;
  readonly isAiGenerationRequested: boolean;
  /** The seller was told that the posting was cut off. */
  readonly wasInterruptionTold: boolean;
};

export type PostingChoices = {
  readonly contentTemplateId: number | null;
  readonly shouldGenerateWithAi: boolean;
};

export type ProductOfPhotos = Pick<RememberedProduct, 'photoIdentities' | 'skuCode'>;

export type UnfinishedProduct = RememberedProduct & { readonly posting: PostingOfProduct };

type Products = readonly RememberedProduct[];

export const MAX_REMEMBERED_PRODUCT_COUNT = 400;
export const REMEMBERING_MILLISECONDS = 7 * 24 * 60 * 60 * 1000;

export function postingOf(postingId: string, choices: PostingChoices): PostingOfProduct {
  return {
    postingId,
    contentTemplateId: choices.contentTemplateId,
    shouldGenerateWithAi: choices.shouldGenerateWithAi,
    areDestinationsChosen: false,
    isAiGenerationRequested: false,
    wasInterruptionTold: false,
  };
}

/** A file dialog gives photos in any order, and a window that was loaded anew has lost the typed SKUs. */
export function isSameProduct(remembered: ProductOfPhotos, posted: ProductOfPhotos): boolean {
  return (
    remembered.photoIdentities.length === posted.photoIdentities.length &&
    posted.photoIdentities.every((photo) => remembered.photoIdentities.includes(photo)) &&
    (posted.skuCode === null || posted.skuCode === remembered.skuCode)
  );
}

/**
 * One that was posted before keeps its id, under which the server makes no second one. Its SKU stays only
 * where the posting was cut off: else the seller has seen the field, and may have emptied it.
 */
export function productToPostOf(
  products: Products,
  posted: ProductOfPhotos,
  fresh: Omit<RememberedProduct, keyof ProductOfPhotos | 'createdProductId'>,
): RememberedProduct {
  const known = products.findLast((product) => isSameProduct(product, posted));
  if (!known) return { ...fresh, ...posted, createdProductId: null };
  return {
    ...known,
    rememberedAtMilliseconds: fresh.rememberedAtMilliseconds,
    photoIdentities: posted.photoIdentities,
    skuCode: posted.skuCode ?? (isUnfinished(known) ? known.skuCode : null),
    posting: known.createdProductId === null ? fresh.posting : known.posting,
  };
}

export function productsWithinRememberingPeriod(
  products: Products,
  nowMilliseconds: number,
): Products {
  return products.filter(
    ({ posting, rememberedAtMilliseconds }) =>
      posting !== null || nowMilliseconds - rememberedAtMilliseconds <= REMEMBERING_MILLISECONDS,
  );
}

/** In place of what is remembered under the same ids. */
export function productsAfterRemembering(products: Products, remembered: Products): Products {
  const ids = new Set(remembered.map(({ creatingRequestId }) => creatingRequestId));
  return [
    ...products.filter(({ creatingRequestId }) => !ids.has(creatingRequestId)),
    ...remembered,
  ].slice(-MAX_REMEMBERED_PRODUCT_COUNT);
}

export function isUnfinished(product: RememberedProduct): product is UnfinishedProduct {
  return product.posting !== null;
}

export function isAwaitingDestinations({ createdProductId, posting }: UnfinishedProduct): boolean {
  return createdProductId !== null && !posting.areDestinationsChosen;
}

export function withPostingChanged(
  products: Products,
  isMeant: (product: UnfinishedProduct) => boolean,
  change: Partial<PostingOfProduct> | null,
): Products {
  return products.map((product) =>
    isUnfinished(product) && isMeant(product)
      ? { ...product, posting: change && { ...product.posting, ...change } }
      : product,
  );
}
