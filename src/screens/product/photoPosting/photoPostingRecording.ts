import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import type { PhotoPostingMemory } from './neverFailingPostingMemory.ts';
import type { PhotoPostingSession } from './photoPostingSession.ts';
import {
  isAwaitingDestinations,
  type PostingChoices,
  type PostingOfProduct,
  type ProductOfPhotos,
  postingOf,
  productsAfterRemembering,
  productsWithinRememberingPeriod,
  productToPostOf,
  type RememberedProduct,
  type UnfinishedProduct,
  withPostingChanged,
} from './rememberedProducts.ts';

export type PhotoPostingRecording = ReturnType<typeof startPhotoPostingRecording>;

/** Writes one posting down: its products before the first one is sent, then each step as it is done. */
export function startPhotoPostingRecording(
  memory: PhotoPostingMemory,
  session: PhotoPostingSession,
  {
    choices,
    productsToPost,
    now,
  }: {
    readonly choices: PostingChoices;
    readonly productsToPost: readonly ProductOfPhotos[];
    readonly now: Date;
  },
) {
  const postingId = newCreatingRequestId();
  // Other tabs read the list too, and have to know that its posting runs.
  session.startPosting(postingId);
  const fresh = () => ({
    creatingRequestId: newCreatingRequestId(),
    rememberedAtMilliseconds: now.getTime(),
    posting: postingOf(postingId, choices),
  });
  /** Other postings write the same list; nothing may wait between reading and writing. */
  const rewrite = (change: (products: readonly RememberedProduct[]) => typeof products) =>
    memory.writeProducts(change(memory.readProducts()));
  const writeProgress = (
    isMeant: (product: UnfinishedProduct) => boolean,
    change: Partial<PostingOfProduct> | null,
  ) =>
    rewrite((products) =>
      withPostingChanged(
        products,
        (product) => product.posting.postingId === postingId && isMeant(product),
        change,
      ),
    );

  const known = productsWithinRememberingPeriod(memory.readProducts(), now.getTime());
  const products = productsToPost.map((posted) => productToPostOf(known, posted, fresh()));
  memory.writeProducts(productsAfterRemembering(known, products));
  return {
    /** In the given order. */
    products,
    wasPostedBefore: ({ creatingRequestId }: RememberedProduct): boolean =>
      known.some((one) => one.creatingRequestId === creatingRequestId),
    /** For a product that was deleted: under its old id the server would give that one again. */
    rememberAnew: (product: RememberedProduct): RememberedProduct => {
      const anew = { ...product, ...fresh(), createdProductId: null };
      const isOther = (one: RememberedProduct) =>
        one.creatingRequestId !== product.creatingRequestId;
      rewrite((all) => productsAfterRemembering(all.filter(isOther), [anew]));
      return anew;
    },
    writeProductCreated: (creatingRequestId: string, createdProductId: number) =>
      rewrite((all) =>
        all.map((product) =>
          product.creatingRequestId === creatingRequestId
            ? { ...product, createdProductId }
            : product,
        ),
      ),
    /** Also for products that an earlier posting has left without destinations. */
    writeDestinationsChosen: (productIds: readonly number[]) =>
      rewrite((all) =>
        withPostingChanged(
          all,
          ({ createdProductId }) =>
            createdProductId !== null && productIds.includes(createdProductId),
          { areDestinationsChosen: true },
        ),
      ),
    writeAiGenerationRequested: (productId: number) =>
      writeProgress(({ createdProductId }) => createdProductId === productId, {
        isAiGenerationRequested: true,
      }),
    /** Only created products that lack their destinations stay unfinished. The screen tells what was not created. */
    finish: () => {
      writeProgress((product) => !isAwaitingDestinations(product), null);
      session.finishPosting(postingId);
    },
  };
}
