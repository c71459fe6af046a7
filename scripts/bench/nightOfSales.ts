import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from '../../tests/support/listAnotherOne.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import { type Measurement, medianOf } from './measurement.ts';

const SALES = 300;
const NIGHT_MILLISECONDS = 8 * 3_600_000;
/** The last sale has to be gone from the other marketplaces by then. */
const MORNING_MILLISECONDS = 30 * 60_000;
const PLATFORM_CODES = platformCode.options;

type Sale = {
  readonly soldAt: number;
  /** Of the product's listings on all marketplaces. */
  readonly itemIds: readonly string[];
  goneAt: number | null;
};

/**
 * Eight hours in which 300 pieces sell, each on one of five marketplaces. Time leaps over what the
 * executor only waits for; all else runs as it does for a seller.
 */
export async function benchNightOfSales(): Promise<readonly Measurement[]> {
  await using shop = await ShopAtWork.open(PLATFORM_CODES);
  const { marketplaces, time } = shop;
  const selvio = await shop.startSelvio();
  const executor = await selvio.executorPage();
  await time.leapWhile(async () => {
    while (shop.pagesKnown().length < PLATFORM_CODES.length) await wait(20);
  });
  for (let number = 1; number <= SALES; number += 1) listAnotherOne(shop, number);

  const heapBefore = await usedHeapOf(executor);
  const startedAt = time.now().getTime();
  const sales: Sale[] = [];
  const isOpen = (itemId: string) =>
    PLATFORM_CODES.some(
      (code) => marketplaces.state.accountOf(code).listingOf(itemId)?.state === ListingState.OPEN,
    );
  await time.leapWhile(async () => {
    for (let passed = 0; passed < NIGHT_MILLISECONDS + MORNING_MILLISECONDS; await wait(2)) {
      passed = time.now().getTime() - startedAt;
      for (const sale of sales) {
        if (sale.goneAt === null && !sale.itemIds.some(isOpen)) sale.goneAt = time.now().getTime();
      }
      if (sales.length === SALES && sales.every(({ goneAt }) => goneAt !== null)) break;
      if (sales.length < SALES && passed >= (sales.length * NIGHT_MILLISECONDS) / SALES) {
        sales.push(buyNext(shop, sales.length));
        if (sales.length % 25 === 0) console.log(`         ${sales.length} of ${SALES} sold`);
      }
    }
  });
  const minutes = sales.flatMap(({ goneAt, soldAt }) =>
    goneAt === null ? [] : [(goneAt - soldAt) / 60_000],
  );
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

/** Each time on the next marketplace. */
function buyNext({ marketplaces, server, time }: ShopAtWork, soldCount: number): Sale {
  // The first product was listed by the executor itself, and stays.
  const product = sellerOf(server.state).products[soldCount + 1];
  const listings = (product?.listingSettings ?? []).flatMap(({ pages, platformCode: code }) =>
    pages.map(({ externalItemId }) => ({ code, externalItemId })),
  );
  const bought = listings[soldCount % PLATFORM_CODES.length];
  if (!bought) throw new Error('There is nothing to buy.');
  const now = time.now();
  buyListing({ account: marketplaces.state.accountOf(bought.code), now }, bought.externalItemId);
  const itemIds = listings.map(({ externalItemId }) => externalItemId);
  return { soldAt: now.getTime(), itemIds, goneAt: null };
}

async function usedHeapOf(page: Page): Promise<number> {
  const session = await page.createCDPSession();
  await session.send('HeapProfiler.collectGarbage');
  await session.detach();
  return (await page.metrics()).JSHeapUsedSize ?? Number.NaN;
}
