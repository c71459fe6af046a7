// Shops that live through days with the running application: buyers, a seller, a second PC, bad weather and
// kills, all from a seed. Afterwards the marketplaces' records are compared with Selvio's.
import { parseArgs } from 'node:util';
import { liveThroughDays } from './live/shopLife.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    /** Each with the next seed. */
    lives: { type: 'string', default: '1' },
    hours: { type: 'string', default: '12' },
    products: { type: 'string', default: '100' },
  },
});

const firstSeed = Number(values.seed);
const differingSeeds: number[] = [];
for (let seed = firstSeed; seed < firstSeed + Number(values.lives); seed += 1) {
  const differenceCount = await liveThroughDays({
    seed,
    hours: Number(values.hours),
    productCount: Number(values.products),
  });
  if (differenceCount > 0) differingSeeds.push(seed);
}
console.log(
  differingSeeds.length === 0
    ? 'All records agree.'
    : `Records differ after the lives of these seeds: ${differingSeeds.join(', ')}`,
);
process.exit(differingSeeds.length === 0 ? 0 : 1);
