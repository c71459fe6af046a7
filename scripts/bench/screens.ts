import { readdirSync, readFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Page } from 'puppeteer-core';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { launchBareChromium, workOf, workOfKeys } from './benchedPage.ts';
import {
  durationOf,
  FRAME_MILLISECONDS,
  LOGIN_MILLISECONDS,
  type Measurement,
  medianOf,
} from './measurement.ts';
import { stateWithManyProducts } from './selvioServer.ts';

const ASSETS_FOLDER = resolve(import.meta.dirname, '../../dist/web/assets');
const RUNS = 7;

/** The seller's screens in a browser, from the login on, with 10,000 products. */
export async function benchScreens(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const server = cleanUp.adopt(
    await startSelvioServer({ newState: stateWithManyProducts }),
    (started) => started.close(),
  );
  const browser = cleanUp.adopt(await launchBareChromium(), (launched) => launched.close());
  const starts: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    // A new context has none of the files and scripts that the run before has kept.
    const context = await browser.createBrowserContext();
    const firstPage = await context.newPage();
    starts.push(await durationOf(() => openLogin(firstPage, server.address)));
    await context.close();
  }

  const page = await browser.newPage();
  const newKilobytes = watchScripts(page);
  await openLogin(page, server.address);
  await page.waitForNetworkIdle();
  const kilobytesBefore = kilobytesBeforeDrawing();
  const measurements: Measurement[] = [
    {
      name: 'login screen, usable in a Chromium that runs already',
      median: medianOf(starts),
      unit: 'ms',
      limit: LOGIN_MILLISECONDS,
    },
    { name: 'scripts that it waits for, compressed', median: kilobytesBefore, unit: 'kB' },
    { name: 'loaded beside it', median: newKilobytes() - kilobytesBefore, unit: 'kB' },
  ];
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
  await page.waitForSelector(NAVIGATION);
  await page.waitForNetworkIdle();
  measurements.push({
    name: 'more for the first screen behind it',
    median: newKilobytes(),
    unit: 'kB',
  });
  measurements.push(...(await productListCosts(page)));
  newKilobytes();
  for (const link of await page.$$('nav a[href*="/screens/"]')) {
    const name = await link.evaluate((element) => element.textContent);
    await link.click();
    await page.waitForNetworkIdle();
    measurements.push({ name: `more for the screen ${name}`, median: newKilobytes(), unit: 'kB' });
  }
  return measurements;
}

const NAVIGATION = 'nav[aria-label=ページ送り]';
const LIST_BOX = '[data-slot=table-container]';
const PRODUCT_LINK = `${LIST_BOX} tbody th a`;

async function productListCosts(page: Page): Promise<readonly Measurement[]> {
  const steps: number[] = [];
  const returns: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    steps.push(await workOf(page, () => pressNext(page)));
  }
  for (let run = 0; run < RUNS; run++) {
    const viewedPlace = await page.$eval(LIST_BOX, (box) => {
      box.scrollTop = 900;
      return box.scrollTop;
    });
    const links = await page.$$(PRODUCT_LINK);
    await links[Math.floor(links.length / 2)]?.click();
    await page.waitForSelector(LIST_BOX, { hidden: true });
    await page.waitForNetworkIdle();
    returns.push(
      await durationOf(async () => {
        await page.goBack();
        await page.waitForFunction(
          (selector, place) => document.querySelector(selector)?.scrollTop === place,
          {},
          LIST_BOX,
          viewedPlace,
        );
      }),
    );
  }
  await page.locator('input[type=search]').click();
  return [
    {
      name: 'a key in the search of 10,000 products',
      median: await workOfKeys(page, '7'),
      unit: 'ms',
      limit: FRAME_MILLISECONDS,
    },
    { name: 'drawing the next page of the list', median: medianOf(steps), unit: 'ms' },
    { name: 'back from a product to the same place', median: medianOf(returns), unit: 'ms' },
  ];
}

/** Waits for other products: the list shows the old page until the next one is read. */
async function pressNext(page: Page): Promise<void> {
  const before = await page.$eval(PRODUCT_LINK, (link) => link.getAttribute('href'));
  await page.locator(`${NAVIGATION} ::-p-text(次へ)`).click();
  await page.waitForFunction(
    (selector, path) => document.querySelector(selector)?.getAttribute('href') !== path,
    { polling: 'mutation' },
    PRODUCT_LINK,
    before,
  );
}

async function openLogin(page: Page, serverAddress: string): Promise<void> {
  await page.goto(`${serverAddress}/web/`);
  await page.waitForSelector('input[type=password]:enabled');
}

/** Of the page's entrance, of what that waits for, and of all that these import. */
function kilobytesBeforeDrawing(): number {
  const page = readFileSync(join(ASSETS_FOLDER, '../index.html'), 'utf8');
  const fileNames = new Set(page.match(/[\w-]+\.js/g));
  fileNames.add(
    readdirSync(ASSETS_FOLDER).find((name) => /^renderWebScreen-.*js$/.test(name)) ?? '',
  );
  // A set also hands out what is added on the way.
  for (const fileName of fileNames) {
    const script = readFileSync(join(ASSETS_FOLDER, fileName), 'utf8');
    const imports = script.matchAll(/(?:from|import)\s*["'`]\.\/([\w.-]+)["'`]/g);
    for (const [, imported = ''] of imports) fileNames.add(imported);
  }
  return [...fileNames].reduce((sum, fileName) => sum + kilobytesOf(fileName), 0);
}

function kilobytesOf(fileName: string): number {
  return gzipSync(readFileSync(join(ASSETS_FOLDER, fileName))).length / 1000;
}

/** Gives a function that tells how many kilobytes of scripts have come since its last call. */
function watchScripts(page: Page): () => number {
  let kilobytes = 0;
  page.on('response', (response) => {
    const fileName = basename(response.url());
    if (fileName.endsWith('.js')) kilobytes += kilobytesOf(fileName);
  });
  return () => {
    const newOnes = kilobytes;
    kilobytes = 0;
    return newOnes;
  };
}
