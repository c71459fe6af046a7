import { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { answerAll } from './answers.ts';
import { buy, cancelOrder, completeOrder } from './buyerDeeds.ts';
import type { Deed } from './deed.ts';
import { changePriceByHand, endByHand, letAuctionEnd, stopByHand } from './deedsByHand.ts';
import { findBroken } from './invariants.ts';
import { relist, startListing, turnSwitch, withdraw } from './listingDeeds.ts';
import { openShop } from './openShop.ts';
import { changePlatformPrice, changePrice, rename } from './productDeeds.ts';
import type { Shop } from './shop.ts';
import { changeStock } from './stockDeeds.ts';

const MINUTE = 60_000;
const SPELL_MINUTES = 20;
const QUIET_MINUTES = 30;

/** How often one comes up beside the others. */
const DEEDS: readonly (readonly [Deed, number])[] = [
  [buy, 5],
  [cancelOrder, 2],
  [completeOrder, 1],
  [startListing, 2],
  [withdraw, 1],
  [turnSwitch, 1],
  [relist, 1],
  [changeStock, 2],
  [changePrice, 1],
  [changePlatformPrice, 1],
  [rename, 1],
  [endByHand, 1],
  [letAuctionEnd, 1],
  [stopByHand, 1],
  [changePriceByHand, 1],
];
const DEEDS_BY_WEIGHT = DEEDS.flatMap(([deed, weight]) => Array<Deed>(weight).fill(deed));

const SPELL_COUNT = 3;

export async function* findBrokenShops({
  count,
  from,
  spellCount = SPELL_COUNT,
}: {
  readonly from: number;
  readonly count: number;
  /** Short runs have one. */
  readonly spellCount?: number;
}): AsyncGenerator<{ readonly seed: number; readonly broken: string }> {
  for (let seed = from; seed < from + count; seed += 1) {
    const broken = await runShop(seed, spellCount);
    if (broken !== null) yield { seed, broken };
  }
}

/** Tells one run in full, and what doesn't hold in it. */
export function tellShop(seed: number, tell: (line: string) => void): Promise<string | null> {
  return runShop(seed, SPELL_COUNT, tell);
}

/** Some busy minutes, the seller's answers, and a quiet while after which everything must be in order. */
async function runShop(
  seed: number,
  spellCount: number,
  tell?: (line: string) => void,
): Promise<string | null> {
  const shop = await openShop(new SeededRandom(seed), tell);
  for (let spell = 1; spell <= spellCount && shop.broken === null; spell += 1) {
    planDeeds(shop);
    await shop.pass(SPELL_MINUTES);
    answerAll(shop);
    await shop.pass(QUIET_MINUTES);
    const broken = findBroken(shop);
    if (broken) shop.break(broken);
  }
  return shop.broken;
}

function planDeeds(shop: Shop): void {
  for (let count = shop.random.between(1, 5); count > 0; count -= 1) {
    const deed = shop.random.pick(DEEDS_BY_WEIGHT);
    shop.time.runAfter(shop.random.between(0, SPELL_MINUTES * MINUTE), () => {
      const happened = deed(shop);
      if (happened === null) return;
      shop.tell(`${deed.name}: ${happened}`);
      for (const pc of shop.pcs) pc.lookWithin(shop.random.between(0, 2 * MINUTE));
    });
  }
}
