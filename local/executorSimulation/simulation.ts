import { setImmediate } from 'node:timers/promises';
import type { ExecutorStart } from './executorPorts.ts';
import { planEvents } from './seededEvents.ts';
import { SeededRandom } from './seededRandom.ts';
import { SimulatedWorld } from './simulatedWorld.ts';

export type BrokenRun = { readonly seed: number; readonly broken: string };

const RUN_MILLISECONDS = 100 * 60_000;
const RUNS_AT_ONCE = 64;

/** Gives the first run that breaks something, or null. */
export async function findBrokenRun(
  startExecutor: ExecutorStart,
  seeds: { readonly from: number; readonly count: number },
): Promise<BrokenRun | null> {
  const end = seeds.from + seeds.count;
  for (let first = seeds.from; first < end; first += RUNS_AT_ONCE) {
    const count = Math.min(RUNS_AT_ONCE, end - first);
    const runs = Array.from({ length: count }, (_, index) => newRun(startExecutor, first + index));
    await finish(runs);
    const broken = runs.find(({ world }) => world.invariants.broken !== null);
    if (broken) return { seed: broken.seed, broken: broken.world.invariants.broken ?? '' };
  }
  return null;
}

/** Tells one run in full, and what it breaks. */
export async function tellRun(
  startExecutor: ExecutorStart,
  seed: number,
  tell: (line: string) => void,
): Promise<string | null> {
  const run = newRun(startExecutor, seed, tell);
  await finish([run]);
  return run.world.invariants.broken;
}

type Run = { readonly seed: number; readonly world: SimulatedWorld; readonly endsAt: number };

function newRun(startExecutor: ExecutorStart, seed: number, tell?: (line: string) => void): Run {
  const world = new SimulatedWorld(new SeededRandom(seed), startExecutor, tell);
  planEvents(world);
  return { seed, world, endsAt: world.time.now() + RUN_MILLISECONDS };
}

/** Side by side: after each step the executors need a turn of the event loop, and one serves all. */
async function finish(runs: readonly Run[]): Promise<void> {
  let open = runs;
  while (open.length > 0) {
    for (const { world } of open) world.time.runNext();
    await setImmediate();
    open = open.filter(({ endsAt, world }) => {
      const isAtEnd = world.time.now() >= endsAt;
      if (isAtEnd) world.checkEnd();
      return !isAtEnd && world.invariants.broken === null;
    });
  }
}
