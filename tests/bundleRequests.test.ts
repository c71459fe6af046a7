import { expect, test } from 'vitest';
import { askForBundle } from '#local/marketplaces/mercari/mercariBundles.ts';
import { bundleRequestsOf } from '#local/selvioServer/messages/bundleRequests.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from './support/listAnotherOne.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('an accepted bundle whose answer got lost is found, and belongs to its products', async () => {
  await using shop = await ShopAtWork.open(['MERCARI']);
  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));
  listAnotherOne(shop, 1);
  const account = shop.marketplaces.state.accountOf('MERCARI');
  const itemIds = shop.listings().map(({ externalItemId }) => externalItemId);
  askForBundle({ account, now: shop.time.now() }, itemIds, 1800);
  shop.marketplaces.state.setTrouble(
    'mercariInterface',
    { kind: 'ANSWER_LOST' },
    'POST /v2/listings:bundle',
  );
  const requests = () => bundleRequestsOf(sellerOf(shop.server.state)).requests;
  await shop.time.leapWhile(() => expect.poll(requests).toHaveLength(1));
  shop.server.change((state) => {
    for (const request of bundleRequestsOf(sellerOf(state)).requests) request.state = 'WAITING';
  });
  await shop.time.leapWhile(() => expect.poll(() => requests()[0]?.state).not.toBe('WAITING'));
  expect(requests()[0]?.state).toBe('BUNDLED');
});
