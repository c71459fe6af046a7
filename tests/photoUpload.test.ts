import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ElementHandle, Page } from 'puppeteer-core';
import { expect, test } from 'vitest';
import { DEMO_SELLER, sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { sellOn } from '#local/selvioServer/startContent/putProduct.ts';
import { RED_HEIC_PHOTO } from '#renderer/testing/redHeicPhoto.ts';
import { startSelvio } from './support/runningSelvio.ts';

test('photos from a phone become products with their marketplaces and texts', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'selvio-photos-'));
  const server = await startSelvioServer({
    newState: () => {
      const state = serverStateRecord.parse({});
      sellOn(state, 'RAKUMA');
      return state;
    },
  });
  try {
    await using selvio = await startSelvio({ apiBaseUrl: server.address });
    const page = await selvio.mainPage();
    await page.locator('input[type=email]').fill(DEMO_SELLER.username);
    await page.locator('input[type=password]').fill(DEMO_SELLER.password);
    await page.locator('button').click();
    await page.locator('::-p-aria(出品[role="link"])').click();

    await selectPhotos(page, await photosIn(folder));
    await page.locator('img[alt="IMG_2.HEIC"]').wait();
    await page.locator('::-p-aria(AI で商品名と説明を作る[role="checkbox"])').click();
    await page.locator('::-p-aria(ここで分ける)').click();
    await page.locator('::-p-aria(2 件の商品を作る)').click();
    await page.locator('::-p-aria(出品準備へ)').wait();

    const products = () => sellerOf(server.state).products;
    await expect.poll(products).toMatchObject(
      Array(2).fill({
        name: expect.stringMatching(/./),
        photos: [{}],
        listingSettings: [{ platformCode: 'RAKUMA' }],
      }),
    );
  } finally {
    await server.close();
    await rm(folder, { recursive: true });
  }
});

async function photosIn(folder: string): Promise<readonly string[]> {
  const paths = ['IMG_1.HEIC', 'IMG_2.HEIC'].map((name) => join(folder, name));
  await Promise.all(paths.map((path) => writeFile(path, RED_HEIC_PHOTO)));
  return paths;
}

async function selectPhotos(page: Page, paths: readonly string[]): Promise<void> {
  const field = await page.waitForSelector('input[type=file]');
  await (field as ElementHandle<HTMLInputElement>).uploadFile(...paths);
}
