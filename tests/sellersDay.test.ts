import { fileURLToPath } from 'node:url';
import type { ElementHandle, Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { ShopAtWork } from './support/shopAtWork.ts';

const PHOTO = fileURLToPath(
  new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

test('from a photo to the sale', async () => {
  await using shop = await ShopAtWork.open(['RAKUMA', 'YAHOO_FURIMA'], { hasProduct: false });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  page.on('console', (message) => console.log('CONSOLE', message.type(), message.text().slice(0, 400)));
  page.on('pageerror', (error) => console.log('PAGEERROR', String((error as Error).stack ?? error).slice(0, 1500)));
  await page.setViewport({ width: 1280, height: 800 });
  let shot = 0;
  const look = async () => {
    shot += 1;
    await new Promise((r) => setTimeout(r, 700));
    await page.screenshot({ path: `/tmp/page/day-${shot}.png` });
  };
  try {
    await page.locator('::-p-aria(出品[role="link"])').click();
    const field = await page.waitForSelector('input[type=file]');
    await (field as ElementHandle<HTMLInputElement>).uploadFile(PHOTO);
    await look();
    await page.locator('::-p-aria(1 件を投稿する)').click();
    await page.locator('[data-product-top-band] h1').wait();
    await look();
  } finally {
    await look();
  }
}, 300_000);
