import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import {
  DifferingAttribute,
  SnapshotListingState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { sampleLinkedProductWith } from './sampleLinkedProduct.ts';

const CANDIDATE = {
  listingSnapshotId: 3,
  platformAccountId: 5,
  platformCode: 'MERCARI_SHOPS',
  externalItemId: 'shop-1',
  title: 'デニム ジャケット',
  price: 4800,
  listingState: SnapshotListingState.OPEN,
  isPreviouslyLinkedListing: true,
  differingAttributes: [DifferingAttribute.COLOR],
};

/** The product to which the sample listing can be linked. */
export const SAMPLE_PRODUCT_TO_LINK: ProductDetail = {
  ...sampleLinkedProductWith(),
  detailPlatforms: [
    {
      platformCode: 'MERCARI_SHOPS',
      platformName: 'メルカリShops',
      isSelected: true,
      hasQuantity: true,
      hasVariants: true,
      hasImageSelection: true,
      maxImageCount: 20,
      hasExpiry: false,
    },
  ],
};

/** For samples and tests: a listing with two variations, of which the product has one. */
export function sampleIdLinkingPorts(): IdLinkingPorts {
  return {
    serverPort: {
      readLinkCandidates: () =>
        done({ searchKind: SnapshotSearchKind.EVERYTHING, linkCandidates: [CANDIDATE] }),
      readLinkTargetProduct: (productId) =>
        done({
          productId,
          name: 'デニムジャケット',
          variations: [
            { variationId: 1, name: 'M', stock: 1 },
            { variationId: 2, name: 'L', stock: 0 },
          ],
        }),
      startImport: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
      readBulkImportItems: () => done({ isFinished: true, wasAborted: false, importItems: [] }),
      readAwaitingImportConfirmations: () => done([]),
      answerImportConfirmation: () => done(null),
    },
    listingVariationsPort: {
      readListingVariations: async () => ({
        isRead: true,
        variations: [
          { externalVariationId: 'm', variationName: 'M', quantity: 1 },
          { externalVariationId: 'xl', variationName: 'XL', quantity: 1 },
        ],
      }),
    },
    thisDeviceId: 'pc',
  };
}

export async function done<DoneBody>(doneBody: DoneBody) {
  return { kind: ServerAnswerKind.DONE, doneBody } as const;
}
