import * as z from 'zod/mini';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import {
  type ListingPageRelinking,
  type ListingPageRelinkingServerPort,
  otherProductListing,
  relinkingRefusalDetails,
} from '../product/listingPageServerPorts.ts';
import { SelvioSalesScreenServer } from '../sales/salesScreenServer.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';

type Port = ListingPageRelinkingServerPort;

/** Moves a listing page to another product. */
export class SelvioListingPageRelinkingServer
  extends ScreenServerPort
  implements ListingPageRelinkingServerPort
{
  readonly #salesServer = new SelvioSalesScreenServer(this.parts);

  readonly searchLinkTargetCandidates = this.#salesServer.searchLinkTargetCandidates;
  readonly readLinkTargetProduct = this.#salesServer.readLinkTargetProduct;

  readonly readOtherProductListings: Port['readOtherProductListings'] = (
    productId,
    searchText,
    screenOperation,
  ) =>
    this.ask({
      operationId: 'read_link_candidates',
      screenOperation,
      get: `api/products/${productId}/link-candidates/`,
      query: { search: searchText || undefined, include_other_product_listings: true },
      readDoneBody: fieldAs('other_product_listings', listOf(otherProductListing)),
    });

  readonly relinkListingPage: Port['relinkListingPage'] = (listingPageId, relinking) =>
    this.ask({
      operationId: 'relink_listing_page',
      post: `api/listing-pages/${listingPageId}/relink/`,
      body: relinkingBodyOf(relinking),
      readDoneBody: bodyAs(record({ isSourceProductTrashed: z._default(z.boolean(), false) })),
      readRefusalDetails: bodyAs(relinkingRefusalDetails),
    });
}

function relinkingBodyOf(relinking: ListingPageRelinking): object {
  return {
    link_target_product_id: relinking.linkTargetProductId,
    link_targets: relinking.linkTargets.map((target) => ({
      listed_variation_id: target.listedVariationId,
      seen_variation_id: target.seenVariationId,
      variation_id: target.variationId,
    })),
    zero_stock_choices: relinking.zeroStockChoices.map(({ choice, enteredStock, variationId }) => ({
      variation_id: variationId,
      choice,
      entered_stock: enteredStock,
    })),
    is_page_ending_confirmed: relinking.isPageEndingConfirmed,
    should_turn_off_source_listing_switches: relinking.shouldTurnOffSourceListingSwitches,
    is_duplicate_product_merge: relinking.isDuplicateProductMerge ?? false,
    ...(relinking.shouldTrashEmptiedSourceProduct && { should_trash_emptied_source_product: true }),
    device_id: relinking.deviceId,
  };
}
