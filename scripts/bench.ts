// What Selvio costs on this machine. Every figure is a median of several runs; none is a test.
import { benchApplicationStart } from './bench/applicationStart.ts';
import { benchComponents } from './bench/components.ts';
import { benchIdleShop } from './bench/idleShop.ts';
import { benchMarketplaceAccess } from './bench/marketplaceAccess.ts';
import type { Measurement } from './bench/measurement.ts';
import { benchNightOfSales } from './bench/nightOfSales.ts';
import { benchReadingOwnListings } from './bench/readingOwnListings.ts';
import { benchSaleToWithdrawals } from './bench/saleToWithdrawals.ts';
import { benchScreens } from './bench/screens.ts';
import { benchSelvioServer } from './bench/selvioServer.ts';

const BENCHES: Readonly<Record<string, () => Promise<readonly Measurement[]>>> = {
  start: benchApplicationStart,
  marketplaces: benchMarketplaceAccess,
  components: benchComponents,
  reading: benchReadingOwnListings,
  server: benchSelvioServer,
  screens: benchScreens,
  sale: benchSaleToWithdrawals,
  idle: benchIdleShop,
  night: benchNightOfSales,
};
/** They take minutes, so they run only by their name. */
const LONG_BENCHES: readonly string[] = ['idle', 'night'];

const asked = process.argv.slice(2);
const unknown = asked.find((name) => !(name in BENCHES));
if (unknown !== undefined) {
  console.error(`There is no "${unknown}". Choose from: ${Object.keys(BENCHES).join(', ')}`);
  process.exit(1);
}
for (const [name, bench] of Object.entries(BENCHES)) {
  if (asked.length > 0 ? !asked.includes(name) : LONG_BENCHES.includes(name)) continue;
  for (const measurement of await bench()) {
    const figure = measurement.median.toPrecision(3).padStart(8);
    console.log(`${figure} ${measurement.unit.padEnd(12)} ${measurement.name}`);
  }
}
