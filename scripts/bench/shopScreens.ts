import type { Page } from 'puppeteer-core';
import { workOfKeys } from './benchedPage.ts';
import { giveManyCategories, LARGEST_PRODUCT, openBusyShop } from './busyShop.ts';
import { FRAME_MILLISECONDS, type Measurement, medianOf } from './measurement.ts';

const STARTS = 5;
const STEPS = 7;

/** What the seller waits for in a shop with 400 products and 3,000 categories. */
export async function benchShopScreens(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const shop = await openBusyShop(cleanUp);
  const starts: number[] = [];
  for (let run = 0; run < STARTS; run++) {
    const startedAt = performance.now();
    await using selvio = await shop.startSelvio();
    await untilListIsComplete(await selvio.mainPage());
    starts.push(performance.now() - startedAt);
  }

  const selvio = cleanUp.use(await shop.startSelvio());
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  await giveManyCategories(page);
  await untilListIsComplete(page);
  return [
    {
      name: 'Selvio, start to a complete list of products',
      median: medianOf(starts),
      unit: 'ms',
    },
    ...(await keyWorks(page)),
    ...(await costsOfNextProduct(page)),
  ];
}

/** With its marketplaces and the counts above it. */
async function untilListIsComplete(page: Page): Promise<void> {
  await page.waitForSelector('tbody [data-platform-mark]');
  await page.waitForSelector('[role=tab][data-tab-count]');
}

type TextField = {
  readonly name: string;
  /** What is pressed to reach the field, from the side bar on. Empty where its screen is open already. */
  readonly way: readonly string[];
  readonly selector: string;
};

const PRODUCT_WAY = ['nav a ::-p-text(商品一覧)', `tbody th a ::-p-text(${LARGEST_PRODUCT})`];

const TEXT_FIELDS: readonly TextField[] = [
  { name: 'the search of the list', way: [], selector: 'input[type=search]' },
  { name: "a product's name", way: PRODUCT_WAY, selector: labelled('商品名') },
  { name: 'its description', way: [], selector: labelled('商品説明') },
  { name: 'its price', way: [], selector: labelled('基準価格') },
  {
    name: 'the search of 3,000 categories',
    way: ['main details[open] button ::-p-text(コート・ジャケット)'],
    selector: '[role=dialog] input',
  },
  {
    name: 'the answer to a buyer',
    way: ['nav a ::-p-text(メッセージ)', 'li[data-line-identity]'],
    selector: 'textarea',
  },
  {
    name: 'the search of what can be imported',
    way: ['nav a ::-p-text(取り込み)'],
    selector: 'input[type=search]',
  },
  {
    name: 'the greeting to buyers',
    way: ['nav a ::-p-text(設定)', 'main a ::-p-text(出品の既定値)'],
    selector: labelled('購入のあいさつ'),
  },
  { name: 'an inquiry', way: ['nav a ::-p-text(問い合わせ)'], selector: 'main textarea' },
];

function labelled(name: string): string {
  return `::-p-aria(${name}[role="textbox"])`;
}

async function keyWorks(page: Page): Promise<readonly Measurement[]> {
  const measurements: Measurement[] = [];
  for (const { name, selector, way } of TEXT_FIELDS) {
    for (const step of way) await page.locator(step).click();
    await page.locator(selector).click();
    await page.waitForNetworkIdle();
    // The first key may also bring up the button that saves the text.
    const firstKeys = await workOfKeys(page, '1');
    await page.keyboard.sendCharacter('1');
    const laterKeys = await workOfKeys(page, '1');
    await page.keyboard.press('Backspace');
    // A picker would take the next press for itself.
    await page.keyboard.press('Escape');
    measurements.push({
      name: `a key in ${name}`,
      median: Math.max(firstKeys, laterKeys),
      unit: 'ms',
      limit: FRAME_MILLISECONDS,
    });
  }
  return measurements;
}

/** How much the page reads from the server when the seller steps to the next product. */
async function costsOfNextProduct(page: Page): Promise<readonly Measurement[]> {
  for (const step of PRODUCT_WAY) await page.locator(step).click();
  await page.waitForNetworkIdle();
  let sizes: Promise<number>[] = [];
  page.on('response', (response) => {
    const isOfServer = /^\/(api|photos)\//.test(URL.parse(response.url())?.pathname ?? '');
    const isAsked = isOfServer && response.request().method() !== 'OPTIONS';
    if (isAsked && !response.fromCache()) {
      sizes.push(response.buffer().then(({ length }) => length));
    }
  });
  const requests: number[] = [];
  const kilobytes: number[] = [];
  for (let run = 0; run < STEPS; run++) {
    sizes = [];
    await page.locator('::-p-aria(次の商品[role="button"])').click();
    await page.waitForNetworkIdle();
    requests.push(sizes.length);
    kilobytes.push((await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000);
  }
  return [
    { name: 'a step to the next product', median: medianOf(requests), unit: 'requests' },
    { name: 'the same, uncompressed', median: medianOf(kilobytes), unit: 'kB' },
  ];
}
