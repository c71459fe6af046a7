import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { listAnotherOne } from '../../tests/support/listAnotherOne.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import { type Measurement, medianOf } from './measurement.ts';
import { SoldPieces } from './soldPieces.ts';

const SALES = 300;
const NIGHT_MILLISECONDS = 8 * 3_600_000;
/** The last sale has to be gone from the other marketplaces by then. */
const MORNING_MILLISECONDS = 30 * 60_000;
const PLATFORM_CODES = platformCode.options;

/**
 * Eight hours in which 300 pieces sell, each on one of five marketplaces. Time leaps over what the
 * executor only waits for; all else runs as it does for a seller.
 */
export async function benchNightOfSales(): Promise<readonly Measurement[]> {
  await using shop = await ShopAtWork.open(PLATFORM_CODES);
  const { time } = shop;
  const selvio = await shop.startSelvio();
  const executor = await selvio.executorPage();
  await time.leapWhile(async () => {
    while (shop.pagesKnown().length < PLATFORM_CODES.length) await wait(20);
  });
  for (let number = 1; number <= SALES; number += 1) listAnotherOne(shop, number);

  const heapBefore = await usedHeapOf(executor);
  const startedAt = time.now().getTime();
  const sold = new SoldPieces(shop);
  await time.leapWhile(async () => {
    for (let passed = 0; passed < NIGHT_MILLISECONDS + MORNING_MILLISECONDS; await wait(2)) {
      passed = time.now().getTime() - startedAt;
      sold.watch();
      if (sold.count === SALES && sold.areAllGone) break;
      if (sold.count < SALES && passed >= (sold.count * NIGHT_MILLISECONDS) / SALES) {
        sold.sellNext();
        if (sold.count % 25 === 0) console.log(`         ${sold.count} of ${SALES} sold`);
      }
    }
  });
  const minutes = sold.withdrawalMinutes();
  return [
    {
      name: `of ${SALES} sales in a night: still on sale elsewhere in the morning`,
      median: SALES - minutes.length,
      unit: 'products',
    },
    { name: 'from a sale to its last withdrawal', median: medianOf(minutes), unit: 'min' },
    { name: 'the slowest of them', median: Math.max(...minutes), unit: 'min' },
    {
      name: 'more memory in use after the night',
      median: ((await usedHeapOf(executor)) - heapBefore) / 1_000_000,
      unit: 'MB',
    },
  ];
}

async function usedHeapOf(page: Page): Promise<number> {
  const session = await page.createCDPSession();
  await session.send('HeapProfiler.collectGarbage');
  await session.detach();
  return (await page.metrics()).JSHeapUsedSize ?? Number.NaN;
}
