import * as z from 'zod/mini';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** Moves a listing page to a new product of its own. */
export class SelvioListingPageSplittingServer extends ScreenServerPort {
  readonly splitListingPage = (
    listingPageId: number,
    { newProductStocks, sourceProductStocks, ...splitting }: ListingPageSplitting,
  ) =>
    this.ask({
      operationId: 'split_listing_page',
      post: `api/listing-pages/${listingPageId}/split/`,
      body: {
        seen_product_id: splitting.seenProductId,
        creating_request_id: splitting.creatingRequestId,
        ...(newProductStocks.length > 0 && {
          split_stocks: newProductStocks.map(({ listedVariationId, stock }) => ({
            listed_variation_id: listedVariationId,
            stock,
          })),
        }),
        ...(sourceProductStocks.length > 0 && {
          source_stocks: sourceProductStocks.map(({ seenStock, stock, variationId }) => ({
            variation_id: variationId,
            seen_stock: seenStock,
            stock,
          })),
        }),
        is_source_stock_page_ending_confirmed: splitting.isSourceStockPageEndingConfirmed,
      },
      readDoneBody: bodyAs(record({ splitProductId: z.int() }, { splitProductId: 'product_id' })),
      readRefusalDetails: bodyAs(splittingRefusalDetails),
    });
}

export type ListingPageSplittingServerPort = PortOf<SelvioListingPageSplittingServer>;

export type ListingPageSplitting = {
  /** The product of the page when the screen read it. */
  readonly seenProductId: number;
  readonly creatingRequestId: string;
  readonly newProductStocks: readonly {
    readonly listedVariationId: number;
    readonly stock: number;
  }[];
  readonly sourceProductStocks: readonly {
    readonly variationId: number;
    readonly seenStock: number;
    readonly stock: number;
  }[];
  readonly isSourceStockPageEndingConfirmed: boolean;
};

const splittingRefusalDetails = record({
  /** The product that has the page now. */
  currentProductId: z._default(z.nullable(z.int()), null),
  sourceStockRefusalReason: z._default(z.nullable(z.string()), null),
  sourceStockErrorNumber: z._default(z.nullable(z.string()), null),
});
export type SplittingRefusalDetails = RecordOf<typeof splittingRefusalDetails>;
