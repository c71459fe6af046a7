import { readFileSync } from 'node:fs';
import type { Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { logInInWindow } from './support/marketplaceLogins.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const PHOTO_PATH = new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url);

test('a seller brings the main PC here, logs out and in, and sets a default that a new product takes', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA'], { hasProduct: false });
  const lastContactedAt = shop.time.now().toISOString();
  shop.server.change((state) => {
    mainPcOf(sellerOf(state)).device = { deviceId: 'old', deviceName: '店の PC', lastContactedAt };
  });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });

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
  await page.locator('::-p-aria(1 件の商品を作る)').click();
  // The shipping method isn't missing, and the price is the product's own.
  await page.locator('::-p-text(要設定 2 件・カテゴリ、サイズ)').wait();
});

/** By a text of its line in the list. */
async function openPage(page: Page, text: string): Promise<void> {
  await page.locator(`nav[aria-label="設定"] a ::-p-text(${text})`).click();
}
