import { expect, test } from 'vitest';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { PhotoFiles } from '#local/selvioServer/photoFiles.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listOnMarketplaces } from '#local/selvioServer/startContent/listOnMarketplaces.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { PHOTO, ShopAtWork } from './support/shopAtWork.ts';

test('30 products from two pages cost 10 % more, once, although the answer to the start got lost', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA'], { hasProduct: false });
  const { marketplaces, server, time } = shop;
  const photoFiles = new PhotoFiles(null);
  const photoPath = photoFiles.add(PHOTO);
  server.change((state) => {
    for (let number = 1; number <= 60; number += 1) {
      const createdAt = new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString();
      const name = `商品 ${number}`;
      putProduct(state, { name, createdAt, photoPath, listedOn: ['YAHOO_FURIMA'] });
    }
  });
  listOnMarketplaces(marketplaces.state, server.state, photoFiles);
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string) => page.locator(`::-p-aria([name="${name}"])`).click();
  const pressRange = async (first: string, last: string) => {
    await press(`${first}を選ぶ`);
    await page.keyboard.down('Shift');
    await press(`${last}を選ぶ`);
    await page.keyboard.up('Shift');
  };

  await pressRange('商品 60', '商品 41');
  await press('次へ');
  await pressRange('商品 10', '商品 1');
  await press('価格変更');
  await page.locator('::-p-aria(基準価格)').fill('ADJUST');
  await page.locator('::-p-aria(増減の値):is(input)').fill('10');

  const isStart = (request: string) => request === 'POST api/bulk-operations/';
  server.switches.isAnswerLost = isStart;
  await press('30 件の価格を変更する');
  await page.locator('::-p-text(E-SCREEN-101)').wait();
  server.switches.isAnswerLost = () => false;
  await press('30 件の価格を変更する');
  await page.locator('::-p-text(価格の変更を始めました。)').wait();
  expect(server.receivedRequests.filter(isStart)).toHaveLength(2);
  expect(bulkOperationsOf(sellerOf(server.state)).operations).toHaveLength(1);

  const raisedCount = () =>
    shop.listings().filter(({ variants }) => variants[0]?.price === 1100).length;
  await time.leapWhile(() => expect.poll(raisedCount).toBe(30));
  expect(
    sellerOf(server.state).products.filter(({ basePrice }) => basePrice === 1100),
  ).toHaveLength(30);
});
