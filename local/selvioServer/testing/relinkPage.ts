import { expect } from 'vitest';
import type { ListingPage } from '../listings/listing.ts';
import { requestsTo } from './requestsTo.ts';

/** The seller says that the page is another product's. The former product may stay on sale there. */
export async function relinkPage(
  server: Parameters<typeof requestsTo>[0],
  page: ListingPage | undefined,
  productId: number | undefined,
  { isLeftOnSaleBefore = false } = {},
): Promise<void> {
  const { httpStatus } = await requestsTo(server).post(
    `api/listing-pages/${page?.listingPageId}/relink/`,
    {
      link_target_product_id: productId,
      link_targets: page?.listedVariations.map((one) => ({
        listed_variation_id: one.listedVariationId,
        seen_variation_id: one.variationId,
        variation_id: null,
      })),
      zero_stock_choices: [],
      is_page_ending_confirmed: true,
      should_turn_off_source_listing_switches: !isLeftOnSaleBefore,
      is_duplicate_product_merge: false,
      device_id: null,
    },
  );
  expect(httpStatus).toBe(200);
}
