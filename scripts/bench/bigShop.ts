import { setTimeout as wait } from 'node:timers/promises';
import { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { Buyers } from '../live/buyers.ts';
import { LivingShop } from '../live/livingShop.ts';
import { StockLedger } from '../live/stockLedger.ts';
import { type Measurement, medianOf } from './measurement.ts';

const PRODUCTS = 3000;
const SALES = 10;
const MINUTE = 60_000;
/** Selvio has seen every page by then, and works as on any other day. */
const SETTLING_MILLISECONDS = 10 * MINUTE;
const REST_MILLISECONDS = 30 * MINUTE;
const WITHDRAWAL_LIMIT_MILLISECONDS = 60 * MINUTE;

/** 3,000 products on five marketplaces: what Selvio asks while nothing happens, and how sales fare. */
export async function benchBigShop(): Promise<readonly Measurement[]> {
  const random = new SeededRandom(1);
  await using shop = await LivingShop.open(PRODUCTS, random);
  const { marketplaces, server, time } = shop;
  const stock = new StockLedger(shop);
  const buyers = new Buyers(shop, stock, random, () => {});
  const pass = async (milliseconds: number, isOver = () => false) => {
    const end = time.now().getTime() + milliseconds;
    while (time.now().getTime() < end && !isOver()) {
      stock.watchWithdrawals(true);
      await wait(4);
    }
  };

  return await time.leapWhile(async () => {
    await (await shop.addPc()).start();
    await pass(SETTLING_MILLISECONDS);
    const countRequests = () => ({
      marketplaces: marketplaces.state.receivedRequests.length,
      server: server.receivedRequests.length,
    });
    const before = countRequests();
    await pass(REST_MILLISECONDS);
    const after = countRequests();

    for (let number = 1; number <= SALES; number += 1) {
      while (stock.soldOutCount < number) buyers.buy();
      await pass(MINUTE);
    }
    await pass(WITHDRAWAL_LIMIT_MILLISECONDS, () => stock.withdrawalMilliseconds().length >= SALES);
    const minutes = stock.withdrawalMilliseconds().map((one) => one / MINUTE);
    const hours = REST_MILLISECONDS / (60 * MINUTE);
    return [
      {
        name: 'requests to marketplaces while nothing happens to 3,000 products',
        median: (after.marketplaces - before.marketplaces) / hours,
        unit: 'an hour',
      },
      {
        name: 'requests to the Selvio server, the same',
        median: (after.server - before.server) / hours,
        unit: 'an hour',
      },
      { name: 'from a sale to its last withdrawal', median: medianOf(minutes), unit: 'min' },
      { name: 'the slowest of them', median: Math.max(...minutes), unit: 'min' },
      {
        name: `of ${SALES} that were sold out: still on sale after an hour`,
        median: SALES - minutes.length,
        unit: 'products',
      },
    ];
  });
}
