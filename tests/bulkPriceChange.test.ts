import { expect, test } from 'vitest';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('a price change of all products counts once, though its answer gets lost and Selvio is killed halfway', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA'], { hasProduct: false });
  const pricesBefore = Array.from({ length: 12 }, (_, index) => 1000 + 100 * index);
  shop.server.change((state) => {
    for (const basePrice of pricesBefore) putProduct(state, { name: `${basePrice} 円`, basePrice });
  });
  const seller = () => sellerOf(shop.server.state);
  const changedCounts = () =>
    bulkOperationsOf(seller()).operations.map(
      ({ items }) => items.filter(({ outcome }) => outcome === 'DONE').length,
    );

  const killed = await shop.startSelvio();
  const page = await killed.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  await page.locator('::-p-text(全件選択 (12))').click();
  await page.locator('::-p-aria(価格変更[role="button"])').click();
  await page.locator('[role=dialog] select').fill('ADJUST');
  await page.locator('[role=dialog] input').fill('10');
  const start = page.locator('[role=dialog] button[type=submit]');
  shop.server.switches.isAnswerLost = (request) => request === 'POST api/bulk-operations/';
  await start.click();
  await page.locator('::-p-text(E-SCREEN-101)').wait();
  shop.server.switches.isAnswerLost = () => false;
  await start.click();
  await page.locator('::-p-text(価格の変更を始めました。)').wait();
  await shop.time.leapWhile(() => expect.poll(() => changedCounts()[0]).toBeGreaterThanOrEqual(3));
  await killed.kill();

  await shop.startSelvio();
  // Time doesn't leap: after 90 seconds without a change the seller would be asked.
  await expect.poll(changedCounts).toEqual([12]);
  expect(seller().products.map(({ basePrice }) => basePrice)).toEqual(
    pricesBefore.map((price) => price * 1.1).map(Math.round),
  );
});
