import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { PageStopCause, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingPage, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import type { ListedVariation } from './listingPageRelinking.ts';

/** A product among those that a listing can be linked to. */
export function sampleCandidateOf(productId: number, productName: string) {
  return { productId, productName, imageUrl: SAMPLE_PHOTOS.coat, stock: 1, isTrashed: false };
}

export function sampleListedVariationOf(facts: Partial<ListedVariation> = {}): ListedVariation {
  return {
    listedVariationId: 51,
    variationId: 1,
    variationName: 'M',
    isRemoved: false,
    isListingSwitchOn: true,
    variationStock: 1,
    ...facts,
  };
}

/** For samples and tests: a jacket with one listing, on Mercari unless another marketplace is named. */
export function sampleLinkedProductWith(
  page: Partial<ListingPage> = {},
  { platformCode = 'MERCARI', hasQuantity = false } = {},
): ProductDetail {
  return {
    productId: 7,
    name: 'デニムジャケット',
    basePrice: 4800,
    state: ProductState.ACTIVE,
    bundlePage: null,
    images: [{ productImageId: 1, path: '1.jpg', signedUrl: SAMPLE_PHOTOS.coat }],
    variations: [{ variationId: 1, name: 'M', stock: 1 }],
    detailPlatforms: [{ platformCode, hasQuantity }],
    relistOffers: [
      {
        platformCode,
        isRelistable: true,
        refusalReason: null,
        declinedReason: null,
        errorNumber: null,
      },
    ],
    listingSettings: [
      {
        platformCode,
        releaseCause: null,
        listingFields: { category_id: '1', ship_method: 'a' },
        listingSwitches: [],
        listingPages: [
          {
            listingPageId: 31,
            state: PageState.OPEN,
            stopCause: PageStopCause.NONE,
            externalItemId: 'm30291847561',
            publicUrl: 'https://jp.mercari.com/item/m30291847561',
            listedVariations: [sampleListedVariationOf()],
            ...page,
          },
        ],
      },
    ],
  } as unknown as ProductDetail; // what is done with a listing needs no more
}
