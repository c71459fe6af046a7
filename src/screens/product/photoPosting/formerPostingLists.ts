import * as z from 'zod/mini';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import { fits } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { isSameProduct, type RememberedProduct } from './rememberedProducts.ts';

/** Earlier versions kept two lists: what was sent, and how far each posting had come. */
export const FORMER_STORAGE_NAMES = {
  creations: 'selvio.photoPosting.unansweredCreations.v1',
  postings: 'selvio.photoPosting.startedPostings.v1',
};

export function productsOfFormerLists(
  storedCreations: readonly unknown[],
  storedPostings: readonly unknown[],
): readonly RememberedProduct[] {
  const sentProducts = storedCreations
    .filter((stored) => fits(formerCreation, stored))
    .map(
      ({ productToCreate, ...creation }): RememberedProduct => ({
        creatingRequestId: creation.creatingRequestId,
        rememberedAtMilliseconds: creation.rememberedAtMilliseconds,
        photoIdentities: creation.photoIdentities,
        skuCode: productToCreate.skuCode,
        createdProductId: creation.createdProductId,
        posting: null,
      }),
    );
  const unfinishedProducts = storedPostings
    .filter((stored) => fits(formerPosting, stored))
    .flatMap(({ products, ...posting }) =>
      products.map(({ photoIdentities, skuCode, createdProductId, ...progress }) => {
        const sent = sentProducts.find((product) =>
          isSameProduct(product, { photoIdentities, skuCode }),
        );
        return {
          creatingRequestId: sent?.creatingRequestId ?? newCreatingRequestId(),
          rememberedAtMilliseconds: sent?.rememberedAtMilliseconds ?? 0,
          photoIdentities,
          skuCode,
          createdProductId,
          posting: {
            postingId: posting.postingId,
            contentTemplateId: posting.contentTemplateId,
            shouldGenerateWithAi: posting.shouldGenerateWithAi,
            wasInterruptionTold: posting.wasInterruptionTold,
            areDestinationsChosen: progress.areDestinationsChosen,
            isAiGenerationRequested: progress.isAiGenerationRequested,
          },
        };
      }),
    );
  const unfinishedIds = unfinishedProducts.map(({ creatingRequestId }) => creatingRequestId);
  return [
    ...sentProducts.filter(({ creatingRequestId }) => !unfinishedIds.includes(creatingRequestId)),
    ...unfinishedProducts,
  ];
}

const formerCreation = z.object({
  creatingRequestId: z.string(),
  rememberedAtMilliseconds: z.number(),
  createdProductId: z.nullable(z.number()),
  photoIdentities: listOf(z.string()),
  productToCreate: z.object({ skuCode: z.nullable(z.string()) }),
});

const formerPosting = z.object({
  postingId: z.string(),
  contentTemplateId: z.nullable(z.number()),
  shouldGenerateWithAi: z.boolean(),
  wasInterruptionTold: z.boolean(),
  products: listOf(
    z.object({
      photoIdentities: listOf(z.string()),
      skuCode: z.nullable(z.string()),
      createdProductId: z.nullable(z.number()),
      areDestinationsChosen: z.boolean(),
      isAiGenerationRequested: z.boolean(),
    }),
  ),
});
