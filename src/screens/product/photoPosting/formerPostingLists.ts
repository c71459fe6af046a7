import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import {
  isAnyNumber,
  isAnyText,
  isTruthValue,
  listOf,
  nullOr,
  recordOf,
} from '#shared/relayedValues.ts';
import { isSameProduct, type RememberedProduct } from './rememberedProducts.ts';

/** Earlier versions stored what was sent and how far each posting came apart from each other. */
export const FORMER_STORAGE_NAMES = {
  creations: 'selvio.photoPosting.unansweredCreations.v1',
  postings: 'selvio.photoPosting.startedPostings.v1',
};

export function productsOfFormerLists(
  storedCreations: readonly unknown[],
  storedPostings: readonly unknown[],
): readonly RememberedProduct[] {
  const sentProducts = storedCreations.filter(isFormerCreation).map(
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
    .filter(isFormerPosting)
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

const isFormerCreation = recordOf({
  creatingRequestId: isAnyText,
  rememberedAtMilliseconds: isAnyNumber,
  createdProductId: nullOr(isAnyNumber),
  photoIdentities: listOf(isAnyText),
  productToCreate: recordOf({ skuCode: nullOr(isAnyText) }),
});

const isFormerPosting = recordOf({
  postingId: isAnyText,
  contentTemplateId: nullOr(isAnyNumber),
  shouldGenerateWithAi: isTruthValue,
  wasInterruptionTold: isTruthValue,
  products: listOf(
    recordOf({
      photoIdentities: listOf(isAnyText),
      skuCode: nullOr(isAnyText),
      createdProductId: nullOr(isAnyNumber),
      areDestinationsChosen: isTruthValue,
      isAiGenerationRequested: isTruthValue,
    }),
  ),
});
