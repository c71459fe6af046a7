import { readFileSync } from 'node:fs';
import type { Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { RED_HEIC_PHOTO } from '#renderer/testing/redHeicPhoto.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const PHOTOS: Readonly<Record<string, Uint8Array>> = {
  'mug.jpg': readFileSync(
    new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
  ),
  'IMG_1.HEIC': RED_HEIC_PHOTO,
};

/** What each marketplace asks for, in its order. Null is a field that has only one choice by then. */
const MISSING_CHOICES: readonly (readonly [platformName: string, ...(string | null)[]])[] = [
  ['メルカリ', 'マグカップ', '匿名配送'],
  ['メルカリShops', 'マグカップ', '匿名配送'],
  ['ラクマ', 'キッチン・食器', null, '匿名配送'],
  ['Yahoo!オークション', 'マグカップ', '匿名配送（宅配業者の宅配便）'],
  ['Yahoo!フリマ', 'キッチン、食器', 'ヤマト運輸'],
];

test('dropped photos become a product, which is listed on five marketplaces, changes its price, sells on one and leaves the others', async () => {
  await using shop = await ShopAtWork.open(platformCode.options, { hasProduct: false });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const enter = async (name: string, text: string) => {
    await page.locator(`::-p-aria(${name}):is(input, textarea)`).click();
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  };

  await page.locator('::-p-aria(出品[role="link"])').click();
  await dropPhotos(page);
  await page.locator('::-p-text(1 件の商品・写真 2 枚)').wait();
  await page.locator('::-p-aria(1 件を投稿する)').click();
  await enter('商品名', '手作りのマグカップ');
  await enter('商品説明', '電子レンジで使えます。');
  await enter('基準価格', '1500');

  // What is missing stands beside the button, then in the marketplaces' lines, and leads to its field.
  await chooseAfterPressing(page, 'button[data-deciding-status]', '新品、未使用');
  for (const [platformName, ...choices] of MISSING_CHOICES) {
    for (const [index, choice] of choices.entries()) {
      if (choice === null) continue;
      const state = `要設定 ${choices.length - index} 件`;
      const line = `[aria-label^="${platformName}の設定を開く。${state}"]`;
      await chooseAfterPressing(page, line, choice);
    }
  }
  await page.locator('::-p-aria(出品する[role="button"])').click();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(5));

  await enter('基準価格', '1300');
  const stock = () => sellerOf(shop.server.state).products[0]?.variations[0]?.stock;
  for (const count of [3, 1]) {
    await enter('在庫数', String(count));
    await expect.poll(stock).toBe(count);
  }
  const prices = () => shop.listings().map(({ variants }) => variants[0]?.price);
  await shop.time.leapWhile(() => expect.poll(prices).toEqual(Array(5).fill(1300)));

  const account = shop.marketplaces.state.accountOf('RAKUMA');
  buyListing({ account, now: shop.time.now() }, account.records.listings[0]?.externalItemId ?? '');
  const states = () => shop.listings().map(({ state }) => state);
  await shop.time.leapWhile(() => expect.poll(states).not.toContain(ListingState.OPEN));
  expect(states().filter((state) => state === ListingState.SOLD)).toHaveLength(1);
  await page.locator('::-p-aria(ラクマの設定を開く。売り切れ)').wait();
  const linesOnSale = () => page.$$('[aria-label$="の設定を開く。販売中"]');
  await shop.time.leapWhile(() => expect.poll(linesOnSale).toHaveLength(0));
});

async function dropPhotos(page: Page): Promise<void> {
  const field = await page.waitForSelector('input[type=file]');
  await field?.evaluate(
    (element, photos) => {
      const dataTransfer = new DataTransfer();
      for (const [name, bytes] of photos) {
        // As Windows does, which knows no HEIC.
        const type = name.endsWith('.jpg') ? 'image/jpeg' : '';
        dataTransfer.items.add(new File([new Uint8Array(bytes)], name, { type }));
      }
      element.dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
    },
    Object.entries(PHOTOS).map(([name, bytes]) => [name, [...bytes]] as const),
  );
}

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
