import * as z from 'zod/mini';
import { record } from '#shared/serverClient/serverRecords.ts';
import {
  type ListingPageSplittingServerPort,
  splittingRefusalDetails,
} from '../product/listingPageServerPorts.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** Moves a listing page to a new product of its own. */
export class SelvioListingPageSplittingServer
  extends ScreenServerPort
  implements ListingPageSplittingServerPort
{
  readonly splitListingPage: ListingPageSplittingServerPort['splitListingPage'] = (
    listingPageId,
    { newProductStocks, sourceProductStocks, ...splitting },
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
