import type { SeededRandom } from './seededRandom.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const LATEST_BEGINNING_MILLISECONDS = 40 * MINUTE;
/** Set right by the system, by the seller, or by a summer time of somewhere else. */
const CLOCK_SETTINGS = [5000, 5 * MINUTE, 40 * MINUTE, HOUR, 26 * HOUR].flatMap((ahead) => [
  ahead,
  -ahead,
]);

/** Troubles that last for hours and come together, where they come one at a time otherwise. */
export function planHarshWeather(world: SimulatedWorld, random: SeededRandom): void {
  const { line, pcs, time } = world;
  line.isDoublingLate = random.happens(0.5);
  if (random.happens(0.5)) troubleMarketplacesTogether(world, random);
  if (random.happens(0.25)) {
    planTrouble(world, random, {
      name: 'the server is away',
      milliseconds: random.between(30 * MINUTE, 3 * HOUR),
      change: (isBegun) => {
        line.isServerAway = isBegun;
      },
    });
  }
  if (random.happens(0.5)) {
    const troubleProbability = random.pick([0.15, 0.3, 0.5]);
    planTrouble(world, random, {
      name: 'the line is bad',
      milliseconds: random.between(5 * MINUTE, HOUR),
      change: (isBegun) => {
        line.troubleProbability = isBegun ? troubleProbability : 0;
      },
    });
  }
  if (random.happens(0.5)) {
    for (const pc of pcs) {
      for (let count = random.between(1, 6); count > 0; count -= 1) {
        const clockOffsetMilliseconds = random.pick([0, ...CLOCK_SETTINGS]);
        time.runAfter(random.between(0, 80 * MINUTE), () =>
          world.setClock(pc, clockOffsetMilliseconds),
        );
      }
    }
  }
}

function troubleMarketplacesTogether(world: SimulatedWorld, random: SeededRandom): void {
  const beginning = random.between(0, LATEST_BEGINNING_MILLISECONDS);
  for (const marketplace of world.marketplaces.values()) {
    if (random.happens(0.3)) continue;
    const { platformCode } = marketplace;
    const trouble = random.pick(['isClosed', 'isClosed', 'isLoggedOut', 'isBreakingDown'] as const);
    planTrouble(world, random, {
      name: `${platformCode} ${trouble}`,
      from: beginning + random.between(0, 2 * MINUTE),
      milliseconds: random.between(20 * MINUTE, 4 * HOUR),
      change: (isBegun) => {
        marketplace[trouble] = isBegun;
        if (trouble === 'isLoggedOut' && !isBegun) world.reportLogin(platformCode);
      },
    });
  }
}

function planTrouble(
  world: SimulatedWorld,
  random: SeededRandom,
  trouble: {
    readonly name: string;
    readonly from?: number;
    readonly milliseconds: number;
    readonly change: (isBegun: boolean) => void;
  },
): void {
  const { change, milliseconds, name } = trouble;
  world.time.runAfter(trouble.from ?? random.between(0, LATEST_BEGINNING_MILLISECONDS), () => {
    world.log?.(`${name} for ${milliseconds / 1000} s`);
    world.expectTroubleFor(milliseconds);
    change(true);
    world.time.runAfter(milliseconds, () => change(false));
  });
}
