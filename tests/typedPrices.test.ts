import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PAGE_TIME_LIMIT_MILLISECONDS } from '#local/selvioWindows.ts';
import { showPageOfTest } from './support/pageOfTest.ts';
import type { PriceKeeping, Prices } from './support/priceFieldsPage.tsx';
import { type RunningSelvio, startSelvio } from './support/runningSelvio.ts';

const PLATFORM_PRICE = '[aria-label=メルカリの価格]';

let selvio: RunningSelvio;
let page: Page;
let kept: Prices;
/** Every price that arrived, in order. */
let arrived: Partial<Prices>[];
let beforeAnswer: () => Promise<void> | void;

beforeAll(async () => {
  selvio = await startSelvio({ hasExecutorWindow: false, hearsRequests: true });
  page = await selvio.mainPage();
  const keeping: PriceKeeping = {
    readPrices: async () => kept,
    savePrices: async (prices) => {
      arrived.push(prices);
      await beforeAnswer();
      kept = { ...kept, ...prices };
      return true;
    },
  };
  for (const [name, keep] of Object.entries(keeping)) await page.exposeFunction(name, keep);
  await page.evaluate(() => localStorage.setItem('refresh_token', 'logged in'));
  await showPageOfTest(page, join(import.meta.dirname, 'support/priceFieldsPage.tsx'));
});

beforeEach(async () => {
  kept = { basePrice: 12_000, platformPrice: 12_000 };
  arrived = [];
  beforeAnswer = () => undefined;
  await page.reload();
});

afterAll(() => selvio?.stop());

test('a price that is corrected back while its save is under way ends as the seller typed it', async () => {
  const answer = Promise.withResolvers<void>();
  beforeAnswer = () => answer.promise;
  await type(PLATFORM_PRICE, '1200');
  await page.keyboard.press('Tab');
  await expect.poll(() => arrived).toEqual([{ platformPrice: 1200 }]);
  await type(PLATFORM_PRICE, '12000');
  await page.keyboard.press('Tab');
  answer.resolve();
  await expect.poll(() => arrived).toEqual([{ platformPrice: 1200 }, { platformPrice: 12_000 }]);
  await expect.poll(() => kept.platformPrice).toBe(12_000);
  expect(await page.$eval(PLATFORM_PRICE, (field) => Reflect.get(field, 'value'))).toBe('12,000');
});

test('a price typed right before the window is closed is saved', async () => {
  await type(PLATFORM_PRICE, '1500');
  expect(arrived).toEqual([]);
  await vi.waitFor(() => selvio.act({ kind: 'close-window' }), PAGE_TIME_LIMIT_MILLISECONDS);
  await expect.poll(() => kept.platformPrice).toBe(1500);
});

async function type(field: string, text: string): Promise<void> {
  await page.locator(field).click();
  await page.$eval(field, (input) => Reflect.apply(Reflect.get(input, 'select'), input, []));
  await page.keyboard.type(text);
}
