import type { ListingPageSplittingServerPort } from '../product/listingPageServerPorts.ts';
import { ScreenServerPort } from '../screenServerPort.ts';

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
      readDoneBody: (body, reading) => ({
        splitProductId: reading.integerOf(body, 'product_id'),
      }),
      readRefusalDetails: (body, reading) => ({
        currentProductId:
          reading.ifPresent(body, 'current_product_id', reading.nullableIntegerOf) ?? null,
        sourceStockRefusalReason:
          reading.ifPresent(body, 'source_stock_refusal_reason', reading.nullableTextOf) ?? null,
        sourceStockErrorNumber:
          reading.ifPresent(body, 'source_stock_error_number', reading.nullableTextOf) ?? null,
      }),
    });
}
