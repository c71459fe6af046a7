import { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { answerAll } from './answers.ts';
import { DEEDS } from './deeds.ts';
import { findBroken } from './invariants.ts';
import { openShop } from './openShop.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;
const SPELL_MINUTES = 20;
const QUIET_MINUTES = 30;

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
    shop.time.runAfter(0, () => {
      shop.endTroubles();
      // Many a question waits until the evening.
      if (shop.random.happens(0.6)) answerAll(shop);
    });
    await shop.pass(QUIET_MINUTES);
    const broken = findBroken(shop);
    if (broken) shop.break(broken);
  }
  return shop.broken;
}

function planDeeds(shop: Shop): void {
  for (let count = shop.random.between(2, 9); count > 0; count -= 1) {
    const deed = shop.random.pick(DEEDS);
    shop.time.runAfter(shop.random.between(0, SPELL_MINUTES * MINUTE), () => {
      const happened = deed(shop);
      if (happened === null) return;
      shop.tell(`${deed.name}: ${happened}`);
      for (const pc of shop.pcs) pc.lookWithin(shop.random.between(0, 2 * MINUTE));
    });
  }
}
