import type {
  DuplicateProductPair,
  PairedProduct,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';

/** Two coats. The second one is on sale on Rakuma, which moves when the first one is kept. */
export function sampleDuplicatePair(firstId: number, secondId: number): DuplicateProductPair {
  const productOf = (productId: number): PairedProduct => ({
    productId,
    name: `商品 ${productId}`,
    basePrice: 4800,
    coverImage: { signedUrl: SAMPLE_PHOTOS.coat },
    totalStock: 1,
    platformCodesOnSale: [],
  });
  const direction = { mergeBlockers: [], listingTaskCountToDelete: 0 };
  return {
    products: [productOf(firstId), { ...productOf(secondId), platformCodesOnSale: ['RAKUMA'] }],
    differingAttributes: ['COLOR', 'SOMETHING_NEW'],
    mergeDirections: [
      {
        ...direction,
        keptProductId: firstId,
        absorbedProductId: secondId,
        listingPagesToMove: [
          {
            listingPageId: 5,
            platformCode: 'RAKUMA',
            titleAfterMerge: null,
            priceAfterMerge: 4800,
            listedVariations: [{ listedVariationId: 6, variationId: 7 }],
          },
        ],
      },
      {
        ...direction,
        keptProductId: secondId,
        absorbedProductId: firstId,
        listingPagesToMove: [],
      },
    ],
  };
}
