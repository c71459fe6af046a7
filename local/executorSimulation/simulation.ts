import { setImmediate } from 'node:timers/promises';
import type { ExecutorStart } from './executorPorts.ts';
import { planEvents } from './seededEvents.ts';
import { SeededRandom } from './seededRandom.ts';
import { SimulatedWorld } from './simulatedWorld.ts';

export type BrokenRun = { readonly seed: number; readonly broken: string };

export type Seeds = {
  readonly from: number;
  readonly count: number;
  /** With troubles that last for hours and come together. */
  readonly isHarsh?: boolean;
};

const RUNS_AT_ONCE = 8;

/** Gives a run that breaks something as soon as there is one, or null. */
export async function findBrokenRun(
  startExecutor: ExecutorStart,
  seeds: Seeds,
): Promise<BrokenRun | null> {
  for (const runs of groupsOfRuns(startExecutor, seeds)) {
    await finish(runs, { isOneEnough: true });
    const [broken] = brokenOnesOf(runs);
    if (broken) return broken;
  }
  return null;
}

export async function* findBrokenRuns(
  startExecutor: ExecutorStart,
  seeds: Seeds,
): AsyncGenerator<BrokenRun> {
  for (const runs of groupsOfRuns(startExecutor, seeds)) {
    await finish(runs);
    yield* brokenOnesOf(runs);
  }
}

/** Tells one run in full, and what it breaks. */
export async function tellRun(
  startExecutor: ExecutorStart,
  { isHarsh = false, seed }: { readonly seed: number; readonly isHarsh?: boolean },
  tell: (line: string) => void,
): Promise<string | null> {
  const run = newRun(startExecutor, { seed, isHarsh }, tell);
  await finish([run]);
  return run.world.invariants.broken;
}

type Run = { readonly seed: number; readonly world: SimulatedWorld };

function newRun(
  startExecutor: ExecutorStart,
  { isHarsh, seed }: { readonly seed: number; readonly isHarsh: boolean },
  tell?: (line: string) => void,
): Run {
  const world = new SimulatedWorld(new SeededRandom(seed), startExecutor, tell);
  planEvents(world, isHarsh);
  return { seed, world };
}

function* groupsOfRuns(startExecutor: ExecutorStart, { count, from, isHarsh = false }: Seeds) {
  const end = from + count;
  for (let first = from; first < end; first += RUNS_AT_ONCE) {
    const length = Math.min(RUNS_AT_ONCE, end - first);
    yield Array.from({ length }, (_, index) =>
      newRun(startExecutor, { seed: first + index, isHarsh }),
    );
  }
}

const brokenOnesOf = (runs: readonly Run[]): readonly BrokenRun[] =>
  runs.flatMap(({ seed, world }) => {
    const { broken } = world.invariants;
    return broken === null ? [] : [{ seed, broken }];
  });

/** Side by side: after each step the executors need a turn of the event loop, and one serves all. */
async function finish(runs: readonly Run[], { isOneEnough = false } = {}): Promise<void> {
  let open = runs;
  while (open.length > 0 && !(isOneEnough && brokenOnesOf(runs).length > 0)) {
    for (const { world } of open) world.time.runNext();
    await setImmediate();
    open = open.filter(({ world }) => {
      if (world.isOver) world.checkEnd();
      return !world.isOver && world.invariants.broken === null;
    });
  }
}
