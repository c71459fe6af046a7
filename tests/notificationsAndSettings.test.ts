import { readFileSync } from 'node:fs';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { logInInWindow } from './support/marketplaceLogins.ts';
import type { RunningSelvio } from './support/runningSelvio.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const PHOTO_PATH = new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url);

let shop: ShopAtWork;
let selvio: RunningSelvio;
let page: Page;

// One seller's road: the second test goes on where the first has ended.
beforeAll(async () => {
  shop = await ShopAtWork.open(['RAKUMA', 'YAHOO_FURIMA']);
});

afterAll(() => shop?.[Symbol.asyncDispose]());

test('failed listings are tried again, a sale is told, and a double sale is answered', async () => {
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
  selvio = await shop.startSelvio();
  page = await selvio.mainPage();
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

test('a seller brings the main PC here, logs out and in, and sets a default that a new product takes', async () => {
  const lastContactedAt = shop.time.now().toISOString();
  shop.server.change((state) => {
    mainPcOf(sellerOf(state)).device = { deviceId: 'old', deviceName: '店の PC', lastContactedAt };
  });
  await page.locator('::-p-aria(設定[role="link"])').click();
  await openPage(page, '店の PC・動いています');
  await page.locator('::-p-aria(この PC をメイン PC にする)').click();
  // A question can't be confirmed before it could have been read.
  await page.locator('[role=dialog] button[aria-disabled=false]').click();
  await openPage(page, 'この PC・動いています');

  await openPage(page, 'フリマとアカウント');
  await page.locator('[data-page-pane] a ::-p-text(ラクマ)').click();
  await page.locator('::-p-text(ログイン済み)').wait();
  await page.locator('::-p-aria(フリマからログアウト)').click();
  await page.locator('[role=dialog] button[aria-disabled=false] ::-p-text(ログアウト)').click();
  await page.locator('[data-page-pane] ::-p-aria(ログイン[role="button"])').click();
  await logInInWindow(selvio, shop.marketplaces.origins.rakumaWeb);
  await page.locator('::-p-text(ログイン済み)').wait();

  await page.locator('[data-page-pane] button ::-p-text(配送方法)').click();
  await page.locator('[role=dialog] [role=option] ::-p-text(匿名配送)').click();
  await page.locator('::-p-text(保存しました)').wait();

  await openPage(page, '出品の既定値');
  const greeting = '::-p-aria(購入のあいさつ[role="textbox"])';
  await page.locator(greeting).fill('ご購入ありがとうございます。');
  await page.locator('::-p-aria(出品[role="link"])').click();
  await page.locator('[role=dialog] ::-p-text(やめる)').click();
  await page.locator('::-p-aria(購入のあいさつを保存)').click();
  await expect
    .poll(() => sellerSettingsOf(sellerOf(shop.server.state)).purchaseGreeting)
    .toBe('ご購入ありがとうございます。');

  await page.locator('::-p-aria(出品[role="link"])').click();
  const photoField = await page.waitForSelector('input[type=file]');
  await photoField?.evaluate(
    (element, bytes) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([new Uint8Array(bytes)], 'mug.jpg', { type: 'image/jpeg' }));
      element.dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
    },
    [...readFileSync(PHOTO_PATH)],
  );
  await page.locator('::-p-aria(1 件を投稿する)').click();
  // The new default gives the shipping method, and the price is the product's own, not the marketplace's.
  await page.locator('::-p-text(要設定 2 件・カテゴリ、サイズ)').wait();
});

/** By a text of its line in the list. */
async function openPage(page: Page, text: string): Promise<void> {
  await page.locator(`nav[aria-label="設定"] a ::-p-text(${text})`).click();
}
