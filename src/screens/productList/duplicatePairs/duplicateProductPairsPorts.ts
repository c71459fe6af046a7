import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { SelvioDuplicateProductPairsServer } from '#screens/server/productList/duplicateProductPairsServer.ts';
import type { DuplicateProductPairHidingMemory } from '../state/duplicatePairHidingMemory.ts';

export type DuplicateProductPairsPorts = {
  readonly readingPort: Pick<SelvioDuplicateProductPairsServer, 'readDuplicateProductPairs'>;
  readonly mergingPorts: MergingPorts;
  readonly hidingMemory: DuplicateProductPairHidingMemory;
  /** Null on a screen without a device. */
  readonly deviceId: string | null;
};

export type MergingPorts = Pick<ListingPageRelinkingServerPort, 'relinkListingPage'> &
  Pick<ProductDetailServerPort, 'trashProduct'>;
