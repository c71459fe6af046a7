import type {
  DuplicateProductPair,
  ListingPageToMove,
  MergeDirection,
  PairedProduct,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';
import type { DuplicateProductPairsServerPort } from './duplicateProductPairsServerPort.ts';

/** Products that may be the same item. */
export class SelvioDuplicateProductPairsServer
  extends ScreenServerPort
  implements DuplicateProductPairsServerPort
{
  readonly readDuplicateProductPairs: DuplicateProductPairsServerPort['readDuplicateProductPairs'] =
    (afterProductId) =>
      this.ask({
        operationId: 'read_duplicate_product_pairs',
        get: 'api/duplicate-product-pairs/',
        query: { after_product_id: afterProductId ?? undefined },
        readDoneBody: (body, reading) => ({
          pairs: objectsOf(reading, body, 'duplicate_product_pairs').map((pair) =>
            pairOf(pair, reading),
          ),
          nextAfterProductId: reading.nullableIntegerOf(body, 'next_after_product_id'),
        }),
      });
}

const pairOf: BodyReader<DuplicateProductPair> = (pair, reading) => ({
  products: twoOf(pair, 'products', reading, productOf),
  differingAttributes: reading.textListOf(pair, 'differing_attributes'),
  mergeDirections: twoOf(pair, 'merge_directions', reading, directionOf),
});

function twoOf<Entry>(
  pair: BodyObject,
  name: string,
  reading: ServerBodyReading,
  readEntry: BodyReader<Entry>,
): readonly [Entry, Entry] {
  const entries = objectsOf(reading, pair, name);
  const nameOfMismatch = `${name}（2 つのはずが ${entries.length} 個）`;
  const [first, second] = entries.length === 2 ? entries : [];
  return [
    readEntry(reading.objectOf(first, nameOfMismatch), reading),
    readEntry(reading.objectOf(second, nameOfMismatch), reading),
  ];
}

const productOf: BodyReader<PairedProduct> = (product, reading) => ({
  productId: reading.integerOf(product, 'product_id'),
  name: reading.textOf(product, 'name'),
  basePrice: reading.integerOf(product, 'base_price'),
  coverImageUrl: reading.textOf(reading.objectOf(product.cover_image, 'cover_image'), 'signed_url'),
  totalStock: reading.integerOf(product, 'total_stock'),
  activeVariationCount: reading.integerOf(product, 'active_variation_count'),
  platformCodesOnSale: reading.textListOf(product, 'platform_ids_on_sale'),
});

const directionOf: BodyReader<MergeDirection> = (direction, reading) => ({
  keptProductId: reading.integerOf(direction, 'kept_product_id'),
  absorbedProductId: reading.integerOf(direction, 'absorbed_product_id'),
  mergeBlockers: reading.textListOf(direction, 'merge_blockers'),
  listingPagesToMove: objectsOf(reading, direction, 'listing_pages_to_move').map((page) =>
    pageToMoveOf(page, reading),
  ),
  listingTaskCountToDelete: reading.integerOf(direction, 'listing_task_count_to_delete'),
});

const pageToMoveOf: BodyReader<ListingPageToMove> = (page, reading) => ({
  listingPageId: reading.integerOf(page, 'listing_page_id'),
  platformCode: reading.textOf(page, 'platform_id'),
  priceNow: reading.integerOf(page, 'price_now'),
  titleAfterMerge: reading.nullableTextOf(page, 'title_after_merge'),
  priceAfterMerge: reading.integerOf(page, 'price_after_merge'),
  listedVariations: objectsOf(reading, page, 'listed_variations').map((listed) => ({
    listedVariationId: reading.integerOf(listed, 'listed_variation_id'),
    variationId: reading.integerOf(listed, 'variation_id'),
  })),
});
