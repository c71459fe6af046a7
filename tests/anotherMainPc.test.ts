import { expect, test } from 'vitest';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('once another PC works for the seller, this one asks the marketplaces nothing more', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));

  const deviceId = 'the-other-pc';
  const contactCount = () =>
    shop.server.receivedRequests.filter((name) => name.includes('register-contact')).length;
  shop.server.change((state) => {
    const lastContactedAt = shop.time.now().toISOString();
    mainPcOf(sellerOf(state)).device = { deviceId, deviceName: '別の PC', lastContactedAt };
  });
  const before = contactCount();
  await shop.time.leapWhile(() => expect.poll(contactCount).toBeGreaterThan(before));
  // What was under way when the answer came has ended by then.
  await letPass(shop, 60_000);
  const askedBefore = shop.marketplaces.state.receivedRequests.length;
  await letPass(shop, 30 * 60_000);
  expect(shop.marketplaces.state.receivedRequests.slice(askedBefore)).toEqual([]);
});

async function letPass({ time }: ShopAtWork, milliseconds: number): Promise<void> {
  const asOf = time.now().getTime();
  const passed = () => time.now().getTime() - asOf;
  await time.leapWhile(() => expect.poll(passed).toBeGreaterThan(milliseconds));
}
