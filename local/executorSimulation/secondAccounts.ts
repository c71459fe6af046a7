import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { firstAccountIdOf, type PlatformAccount, SECOND_ACCOUNTS } from './platformAccounts.ts';
import type { SeededRandom } from './seededRandom.ts';
import { isSoldOut, type Product } from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedPc } from './simulatedPc.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;

type Login = {
  readonly pc: SimulatedPc;
  readonly marketplace: SimulatedMarketplace;
  /** Null for one that Selvio doesn't know. */
  readonly accountId: string | null;
};

/** Some sellers have two accounts on a marketplace, and go from one to the other. */
export function planSecondAccounts(
  world: SimulatedWorld,
  products: readonly Product[],
  random: SeededRandom,
): void {
  if (random.happens(0.75)) return;
  for (const account of SECOND_ACCOUNTS) {
    if (random.happens(0.5)) planSecondAccount(world, products, random, account);
  }
}

/** In a window of Selvio, as soon as the PC is in use. */
export function logIn(
  world: SimulatedWorld,
  random: SeededRandom,
  login: Login,
  onLoggedIn: () => void = () => {},
): void {
  const { accountId, marketplace, pc } = login;
  const { platformCode } = marketplace;
  world.expectTroubleFor(MINUTE);
  const isBegun = world.openLoginWindow(pc, platformCode);
  world.time.runAfter(random.between(5000, MINUTE), () => {
    const isLoggedIn = isBegun && pc.isInUse;
    if (isLoggedIn) {
      world.log?.(`${pc.deviceId} is logged in to account ${accountId} on ${platformCode}`);
      marketplace.logIn(pc.deviceId, accountId);
      onLoggedIn();
    }
    if (isBegun) world.closeLoginWindow(pc, platformCode);
    if (!isLoggedIn) logIn(world, random, login, onLoggedIn);
  });
}

function planSecondAccount(
  world: SimulatedWorld,
  products: readonly Product[],
  random: SeededRandom,
  account: PlatformAccount,
): void {
  const { platformAccountId, platformCode } = account;
  const { pcs, server, time } = world;
  const marketplace = world.marketplaceOf(platformAccountId);
  const isLoggingOut = random.branch(0x2100).happens(0.2);
  if (isLoggingOut) slowPhotosDown(world, random.branch());
  server.platformAccounts.push(account);
  for (const product of products) {
    if (random.happens(0.5)) continue;
    time.runAfter(random.between(0, 30 * MINUTE), () => {
      if (isSoldOut(product.variations)) return;
      server.startListing(product, platformAccountId);
      world.reportServerWrite();
    });
  }
  for (let count = random.between(0, 2); count > 0; count -= 1) {
    time.runAfter(random.between(0, 30 * MINUTE), () => {
      server.messageTasks.start(TaskKind.COMMENT_TASK, platformAccountId);
      world.reportServerWrite();
    });
  }
  for (let count = random.between(1, 5); count > 0; count -= 1) {
    const pc = random.pick(pcs);
    time.runAfter(random.between(0, 40 * MINUTE), () => {
      const isSecond = marketplace.loggedInAccountIdOn(pc.deviceId) === platformAccountId;
      const accountId = isSecond ? firstAccountIdOf(platformCode) : platformAccountId;
      if (isLoggingOut) world.logOut(pc, platformCode);
      logIn(world, random, { pc, marketplace, accountId });
    });
  }
}

/** So that a listing for one account is still on its way when the seller has changed to the other. */
function slowPhotosDown({ pcs, time }: SimulatedWorld, random: SeededRandom): void {
  for (const pc of pcs) {
    pc.photosMilliseconds = random.between(0, 1.5 * MINUTE);
    time.runAfter(45 * MINUTE, () => {
      pc.photosMilliseconds = 0;
    });
  }
}
