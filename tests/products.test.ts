import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ElementHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { DEMO_SELLER, sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { RED_HEIC_PHOTO } from '#renderer/testing/redHeicPhoto.ts';
import { FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME } from '#screens/frame/firstUse/firstUseGuidanceClosing.ts';
import { type RunningSelvio, startSelvio } from './support/runningSelvio.ts';

const PHOTO_FILE = join(import.meta.dirname, '../local/selvioServer/startContent/photos/mug.jpg');

let server: SelvioServer;
let selvio: RunningSelvio;
let page: Page;

// One seller's road: each test goes on where the one before has ended.
beforeAll(async () => {
  server = await startSelvioServer({
    newState: () => {
      const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
      for (let number = 1; number <= 120; number += 1) {
        const createdAt = new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString();
        putProduct(state, { name: `商品 ${number}`, createdAt, listedOn: ['MERCARI'] });
      }
      return state;
    },
  });
  selvio = await startSelvio({ apiBaseUrl: server.address, hasExecutorWindow: false });
  page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  await page.evaluate(
    (name) => localStorage.setItem(name, '1'),
    FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME,
  );
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
});

afterAll(async () => {
  await selvio?.stop();
  await server.close();
});

test('the newest products come first, and a pinned one before them', async () => {
  await expect.poll(firstNames).toEqual(['商品 120', '商品 119']);
  await press('商品 119をピン留めする');
  await expect.poll(firstNames).toEqual(['商品 119', '商品 120']);
});

test('the seller finds a product, opens it, and comes back to the same list', async () => {
  await page.locator('input[type=search]').fill('99');
  await page.keyboard.press('Enter');
  await expect.poll(positionText).toMatch(/^1 件中/);
  await press('商品 99');
  await expect.poll(() => textOf('main')).not.toMatch(/件中/);
  await page.locator('nav[aria-label=新しい画面] a ::-p-text(商品一覧)').click();
  await expect.poll(positionText).toMatch(/^1 件中/);
  await press('検索の文字を消す');
  await expect.poll(positionText).toBe('120 件中 1〜50 件（1 / 3 ページ）');
});

test('a stock has changed once although the line went down before the answer', async () => {
  await press('商品 119');
  const isStockChange = (request: string) => request.endsWith('/change-stock/');
  server.switches.isAnswerLost = isStockChange;
  await press('在庫を 1 増やす');
  await page.locator('::-p-text(E-SCREEN-101)').wait();
  expect(server.receivedRequests.filter(isStockChange)).toHaveLength(1);
});

test('a photo too is added once', async () => {
  const isPhotoAddition = (request: string) => request.endsWith('/images/');
  server.switches.isAnswerLost = isPhotoAddition;
  const field = await page.waitForSelector('input[type=file][aria-label=画像を追加]');
  await (field as ElementHandle<HTMLInputElement>).uploadFile(PHOTO_FILE);
  await expect.poll(() => server.receivedRequests.some(isPhotoAddition)).toBe(true);
  // Until then it reads "送信中…".
  await page.locator('::-p-aria([name="追加"][role="button"])').wait();
  expect(server.receivedRequests.filter(isPhotoAddition)).toHaveLength(1);
});

test('photos from a phone become products with their marketplaces and texts', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'selvio-photos-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const products = () => sellerOf(server.state).products;
  const countBefore = products().length;
  await page.locator('::-p-aria(出品[role="link"])').click();

  await selectPhotos(await photosIn(folder));
  await page.locator('img[alt="IMG_2.HEIC"]').wait();
  await page.locator('::-p-aria(AI で商品名と説明を作る[role="checkbox"])').click();
  await page.locator('::-p-aria(ここで分ける)').click();
  await page.locator('::-p-aria(2 件を投稿する)').click();
  await page.locator('::-p-aria(出品準備へ)').wait();

  await expect
    .poll(() => products().slice(countBefore))
    .toMatchObject(
      Array(2).fill({
        name: expect.stringMatching(/./),
        photos: [{}],
        listingSettings: [{ platformCode: 'MERCARI' }],
      }),
    );
});

async function photosIn(folder: string): Promise<readonly string[]> {
  const paths = ['IMG_1.HEIC', 'IMG_2.HEIC'].map((name) => join(folder, name));
  await Promise.all(paths.map((path) => writeFile(path, RED_HEIC_PHOTO)));
  return paths;
}

async function selectPhotos(paths: readonly string[]): Promise<void> {
  // The product shown before may still have its own field for photos on the page.
  const field = await page.waitForSelector('[type=file][multiple]:not([aria-label=画像を追加])');
  await (field as ElementHandle<HTMLInputElement>).uploadFile(...paths);
}

async function press(name: string): Promise<void> {
  await page.locator(`::-p-aria([name="${name}"])`).click();
}

function firstNames(): Promise<readonly string[]> {
  return page.$$eval('tbody th a', (links) => links.slice(0, 2).map((link) => link.textContent));
}

function positionText(): Promise<string> {
  return textOf('nav[aria-label=ページ送り] span');
}

/** Empty while there is no such element. */
function textOf(selector: string): Promise<string> {
  return page.$eval(selector, (element) => element.textContent ?? '').catch(() => '');
}
