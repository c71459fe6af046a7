import { expect, test } from 'vitest';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('what the seller has listed by hand becomes products: new, gathered, and linked to one', async () => {
  await using shop = await ShopAtWork.open(platformCode.options, { hasProduct: false });
  shop.server.change((state) => {
    putProduct(state, { name: 'ピーコート 紺', basePrice: 6800 });
  });
  listByHand(shop.marketplaces.state, [
    { name: 'スニーカー', basePrice: 4300, photoName: 'shoes', listedOn: ['YAHOO_AUCTION'] },
    {
      name: 'マグカップ',
      basePrice: 1500,
      photoName: 'mug',
      listedOn: ['MERCARI', 'YAHOO_FURIMA'],
    },
    { name: 'ピーコート 紺', basePrice: 6500, photoName: 'coat', listedOn: ['RAKUMA'] },
    {
      name: 'カメラ',
      basePrice: 7800,
      photoName: 'camera',
      listedOn: ['MERCARI_SHOPS'],
      variations: [
        { name: '黒', stock: 2 },
        { name: '白', stock: 1 },
      ],
    },
  ]);
  /** Price, pieces and marketplaces of each product with a photo. */
  const lineup = () =>
    sellerOf(shop.server.state)
      .products.filter(({ photos }) => photos.length > 0)
      .map(({ basePrice, listingSettings, name, variations }) => {
        const pieces = variations.map(({ stock }) => stock);
        const codes = listingSettings
          .filter(({ pages }) => pages.some(({ state }) => state === 'OPEN'))
          .map(({ platformCode: code }) => code);
        return [name, basePrice, pieces.join('+'), ...codes.sort()].join(' ');
      })
      .sort();

  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (text: string) => page.locator(`::-p-text(${text})`).click();

  await page.locator('::-p-aria(取り込み[role="link"])').click();
  await shop.time.leapWhile(() => page.locator('::-p-aria(5 件を取り込む)').wait());
  await press('スニーカー');
  await page.locator('[role=dialog] button[type=submit]').click();
  await shop.time.leapWhile(() => expect.poll(lineup).toHaveLength(2));

  await press('4 件を取り込む');
  await press('このページを全部選ぶ');
  await press('選んだ 1 組をまとめる');
  // A press right after the last one may be meant for what stood there before, and doesn't count.
  const confirm = '[role=dialog] button[type=submit]';
  await expect
    .poll(async () => {
      const [same] = await page.$$('::-p-aria(同一商品です[role="button"])');
      await same?.click();
      return page.$(confirm);
    })
    .not.toBeNull();
  await page.locator(confirm).click();
  await shop.time.leapWhile(() =>
    expect
      .poll(lineup)
      .toEqual([
        'カメラ 7800 2+1 MERCARI_SHOPS',
        'スニーカー 4300 1 YAHOO_AUCTION',
        'ピーコート 紺 6800 1 RAKUMA',
        'マグカップ 1500 1 MERCARI YAHOO_FURIMA',
      ]),
  );
  await page.locator('::-p-text(すべて取り込み済みです)').wait();
});
