import { expect, test } from 'vitest';
import {
  assignedReads,
  claimableCounts,
  openServerForEachTest,
  pagesOf,
  post,
  putCoat,
  setStock,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

test.each([{ seen: ['OPEN', 'SOLD'] }, { seen: ['SOLD'] }])(
  'what the Flea Market sells to one buyer together leaves the other marketplaces, first seen as $seen.0',
  async ({ seen }) => {
    const ids = [0, 1].map(() => putCoat({ listedOn: ['YAHOO_FURIMA', 'MERCARI'] }));
    setStock(ids[0] ?? 0, 2);
    const sourceItemIds = ids.map((id) => pagesOf(id)[0]?.externalItemId);
    for (const page_observation_kind of seen) {
      expect(await claimableCounts()).toEqual({});
      await look([
        {
          external_item_id: 'bundle',
          page_observation_kind,
          observed_prices: [{ external_variant_id: 'bundle', price: 1500 }],
          listing_details: BUNDLE_DETAILS,
          bundle_source_external_item_ids: sourceItemIds,
        },
        ...sourceItemIds.map((external_item_id) => ({
          external_item_id,
          page_observation_kind: 'HELD_FOR_BUNDLE',
          bundle_hold: {
            bundle_listing_external_item_id: 'bundle',
            is_bundle_listing_sold: page_observation_kind === 'SOLD',
          },
        })),
      ]);
    }
    expect(await claimableCounts()).toEqual({
      'PAGE_SYNC_TASK MERCARI': 1,
      'LISTING_TASK YAHOO_FURIMA': 1, // the next piece
    });
    expect(ids.map((id) => pagesOf(id)[0]?.state)).toEqual(['ENDED', 'ENDED']);
  },
);

const BUNDLE_DETAILS = {
  title: 'まとめ買い',
  description: '2 点',
  price: 1500,
  condition: null,
  shipping: { payer: null, duration: null, origin_prefecture: null },
  listing_fields: {},
};

/** As the executor looks up what the selling list doesn't show. */
async function look(observations: readonly object[]): Promise<void> {
  const [{ next_page_position: _position, ...read }] = await assignedReads('YAHOO_FURIMA');
  const { body } = await post('api/reconcile-read-positions/register-observation/', {
    ...read,
    source_kind: 'PAGE_LOOKUP',
    next_page_position: null,
    uncertain_listing_search_reports: [],
    page_observations: observations.map((one) => ({
      ended_public_page: null,
      observed_prices: [],
      reaction_indicators: null,
      expiry_time_clue: null,
      cross_listing_mark: null,
      ...one,
    })),
  });
  expect(body).toEqual({ receipt: 'ACCEPTED' });
  await post('api/reconcile-read-positions/finish-read/', read);
}
