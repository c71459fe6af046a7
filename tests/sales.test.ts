import { expect, test } from 'vitest';
import { buyListing, cancelTrade } from '#local/marketplaces/marketplaceDeeds.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('what sells is listed, or asks for its product, and a cancelled sale gives its stock back', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  shop.server.change((state) => {
    putProduct(state, { name: 'ティーカップ', variations: [{ stock: 3 }] });
  });
  listByHand(shop.marketplaces.state, [
    { name: '手作りの器', basePrice: 1800, photoName: 'mug', listedOn: ['YAHOO_FURIMA'] },
  ]);
  const stock = () => sellerOf(shop.server.state).products[1]?.variations[0]?.stock;
  const account = shop.marketplaces.state.accountOf('YAHOO_FURIMA');
  const buy = (title: string) => {
    const listing = shop.listings().find((one) => one.title === title);
    return buyListing({ account, now: shop.time.now() }, listing?.externalItemId ?? '');
  };
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string) => page.locator(`::-p-aria(${name}[role="button"])`).click();
  const seen = (text: string) => page.locator(`::-p-text(${text})`).wait();

  await page.locator('::-p-aria(売却[role="link"])').click();
  await seen('売れた取引はありません');
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));
  buy('マグカップ');
  await shop.time.leapWhile(() => seen('取引中'));

  const { externalSaleId } = buy('手作りの器');
  await shop.time.leapWhile(() => seen('取り込んでいない出品の売却'));
  await press('対応する');
  await press('商品に紐付ける');
  await press('ティーカップ');
  await press('紐付ける');
  await expect.poll(stock).toBe(2);
  await seen('¥1,800');

  cancelTrade({ account, now: shop.time.now() }, externalSaleId);
  await shop.time.leapWhile(() => seen('在庫を戻すかの選択待ち'));
  await press('対応する');
  await page.locator('::-p-aria(在庫を戻す[role="radio"])').click();
  await press('この内容で送る');
  await expect.poll(stock).toBe(3);
  await press('閉じる');
  await expect.poll(() => page.$('::-p-text(対応が必要な売却)')).toBeNull();
});

test('an unknown sale on Rakuma says what was sold, and is recorded as a bundle of products', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA'], { hasProduct: false });
  shop.server.change((state) => {
    for (const name of ['赤いカップ', '青い皿'])
      putProduct(state, { name, variations: [{ stock: 2 }] });
  });
  listByHand(shop.marketplaces.state, [
    { name: 'カップと皿のセット', basePrice: 2400, photoName: 'mug', listedOn: ['RAKUMA'] },
  ]);
  const products = () => sellerOf(shop.server.state).products;
  const account = shop.marketplaces.state.accountOf('RAKUMA');
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string) => page.locator(`::-p-aria(${name}[role="button"])`).click();
  const seen = (text: string) => page.locator(`::-p-text(${text})`).wait();

  await page.locator('::-p-aria(売却[role="link"])').click();
  await seen('売れた取引はありません');
  const hasReadSales = () =>
    shop.server.receivedRequests.some((request) => request.endsWith('/finish-read/'));
  await shop.time.leapWhile(() => expect.poll(hasReadSales).toBe(true));
  const [listing] = shop.listings();
  buyListing({ account, now: shop.time.now() }, listing?.externalItemId ?? '');
  await shop.time.leapWhile(() => seen('取り込んでいない出品の売却'));

  await press('対応する');
  await shop.time.leapWhile(() => seen('「カップと皿のセット」（2,400 円・売れています）'));
  await press('まとめ商品として紐付ける');
  for (const name of ['赤いカップ', '青い皿']) {
    await press(name);
    await press('中身に加える');
    await page.locator(`::-p-aria(${name}を中身から外す)`).wait();
  }
  await press('紐付ける');
  await shop.time.leapWhile(() =>
    expect.poll(() => products().map(({ variations }) => variations[0]?.stock)).toEqual([1, 1, 0]),
  );
  await seen('¥2,400');
});

test('a sale of a listing that is linked afterwards, on the screen of its product, is recorded with it', async () => {
  await using shop = await ShopAtWork.open(['MERCARI_SHOPS'], { hasProduct: false });
  shop.server.change((state) => {
    putProduct(state, { name: 'マグカップ', variations: [{ name: '大', stock: 1 }] });
  });
  listByHand(shop.marketplaces.state, [
    {
      name: 'マグカップ',
      basePrice: 1500,
      photoName: 'mug',
      listedOn: ['MERCARI_SHOPS'],
      variations: [{ name: '大', stock: 3 }],
    },
  ]);
  const product = () => sellerOf(shop.server.state).products[0];
  const account = shop.marketplaces.state.accountOf('MERCARI_SHOPS');
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string) => page.locator(`::-p-aria(${name}[role="button"])`).click();
  const seen = (text: string) => page.locator(`::-p-text(${text})`).wait();

  await page.locator('::-p-aria(取り込み[role="link"])').click();
  await shop.time.leapWhile(() => page.locator('::-p-aria(1 件を取り込む)').wait());
  await page.locator('::-p-aria(売却[role="link"])').click();
  await seen('売れた取引はありません');
  const hasReadSales = () =>
    shop.server.receivedRequests.some((request) => request.endsWith('/finish-read/'));
  await shop.time.leapWhile(() => expect.poll(hasReadSales).toBe(true));
  const [listing] = shop.listings();
  buyListing({ account, now: shop.time.now() }, listing?.externalItemId ?? '');
  await shop.time.leapWhile(() => seen('取り込んでいない出品の売却'));

  await page.locator('::-p-aria(商品一覧[role="link"])').click();
  await page.locator('::-p-aria([name="マグカップ"])').click();
  // At the foot of the screen, where the listings are read once they come into view.
  await page.locator('::-p-aria(ID 紐付け[role="heading"])').hover();
  await press('紐付ける');
  await page.locator('[role=dialog] button[type=submit]').click();
  await shop.time.leapWhile(() => seen('在庫と数量が違います'));
  await page.locator('::-p-aria(メルカリShopsの数量を写す[role="radio"])').click();
  await press('この内容で取り込む');
  await expect
    .poll(product)
    .toMatchObject({ variations: [{ stock: 2 }], trades: [{ quantity: 1, shortages: [] }] });
  await shop.time.leapWhile(() => seen('販売中'));
});
