import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { newTryOutState } from '#local/selvioServer/startContent/tryOutState.ts';
import { type RunningSelvio, startSelvio } from './support/runningSelvio.ts';

const PHOTO_PATH = join(import.meta.dirname, '../local/selvioServer/startContent/photos/mug.jpg');
const SIDE_BAR = 'nav[aria-label=新しい画面]';
const TABS = 'nav[aria-label=画面のタブ]';
const SCREEN_TITLES = [
  '商品一覧',
  '出品',
  '通知',
  '売却',
  'メッセージ',
  '会計',
  '取り込み',
  '設定',
  '問い合わせ',
];

let server: SelvioServer;
let selvio: RunningSelvio;
let page: Page;

// One seller's road: each test goes on where the one before has ended.
beforeAll(async () => {
  server = await startSelvioServer({ newState: newTryOutState });
  selvio = await startSelvio({ apiBaseUrl: server.address });
  page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
});

afterAll(async () => {
  await selvio?.stop();
  await server.close();
});

test('the login leads to the products, with what the seller should know around them', async () => {
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
  await expect.poll(() => textOf('main')).toContain('ウールのピーコート');
  await expect.poll(() => textOf(SIDE_BAR)).toMatch(/未解消の通知 \d+ 件/);
  await expect.poll(() => textOf('body')).toContain('Selvio へようこそ');
  await page.waitForSelector('header [aria-label^="ラクマ: "]');
});

test('every screen opens by mouse, and by keyboard', async () => {
  for (const title of SCREEN_TITLES.toReversed()) {
    await page.locator(`${SIDE_BAR} a ::-p-text(${title})`).click();
    await expect.poll(() => textOf(`${SIDE_BAR} [aria-current=page]`)).toContain(title);
  }
  await page.focus(`${SIDE_BAR} a`);
  for (const title of SCREEN_TITLES) {
    await page.keyboard.press('Enter');
    await expect.poll(() => textOf(`${SIDE_BAR} [aria-current=page]`)).toContain(title);
    await page.keyboard.press('Tab');
  }
});

test("the application's menu leads to a screen, and the keyboard back", async () => {
  await page.locator(`${SIDE_BAR} a ::-p-text(会計)`).click();
  await selvio.act({ kind: 'click-application-menu', label: 'お問い合わせ' });
  // In a field the key would move the cursor.
  await page.locator('main h1 ::-p-text(お問い合わせ)').click();
  await page.keyboard.down('Alt');
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.up('Alt');
  await expect.poll(() => textOf(`${SIDE_BAR} [aria-current=page]`)).toBe('会計');
});

test('Selvio asks before it ends with photos that are not posted', async () => {
  await page.locator(`${SIDE_BAR} a ::-p-text(出品)`).click();
  const photos = await page.waitForSelector('main input[type=file]');
  await photos?.uploadFile(PHOTO_PATH);
  await expect.poll(() => textOf('main')).toContain('写真 1 枚');
  await selvio.act({ kind: 'click-tray-menu', label: '終了する' });
  await selvio.untilDesktop(({ boxes }) => boxes.length === 1);
  await selvio.act({ kind: 'answer-box', button: '終了する' });
  await selvio.untilDesktop(({ boxes }) => boxes.length === 2);
  expect(selvio.desktop.boxes[1]?.message).toBe('保存していない変更があります');
  await selvio.act({ kind: 'answer-box', button: 'キャンセル' });

  await page.locator(`${SIDE_BAR} a ::-p-text(商品一覧)`).click();
  await page.locator('[role=dialog] button[aria-disabled=false]').click();
  await expect.poll(() => textOf('main')).toContain('ウールのピーコート');
});

test('what was typed as the login ended is asked for again', async () => {
  await page.locator('main ::-p-text(ウールのピーコート)').click();
  await page.locator('::-p-aria(基準価格):is(input)').fill('7300');
  await page.evaluate(() => {
    localStorage.setItem('access_token', 'refused');
    localStorage.setItem('refresh_token', 'refused');
  });
  await page.keyboard.press('Tab');
  await expect
    .poll(() => textOf('form [role=status]'))
    .toMatch(/^直前の入力を保存できませんでした。/);
  await page.locator('button').click();
  await expect.poll(() => textOf('main')).toContain('ウールのピーコート');
});

test('so is what still waited for its button', async () => {
  await page.locator('main ::-p-text(ウールのピーコート)').click();
  await page.locator('main button ::-p-text(整理)').click();
  await page.locator('main ::-p-aria(メモ):is(textarea)').fill('棚 3');
  await page.evaluate(() => {
    localStorage.removeItem('refresh_token');
    dispatchEvent(new Event('tool-auth-expired'));
  });
  await expect
    .poll(() => textOf('form [role=status]'))
    .toMatch(/^直前の入力を保存できませんでした。/);
  await page.locator('button').click();
  await expect.poll(() => textOf('main')).toContain('ウールのピーコート');
});

test('a narrow window has tabs, and everything else behind them', async () => {
  await page.setViewport({ width: 375, height: 800 });
  await page.locator(`${TABS} ::-p-text(その他)`).click();
  await page.locator('[role=dialog] ::-p-text(一括の履歴を見る)').click();
  await expect.poll(() => textOf('header h1')).toBe('一括の履歴');
  await page.locator(`${TABS} ::-p-text(商品一覧)`).click();
  await expect.poll(() => textOf('main')).toContain('ウールのピーコート');
});

test('the logout is there too, and ends at the login', async () => {
  await page.locator(`${TABS} ::-p-text(その他)`).click();
  await page.locator('[role=dialog] ::-p-text(ログアウト)').click();
  // A question can't be confirmed before it could have been read.
  await page.locator('[role=dialog] button[aria-disabled=false]').click();
  await expect.poll(() => textOf('h1')).toBe('Selvio にログイン');
});

/** Empty while there is no such element. */
function textOf(selector: string): Promise<string> {
  return page.evaluate((sought) => document.querySelector(sought)?.textContent ?? '', selector);
}
