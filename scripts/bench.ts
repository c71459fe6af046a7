// What Selvio costs on this machine. Every figure is a median of several runs; none is a test.
import { benchApplicationStart } from './bench/applicationStart.ts';
import { benchComponents } from './bench/components.ts';
import { benchMarketplaceAccess } from './bench/marketplaceAccess.ts';

for (const bench of [benchApplicationStart, benchMarketplaceAccess, benchComponents]) {
  for (const { name, median, unit } of await bench()) {
    console.log(`${median.toPrecision(3).padStart(8)} ${unit.padEnd(12)} ${name}`);
  }
}
