import type { DuplicateProductPair } from '#screens/catalogue/productList/duplicateProductPair.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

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
