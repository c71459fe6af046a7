import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingPageRelinkingServerPort } from '#screens/product/ports/listingPageServerPorts.ts';
import type { ProductDetailServerPort } from '#screens/product/ports/productServerPorts.ts';
import type { DuplicateProductPairHidingMemory } from '../state/duplicatePairHidingMemory.ts';
import type { DuplicateProductPair } from './duplicateProductPair.ts';

export type DuplicateProductPairsPorts = {
  readonly readingPort: DuplicateProductPairsServerPort;
  readonly mergingPorts: MergingPorts;
  readonly hidingMemory: DuplicateProductPairHidingMemory;
  /** Null on a screen without a device. */
  readonly deviceId: string | null;
};

export type DuplicateProductPairsServerPort = {
  /** A page of pairs; the first one for null. */
  readonly readDuplicateProductPairs: (afterProductId: number | null) => Promise<
    ServerAnswer<{
      readonly pairs: readonly DuplicateProductPair[];
      /** Null after the last page. */
      readonly nextAfterProductId: number | null;
    }>
  >;
};

export type MergingPorts = Pick<ListingPageRelinkingServerPort, 'relinkListingPage'> &
  Pick<ProductDetailServerPort, 'trashProduct'>;
