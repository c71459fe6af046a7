import { duplicateProductPairs } from '#screens/catalogue/productList/duplicateProductPair.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** Products that may be the same item. */
export class SelvioDuplicateProductPairsServer extends ScreenServerPort {
  /** A page of pairs; the first one for null. */
  readonly readDuplicateProductPairs = (afterProductId: number | null) =>
    this.ask({
      operationId: 'read_duplicate_product_pairs',
      get: 'api/duplicate-product-pairs/',
      query: { after_product_id: afterProductId ?? undefined },
      readDoneBody: bodyAs(duplicateProductPairs),
    });
}
