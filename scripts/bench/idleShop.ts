import { setTimeout as wait } from 'node:timers/promises';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import type { Measurement } from './measurement.ts';

const SETTLING_MILLISECONDS = 60_000;
const IDLE_MILLISECONDS = 3 * 60_000;

/** What Selvio costs while it watches five marketplaces on which nothing happens. */
export async function benchIdleShop(): Promise<readonly Measurement[]> {
  await using shop = await ShopAtWork.open(platformCode.options);
  const listing = await shop.startSelvio();
  await shop.time.leapWhile(async () => {
    while (shop.pagesKnown().length < shop.platformCodes.length) await wait(20);
  });
  await listing.quit();

  // Leaping over time would itself cost more than what is measured here.
  const selvio = await shop.startSelvio({ canLeap: false });
  const executor = await selvio.executorPage();
  const processorTimes = async () => {
    // Each command has the host process tell its time so far. This one changes nothing: the window is open already.
    await selvio.act({ kind: 'activate' });
    const { TaskDuration = Number.NaN } = await executor.metrics();
    return { host: selvio.processorMilliseconds, executor: TaskDuration * 1000 };
  };
  await wait(SETTLING_MILLISECONDS);
  const before = await processorTimes();
  await wait(IDLE_MILLISECONDS);
  const after = await processorTimes();
  const seconds = IDLE_MILLISECONDS / 1000;
  const unit = 'ms a second';
  return [
    {
      name: 'executor window, processor time while nothing happens on five marketplaces',
      median: (after.executor - before.executor) / seconds,
      unit,
    },
    {
      name: 'host process, the same',
      median: (after.host - before.host) / seconds,
      unit,
    },
  ];
}
