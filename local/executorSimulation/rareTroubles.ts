import { logIn } from './secondAccounts.ts';
import type { SeededRandom } from './seededRandom.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;

/** With random numbers of their own, so that all else in a run stays as it is without them. */
export const RARE_TROUBLES: readonly ((world: SimulatedWorld, random: SeededRandom) => void)[] = [
  fillDisk,
  leaveServerBehind,
  changeAccount,
  changeAccount,
];

function fillDisk(world: SimulatedWorld, random: SeededRandom): void {
  const pc = random.pick(world.pcs);
  const milliseconds = random.between(MINUTE, 40 * MINUTE);
  world.log?.(`the disk of ${pc.deviceId} is full for ${milliseconds / 1000} s`);
  pc.isDiskFull = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    pc.isDiskFull = false;
  });
}

/** The seller sells from another account for a while, which Selvio doesn't know. */
function changeAccount(world: SimulatedWorld, random: SeededRandom): void {
  const pc = random.pick(world.pcs);
  const marketplace = random.pick([...world.marketplaces.values()]);
  const usualAccountId = marketplace.loggedInAccountIdOn(pc.deviceId);
  const milliseconds = random.between(MINUTE, 20 * MINUTE);
  if (random.happens(0.5)) pc.photosMilliseconds = random.between(1000, 2 * MINUTE);
  logIn(world, random, { pc, marketplace, accountId: null }, () => {
    world.expectTroubleFor(milliseconds);
    world.time.runAfter(milliseconds, () =>
      logIn(world, random, { pc, marketplace, accountId: usualAccountId }, () => {
        pc.photosMilliseconds = 0;
      }),
    );
  });
}

function leaveServerBehind(world: SimulatedWorld, random: SeededRandom): void {
  const milliseconds = random.between(1000, 2 * MINUTE);
  world.log?.(`readings of the server are behind for ${milliseconds / 1000} s`);
  world.line.isServerBehind = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    world.line.isServerBehind = false;
  });
}
