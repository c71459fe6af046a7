import { expect, test } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('failed listings are tried again, a sale is told, and a double sale is answered', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA', 'YAHOO_FURIMA']);
  shop.server.change((state) => {
    const surroundings = { now: shop.time.now(), seller: sellerOf(state), state };
    const [mug] = surroundings.seller.products;
    const product = putProduct(state, { name: 'ティーカップ', photoPath: mug?.photos[0]?.path });
    const setting = addListingSetting(surroundings, product, 'RAKUMA');
    setting.listingFields = { ...USUAL_LISTING_FIELDS.RAKUMA };
    startListing(surroundings, product, 'RAKUMA', null);
    for (const { listingSettings } of surroundings.seller.products) {
      for (const task of listingSettings[0]?.tasks ?? []) {
        task.state = 'FAILED';
        task.failure = { errorNumber: 'E-PLATFORM-001', platformMessage: null };
      }
    }
  });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string) => page.locator(`::-p-aria(${name}[role="button"])`).click();
  const seen = (text: string) => page.locator(`::-p-text(${text})`).wait();

  await page.locator('nav a ::-p-text(通知)').click();
  await seen('2 件の出品が失敗しています');
  await press('まとめて再試行');
  await seen('2 件を再試行します。');
  await shop.time.leapWhile(() => expect.poll(() => shop.listings()).toHaveLength(3));
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(3));

  for (const { externalItemId, title } of shop.listings()) {
    const accounts = shop.platformCodes.map((code) => shop.marketplaces.state.accountOf(code));
    const account = accounts.find(({ records }) =>
      records.listings.some((one) => one.externalItemId === externalItemId),
    );
    if (account && title === 'マグカップ') {
      buyListing({ account, now: shop.time.now() }, externalItemId);
    }
  }
  await shop.time.leapWhile(() => seen('商品が売れました'));
  await shop.time.leapWhile(() => seen('在庫より多く売れました'));
  await press('対応する');
  await press('この取引をキャンセルした');
  await page
    .locator('[role=dialog] button[aria-disabled=false] ::-p-text(キャンセルとして)')
    .click();
  await seen('キャンセルを記録しました。');
  await press('閉じる');
  await seen('対応が必要なことはありません');
});
