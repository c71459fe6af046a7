import { expect, test } from 'vitest';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

/** For all that the executor does meanwhile. */
const PATIENCE = { timeout: 120_000 };

test('what the seller has listed by hand becomes products: new, gathered, and linked to one', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA', 'YAHOO_FURIMA'], { hasProduct: false });
  shop.server.change((state) => {
    putProduct(state, { name: 'ピーコート 紺', basePrice: 6800 });
  });
  listByHand(shop.marketplaces.state, [
    { name: 'スニーカー', basePrice: 4300, photoName: 'shoes', listedOn: ['YAHOO_FURIMA'] },
    { name: 'マグカップ', basePrice: 1500, photoName: 'mug', listedOn: ['RAKUMA', 'YAHOO_FURIMA'] },
    { name: 'ピーコート 紺', basePrice: 6500, photoName: 'coat', listedOn: ['RAKUMA'] },
  ]);
  /** Where each product is on sale. */
  const lineup = () =>
    sellerOf(shop.server.state).products.map(({ listingSettings, name, photos }) => ({
      name,
      hasPhoto: photos.length > 0,
      platformCodes: listingSettings
        .filter(({ pages }) => pages.some(({ state }) => state === 'OPEN'))
        .map(({ platformCode }) => platformCode)
        .sort(),
    }));

  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (text: string) => page.locator(`::-p-text(${text})`).click();

  await page.locator('::-p-aria(取り込み[role="link"])').click();
  await shop.time.leapWhile(() => page.locator('::-p-aria(4 件を取り込む)').wait());
  await press('スニーカー');
  await page.locator('[role=dialog] button[type=submit]').click();
  await shop.time.leapWhile(() => expect.poll(lineup, PATIENCE).toHaveLength(2));

  await press('3 件を取り込む');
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
    expect.poll(lineup, PATIENCE).toEqual([
      { name: 'ピーコート 紺', hasPhoto: true, platformCodes: ['RAKUMA'] },
      { name: 'スニーカー', hasPhoto: true, platformCodes: ['YAHOO_FURIMA'] },
      { name: 'マグカップ', hasPhoto: true, platformCodes: ['RAKUMA', 'YAHOO_FURIMA'] },
    ]),
  );
  await page.locator('::-p-text(すべて取り込み済みです)').wait();
}, 300_000);
