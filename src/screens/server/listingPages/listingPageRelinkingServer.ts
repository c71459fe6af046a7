import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { listedVariation } from '#screens/catalogue/product/productDetail.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { SelvioSalesScreenServer } from '../sales/salesScreenServer.ts';
import { bodyAs, fieldAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** Moves a listing page to another product. */
export class SelvioListingPageRelinkingServer extends ScreenServerPort {
  readonly #salesServer = new SelvioSalesScreenServer(this.parts);

  readonly searchLinkTargetCandidates = this.#salesServer.searchLinkTargetCandidates;
  readonly readLinkTargetProduct = this.#salesServer.readLinkTargetProduct;

  readonly readOtherProductListings = (
    productId: number,
    searchText: string,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'read_link_candidates',
      screenOperation,
      get: `api/products/${productId}/link-candidates/`,
      query: { search: searchText || undefined, include_other_product_listings: true },
      readDoneBody: fieldAs('other_product_listings', listOf(otherProductListing)),
    });

  readonly relinkListingPage = (listingPageId: number, relinking: ListingPageRelinking) =>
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

export type ListingPageRelinkingServerPort = PortOf<SelvioListingPageRelinkingServer>;

const otherProductListing = record({
  listingPageId: z.int(),
  platformCode: z.string(),
  title: z.string(),
  price: z.int(),
  linkedProductId: z.int(),
  linkedProductName: z.string(),
  listedVariations: listOf(listedVariation),
});
export type OtherProductListing = RecordOf<typeof otherProductListing>;

export type ListingPageRelinking = {
  readonly linkTargetProductId: number;
  /** One for each variation that the page lists. */
  readonly linkTargets: readonly {
    readonly listedVariationId: number;
    /** The variation that it was linked to when the screen read the page. */
    readonly seenVariationId: number;
    readonly variationId: number | null;
  }[];
  readonly zeroStockChoices: readonly {
    readonly variationId: number;
    /** `CONTINUE_WITH_STOCK` or `END_WITH_ZERO_STOCK`. */
    readonly choice: string;
    readonly enteredStock: number | null;
  }[];
  readonly isPageEndingConfirmed: boolean;
  readonly shouldTurnOffSourceListingSwitches: boolean;
  readonly isDuplicateProductMerge?: boolean;
  readonly shouldTrashEmptiedSourceProduct?: boolean;
  /** Null on a screen without a device. */
  readonly deviceId: string | null;
};

const relinkingRefusalDetails = record({
  currentLinkTargets: listOf(record({ listedVariationId: z.int(), variationId: z.int() })),
  zeroStockVariationIds: listOf(z.int()),
  /** The server's words. */
  mergeBlockers: listOf(z.string()),
});
export type RelinkingRefusalDetails = RecordOf<typeof relinkingRefusalDetails>;
