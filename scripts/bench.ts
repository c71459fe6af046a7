// What Selvio costs on this machine. Every figure is a median of several runs; none is a test.
import { availableParallelism, loadavg } from 'node:os';
import { benchApplicationStart } from './bench/applicationStart.ts';
import { benchBigShop } from './bench/bigShop.ts';
import { benchComponents } from './bench/components.ts';
import { benchIdleShop } from './bench/idleShop.ts';
import { benchMarketplaceAccess } from './bench/marketplaceAccess.ts';
import type { Measurement } from './bench/measurement.ts';
import { benchNightOfSales } from './bench/nightOfSales.ts';
import { benchReadingOwnListings } from './bench/readingOwnListings.ts';
import { benchSalesBesideWork } from './bench/salesBesideWork.ts';
import { benchSaleToWithdrawals } from './bench/saleToWithdrawals.ts';
import { benchScreens } from './bench/screens.ts';
import { benchSelvioServer } from './bench/selvioServer.ts';
import { benchShopScreens } from './bench/shopScreens.ts';

const BENCHES: Readonly<Record<string, () => Promise<readonly Measurement[]>>> = {
  start: benchApplicationStart,
  marketplaces: benchMarketplaceAccess,
  components: benchComponents,
  reading: benchReadingOwnListings,
  server: benchSelvioServer,
  screens: benchScreens,
  shop: benchShopScreens,
  sale: benchSaleToWithdrawals,
  idle: benchIdleShop,
  night: benchNightOfSales,
  busy: benchSalesBesideWork,
  big: benchBigShop,
};
/** They take minutes, so they run only by their name. */
const LONG_BENCHES: readonly string[] = ['idle', 'night', 'busy', 'big'];

const asked = process.argv.slice(2);
const unknown = asked.find((name) => !(name in BENCHES));
if (unknown !== undefined) {
  console.error(`There is no "${unknown}". Choose from: ${Object.keys(BENCHES).join(', ')}`);
  process.exit(1);
}
for (const [name, bench] of Object.entries(BENCHES)) {
  if (asked.length > 0 ? !asked.includes(name) : LONG_BENCHES.includes(name)) continue;
  const measurements = await bench();
  const [load = 0] = loadavg();
  console.log(
    `\n${name} (${load.toFixed(0)} processes at work on ${availableParallelism()} cores)`,
  );
  for (const measurement of measurements) console.log(lineOf(measurement));
}

function lineOf({ limit, median, name, unit }: Measurement): string {
  const limitText = limit === undefined ? '' : `of ${figureOf(limit)}`;
  const mark = limit !== undefined && median > limit ? 'OVER' : '';
  return [
    figureOf(median).padStart(8),
    unit.padEnd(11),
    limitText.padEnd(8),
    mark.padEnd(4),
    name,
  ].join(' ');
}

/** Three digits that count, without an exponent. */
function figureOf(value: number): string {
  return value >= 1000 ? value.toFixed(0) : value.toPrecision(3);
}
