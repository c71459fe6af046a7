import { expect, test } from 'vitest';
import {
  assignedReads,
  claimableCounts,
  claimPageSyncs,
  get,
  openServerForEachTest,
  pagesOf,
  post,
  putCoat,
  reportSync,
  setStock,
  variationIdOf,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

test.each([{ seen: ['OPEN', 'SOLD'] }, { seen: ['SOLD'] }])(
  'what the Flea Market sells to one buyer together leaves the other marketplaces, first seen as $seen.0',
  async ({ seen }) => {
    const ids = [0, 1].map(() => putCoat({ listedOn: ['YAHOO_FURIMA', 'MERCARI'] }));
    setStock(ids[0] ?? 0, 2);
    const sourceItemIds = ids.map((id) => pagesOf(id)[0]?.externalItemId);
    for (const kind of seen) {
      expect(await claimableCounts()).toEqual({});
      await lookAtBundle(kind, sourceItemIds);
    }
    expect(await claimableCounts()).toEqual({
      'PAGE_SYNC_TASK MERCARI': 1,
      'LISTING_TASK YAHOO_FURIMA': 1, // the next piece
    });
    expect(ids.map((id) => pagesOf(id)[0]?.state)).toEqual(['ENDED', 'ENDED']);
  },
);

test('a piece that sells elsewhere leaves the Flea Market with the bundle that has held it there', async () => {
  const ids = [0, 1].map(() => putCoat({ listedOn: ['YAHOO_FURIMA'] }));
  const pages = () => ids.map((id) => pagesOf(id)[0]);
  await lookAtBundle(
    'OPEN',
    pages().map((page) => page?.externalItemId),
  );
  expect(pages()).toMatchObject([{ state: 'PAUSED' }, { state: 'PAUSED' }]);
  await post(`api/variations/${variationIdOf(ids[0] ?? 0)}/change-stock/`, {
    stock_before: 1,
    stock_after: 0,
    is_page_ending_confirmed: true,
    device_id: null,
  });
  const [ending] = await claimPageSyncs('PROTECT', 'YAHOO_FURIMA');
  await reportSync(ending, { sent_page_operation: 'END' });
  expect(await claimPageSyncs('PROTECT', 'YAHOO_FURIMA')).toMatchObject([
    { listing_page: { product_id: ids[0] }, page_sync_to_send: { desired_page_action: 'END' } },
  ]);
  expect(pages()[1]?.state).toBe('OPEN');
  const { body } = await get('api/notifications/?offset=0&limit=9');
  expect(body.notifications.map(({ title }: { title: string }) => title)).toEqual([
    'まとめ買いで止まっていた出品が、販売中に戻りました',
    'まとめ商品の出品を終えます',
  ]);
});

function lookAtBundle(
  page_observation_kind: string,
  sourceItemIds: readonly (string | undefined)[],
): Promise<void> {
  return look([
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
