import { fileURLToPath } from 'node:url';
import type { ElementHandle, Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const PHOTO = fileURLToPath(
  new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

/** For all that the executor does meanwhile. */
const PATIENCE = { timeout: 120_000 };

test('a photo becomes a product, is listed, changes its price, sells and leaves the other marketplace', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA', 'YAHOO_FURIMA'], { hasProduct: false });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const enter = async (name: string, text: string) => {
    await page.locator(`::-p-aria(${name}):is(input, textarea)`).fill(text);
    await page.keyboard.press('Tab');
  };

  await page.locator('::-p-aria(出品[role="link"])').click();
  const photoField = await page.waitForSelector('input[type=file]');
  await (photoField as ElementHandle<HTMLInputElement>).uploadFile(PHOTO);
  await page.locator('::-p-aria(1 件を投稿する)').click();
  await enter('商品名', '手作りのマグカップ');
  await enter('商品説明', '電子レンジで使えます。');
  await enter('基準価格', '1500');

  // What is missing stands beside the button, and leads to its field.
  const missing = (name: string) => `button[data-deciding-status] ::-p-text(${name} ほか)`;
  const yahooLine = '[aria-label^="Yahoo!フリマの設定を開く"]';
  await chooseAfterPressing(page, missing('商品の状態'), '新品、未使用');
  await chooseAfterPressing(page, missing('カテゴリ'), 'キッチン・食器');
  await chooseAfterPressing(page, missing('サイズ'), 'サイズなし');
  await chooseAfterPressing(page, missing('配送方法'), '匿名配送');
  await chooseAfterPressing(page, `${yahooLine}[aria-label*="カテゴリ"]`, 'キッチン、食器');
  await chooseAfterPressing(page, `${yahooLine}[aria-label$="・配送方法"]`, 'ヤマト運輸');
  await page.locator('::-p-text(ラクマ・Yahoo!フリマに出品します)').wait();
  await page.locator('::-p-aria(出品する[role="button"])').click();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown(), PATIENCE).toHaveLength(2));

  await enter('基準価格', '1300');
  const stock = () => sellerOf(shop.server.state).products[0]?.variations[0]?.stock;
  for (const count of [3, 1]) {
    await enter('在庫数', String(count));
    await expect.poll(stock).toBe(count);
  }
  const prices = () => shop.listings().map(({ variants }) => variants[0]?.price);
  await shop.time.leapWhile(() => expect.poll(prices, PATIENCE).toEqual([1300, 1300]));

  const account = shop.marketplaces.state.accountOf('RAKUMA');
  buyListing({ account, now: shop.time.now() }, shop.listings()[0]?.externalItemId ?? '');
  const states = () => shop.listings().map(({ state }) => state);
  await shop.time.leapWhile(() =>
    expect.poll(states, PATIENCE).toEqual([ListingState.SOLD, ListingState.ENDED]),
  );
  await page.locator('::-p-aria(ラクマの設定を開く。売り切れ)').wait();
  await page.locator('::-p-aria(Yahoo!フリマの設定を開く。在庫待ち)').wait();
}, 300_000);

/** The press leads to a picker, which opens with the Enter key. */
async function chooseAfterPressing(page: Page, pressed: string, choice: string): Promise<void> {
  await page.locator(pressed).click();
  await page.locator('[data-required-missing]:focus').wait();
  await page.keyboard.press('Enter');
  // Categories are found by typing.
  const search = await page.waitForSelector('[role=dialog] :is([type=search], [role=option])');
  if (await search?.evaluate((element) => element instanceof HTMLInputElement)) {
    await page.keyboard.type(choice);
  }
  await page.locator(`[role=option] ::-p-text(${choice})`).click();
}
