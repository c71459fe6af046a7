import { setTimeout as wait } from 'node:timers/promises';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { type ListingOnMarketplace, ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { newId, sellerOf } from '#local/selvioServer/sellerState.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import { type Measurement, medianOf } from './measurement.ts';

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
  const { marketplaces, server, time } = shop;
  const selvio = await shop.startSelvio();
  const executor = await selvio.executorPage();
  const readHeap = async () => {
    await using session = await executor
      .createCDPSession()
      .then((one) => Object.assign(one, { [Symbol.asyncDispose]: () => one.detach() }));
    await session.send('HeapProfiler.collectGarbage');
    return (await executor.metrics()).JSHeapUsedSize ?? Number.NaN;
  };
  await time.leapWhile(async () => {
    while (shop.pagesKnown().length < PLATFORM_CODES.length) await wait(20);
  });
  for (let number = 1; number <= SALES; number += 1) putAnotherOne(shop, number);

  const heapBefore = await readHeap();
  const startedAt = time.now().getTime();
  const sales: { readonly soldAt: number; readonly itemIds: Set<string>; goneAt: number | null }[] =
    [];
  const isOpen = (itemId: string) =>
    PLATFORM_CODES.some(
      (code) => marketplaces.state.accountOf(code).listingOf(itemId)?.state === ListingState.OPEN,
    );
  await time.leapWhile(async () => {
    for (let passed = 0; passed < NIGHT_MILLISECONDS + MORNING_MILLISECONDS; await wait(2)) {
      passed = time.now().getTime() - startedAt;
      for (const sale of sales) {
        if (sale.goneAt === null && ![...sale.itemIds].some(isOpen)) {
          sale.goneAt = time.now().getTime();
        }
      }
      if (passed < (sales.length * NIGHT_MILLISECONDS) / SALES || sales.length === SALES) continue;
      const product = sellerOf(server.state).products[sales.length + 1];
      const pages = product?.listingSettings.flatMap((setting) =>
        setting.pages.map(({ externalItemId }) => ({ externalItemId, code: setting.platformCode })),
      );
      const bought = pages?.[sales.length % PLATFORM_CODES.length];
      if (!pages || !bought) throw new Error('There is nothing to buy.');
      const account = marketplaces.state.accountOf(bought.code);
      buyListing({ account, now: time.now() }, bought.externalItemId);
      const itemIds = new Set(pages.map(({ externalItemId }) => externalItemId));
      sales.push({ soldAt: time.now().getTime(), itemIds, goneAt: null });
    }
  });
  const minutes = sales.flatMap(({ goneAt, soldAt }) =>
    goneAt === null ? [] : [(goneAt - soldAt) / 60_000],
  );
  const heapAfter = await readHeap();
  return [
    {
      name: 'of 300 sales in a night: sold elsewhere too late',
      median: SALES - minutes.length,
      unit: '',
    },
    { name: 'from a sale to its last withdrawal', median: medianOf(minutes), unit: 'min' },
    { name: 'the slowest of them', median: Math.max(...minutes), unit: 'min' },
    {
      name: 'more memory in use after the night',
      median: (heapAfter - heapBefore) / 1_000_000,
      unit: 'MB',
    },
  ];
}

/** As if the product that Selvio has listed had been listed once more. */
function putAnotherOne({ marketplaces, server }: ShopAtWork, number: number): void {
  const anotherId = (id: string) => `${id.slice(0, -4)}${String(number).padStart(4, '0')}`;
  for (const code of PLATFORM_CODES) {
    const account = marketplaces.state.accountOf(code);
    const listing = account.records.listings.at(-1);
    if (!listing) throw new Error(`Nothing is listed on ${code}.`);
    account.addListing({
      ...listing,
      externalItemId: anotherId(listing.externalItemId),
      urlId: listing.urlId && anotherId(listing.urlId),
      variants: listing.variants.map((variant) => ({
        ...variant,
        externalVariantId: anotherId(variant.externalVariantId),
      })),
    } satisfies ListingOnMarketplace);
  }
  server.change((state) => {
    const { products } = sellerOf(state);
    const [listed] = products;
    if (!listed) throw new Error('Nothing is listed.');
    const idByFormerId = new Map<number, number>();
    const copyOf = (value: unknown, key = ''): unknown => {
      if (typeof value === 'number' && key.endsWith('Id')) {
        if (key === 'platformAccountId') return value;
        const id = idByFormerId.get(value) ?? newId(state);
        idByFormerId.set(value, id);
        return id;
      }
      if (typeof value === 'string') {
        const isOutside = ['externalItemId', 'urlId', 'externalVariantId'].includes(key);
        return isOutside ? anotherId(value) : value;
      }
      if (Array.isArray(value)) return value.map((one) => copyOf(one, key.replace(/s$/, '')));
      if (typeof value !== 'object' || value === null) return value;
      return Object.fromEntries(
        Object.entries(value).map(([name, one]) => [name, copyOf(one, name)]),
      );
    };
    products.push(copyOf(structuredClone(JSON.parse(JSON.stringify(listed)))) as Product); // the same shape
  });
}
