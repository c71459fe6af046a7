import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type {
  ListingPageRelinking,
  ListingPageRelinkingServerPort,
  OtherProductListing,
  RelinkingRefusalDetails,
} from '../product/listingPageServerPorts.ts';
import { listedVariationTargetOf } from '../productReading/variationReading.ts';
import { SelvioSalesScreenServer } from '../sales/salesScreenServer.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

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
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'other_product_listings').map((listing) =>
          otherProductListingOf(listing, reading),
        ),
    });

  readonly relinkListingPage: Port['relinkListingPage'] = (listingPageId, relinking) =>
    this.ask({
      operationId: 'relink_listing_page',
      post: `api/listing-pages/${listingPageId}/relink/`,
      body: relinkingBodyOf(relinking),
      readDoneBody: (body, reading) => ({
        isSourceProductTrashed:
          reading.ifPresent(body, 'is_source_product_trashed', reading.booleanOf) ?? false,
      }),
      readRefusalDetails: refusalDetailsOf,
    });
}

const otherProductListingOf: BodyReader<OtherProductListing> = (listing, reading) => ({
  listingPageId: reading.integerOf(listing, 'listing_page_id'),
  platformCode: reading.textOf(listing, 'platform_code'),
  platformAccountId: reading.integerOf(listing, 'platform_account_id'),
  externalItemId: reading.textOf(listing, 'external_item_id'),
  title: reading.textOf(listing, 'title'),
  price: reading.integerOf(listing, 'price'),
  linkedProductId: reading.integerOf(listing, 'linked_product_id'),
  linkedProductName: reading.textOf(listing, 'linked_product_name'),
  listedVariations: objectsOf(reading, listing, 'listed_variations').map((listed) =>
    listedVariationTargetOf(listed, reading),
  ),
});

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

const refusalDetailsOf: BodyReader<RelinkingRefusalDetails> = (body, reading) => ({
  currentLinkTargets: objectsOf(reading, body, 'current_link_targets').map((target) => ({
    listedVariationId: reading.integerOf(target, 'listed_variation_id'),
    variationId: reading.integerOf(target, 'variation_id'),
  })),
  zeroStockVariationIds: reading.integerListOf(body, 'zero_stock_variation_ids'),
  mergeBlockers: reading.textListOf(body, 'merge_blockers'),
});
