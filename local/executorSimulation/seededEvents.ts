import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { planHarshWeather } from './harshWeather.ts';
import { FIRST_ACCOUNTS } from './platformAccounts.ts';
import { RARE_SALES, type RareSale } from './rareSales.ts';
import { RARE_TROUBLES } from './rareTroubles.ts';
import { planSecondAccounts } from './secondAccounts.ts';
import type { SeededRandom } from './seededRandom.ts';
import { LONG_OUTAGES, makeOtherPcMainForMoment, TROUBLES } from './seededTroubles.ts';
import { isSoldOut, type Product } from './serverRecords.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/** The time zone was wrong, or the battery that keeps the time is empty. */
const CLOCK_SETTINGS = [0, -HOUR, 9 * HOUR, 24 * HOUR, -24 * HOUR];
const TROUBLES_END_MILLISECONDS = 40 * MINUTE;
const LAST_SALE_MILLISECONDS = 60 * MINUTE;
const LAST_SETTLEMENT_IMPORT_MILLISECONDS = 90 * MINUTE;

const MESSAGE_TASK_KINDS = [
  TaskKind.COMMENT_TASK,
  TaskKind.PURCHASE_GREETING_TASK,
  TaskKind.BUNDLE_ACCEPT_TASK,
] as const;

/** What the seller, the buyers and bad luck do in one run. */
export function planEvents(world: SimulatedWorld, isHarsh: boolean): void {
  const { random } = world;
  if (isHarsh) planHarshWeather(world, random.branch(0x7700));
  planClockSettings(world, random.branch());
  planRareTroubles(world, random.branch(0xd00));
  planRareSales(world, random.branch(0xe00));
  planImportLists(world, random.branch(0x1d00));
  planLongWork(world, random.branch(0x2f00));
  planManyListings(world, random.branch(0x3f00));
  const randomOfSecondAccounts = random.branch(0x1c00);
  const productCount = random.pick([1, 2, 3, 3, 8]);
  const hasOneTitle = random.happens(0.2);
  world.isMainPcChanged = random.happens(0.4);
  world.server.areSilentTasksGivenAgain = random.happens(0.8);
  const products = Array.from({ length: productCount }, (_, index) =>
    planProduct(world, newProduct(random, index + 1, hasOneTitle)),
  );
  planSecondAccounts(world, products, randomOfSecondAccounts);
  planMessages(world);
  planBulkPriceChanges(world, products);
  planSettlementImports(world);
  for (let count = random.between(0, 10); count > 0; count -= 1) {
    world.time.runAfter(random.between(0, 60 * MINUTE), () => world.lookAtAnyListing());
  }
  if (random.happens(0.25)) return;

  const moment = (): number => random.between(0, TROUBLES_END_MILLISECONDS);
  for (let count = random.between(1, 6); count > 0; count -= 1) {
    const trouble = random.pick(TROUBLES);
    world.time.runAfter(moment(), () => trouble(world));
  }
  if (random.happens(0.15)) {
    const outage = random.pick(LONG_OUTAGES);
    world.time.runAfter(moment(), () => outage(world));
  }
  if (world.isMainPcChanged) {
    for (const pc of [...world.pcs].reverse()) {
      world.time.runAfter(moment(), () => world.makeMainPc(pc));
    }
  }
  world.time.runAfter(TROUBLES_END_MILLISECONDS, () => {
    for (const pc of world.pcs) pc.planInterruption(null);
  });
}

/** By the seller or the system, in the middle of work. */
function planClockSettings(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.7)) return;
  for (const pc of world.pcs) {
    for (let count = random.between(0, 3); count > 0; count -= 1) {
      const clockOffsetMilliseconds = random.pick(CLOCK_SETTINGS);
      world.time.runAfter(random.between(0, 60 * MINUTE), () =>
        world.setClock(pc, clockOffsetMilliseconds),
      );
    }
  }
}

function planRareTroubles(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.75)) return;
  for (let count = random.between(1, 2); count > 0; count -= 1) {
    const trouble = random.pick(RARE_TROUBLES);
    world.time.runAfter(random.between(0, TROUBLES_END_MILLISECONDS), () => trouble(world, random));
  }
}

function planImportLists(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.85)) return;
  for (let count = random.between(1, 8); count > 0; count -= 1) {
    const { platformAccountId } = random.pick(FIRST_ACCOUNTS);
    world.time.runAfter(random.between(0, LAST_SALE_MILLISECONDS), () =>
      world.readImportListAnew(platformAccountId),
    );
  }
}

/** A shop comes to Selvio with what it has, often while it sells. */
function planLongWork(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.85)) return;
  const { longWork } = world.server;
  for (const { platformAccountId } of FIRST_ACCOUNTS) {
    if (random.happens(0.5)) continue;
    world.marketplaceOf(platformAccountId).settlementPageCount = random.between(1, 60);
    const importedCount = random.between(0, 100);
    world.time.runAfter(random.between(0, LAST_SALE_MILLISECONDS), () => {
      longWork.importListings(platformAccountId, importedCount);
      longWork.askForCategories(platformAccountId, importedCount);
      world.reportServerWrite();
    });
  }
}

/** What was photographed on a weekend is listed everywhere at once, and some of it sells meanwhile. */
function planManyListings(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.9)) return;
  const products = Array.from({ length: random.between(10, 40) }, (_, index) =>
    newProduct(random, index + 101, false),
  );
  const startsAfter = random.between(0, TROUBLES_END_MILLISECONDS);
  world.time.runAfter(startsAfter, () => {
    for (const product of products) {
      for (const { platformAccountId } of FIRST_ACCOUNTS) {
        world.server.startListing(product, platformAccountId);
      }
    }
    world.reportServerWrite();
  });
  for (const product of products.slice(0, 8)) {
    planSale(world, product, startsAfter + random.between(MINUTE, 20 * MINUTE));
  }
}

function planRareSales(world: SimulatedWorld, random: SeededRandom): void {
  if (random.happens(0.75)) return;
  for (let count = random.between(1, 3); count > 0; count -= 1) {
    const sale = random.pick(RARE_SALES);
    planRareSale(world, random, sale, random.between(0, LAST_SALE_MILLISECONDS));
  }
}

/** Has the sale happen at its time, or as soon after it as there is something for it. */
function planRareSale(
  world: SimulatedWorld,
  random: SeededRandom,
  sale: RareSale,
  milliseconds: number,
): void {
  const { time } = world;
  const latest = time.now() + LAST_SALE_MILLISECONDS;
  const happen = (): void => {
    if (!sale(world, random) && time.now() < latest)
      time.runAfter(random.between(0, MINUTE), happen);
  };
  time.runAfter(milliseconds, happen);
}

/**
 * A title that changes between a silent claim on one PC and the next claim on another can't be searched
 * for, so a run has either.
 */
function planProduct(world: SimulatedWorld, product: Product): Product {
  const { random, server, time } = world;
  for (const { platformAccountId } of FIRST_ACCOUNTS) {
    if (random.happens(0.4)) continue;
    time.runAfter(random.between(0, 20 * MINUTE), () => {
      if (isSoldOut(product.variations)) return;
      server.startListing(product, platformAccountId);
      world.reportServerWrite();
    });
  }
  for (let count = random.between(0, 2); count > 0; count -= 1) {
    time.runAfter(random.between(0, 50 * MINUTE), () => {
      if (!world.isMainPcChanged && random.happens(0.5)) product.title += ' 美品';
      else product.price += 100;
      world.reportServerWrite();
    });
  }
  const pieces = product.variations.reduce((sum, one) => sum + one.pieces, 0);
  for (let count = random.between(0, pieces + 1); count > 0; count -= 1) {
    planSale(world, product, random.between(0, LAST_SALE_MILLISECONDS));
  }
  return product;
}

function newProduct(random: SeededRandom, number: number, hasOneTitle: boolean): Product {
  return {
    productId: `product ${number}`,
    title: hasOneTitle ? '商品' : `商品 ${number}`,
    price: 1000 * number,
    variations: Array.from({ length: random.pick([1, 1, 1, 2]) }, (_, index) => ({
      variationId: String(number * 10 + index),
      pieces: random.pick([1, 1, 1, 2, 3]),
      soldPieces: 0,
    })),
  };
}

/** Comments that the seller writes, and what buyers are told after a sale or a request. */
function planMessages(world: SimulatedWorld): void {
  const { random, server, time } = world;
  for (let count = random.between(0, 4); count > 0; count -= 1) {
    const taskKind = random.pick(MESSAGE_TASK_KINDS);
    const { platformAccountId } = random.pick(FIRST_ACCOUNTS);
    time.runAfter(random.between(0, TROUBLES_END_MILLISECONDS), () => {
      server.messageTasks.start(taskKind, platformAccountId);
      world.reportServerWrite();
    });
  }
}

/** Most of the products that get new prices are on sale nowhere. */
function planBulkPriceChanges(world: SimulatedWorld, listedProducts: readonly Product[]): void {
  const { random, server, time } = world;
  const otherProducts = Array.from({ length: 12 }, (_, index) =>
    newProduct(random, index + 11, false),
  );
  const products = [...listedProducts, ...otherProducts];
  for (let count = random.between(0, 2); count > 0; count -= 1) {
    time.runAfter(random.between(0, TROUBLES_END_MILLISECONDS), () => {
      server.bulkPriceChanges.start(products);
      if (!world.isMainPcChanged || random.happens(0.5)) return;
      time.runAfter(random.between(0, 20_000), () => makeOtherPcMainForMoment(world));
    });
  }
}

function planSettlementImports(world: SimulatedWorld): void {
  const { random, time } = world;
  for (let count = random.between(0, 3); count > 0; count -= 1) {
    time.runAfter(random.between(0, 70 * MINUTE), () =>
      world.askForSettlements(SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED),
    );
  }
  time.runAfter(LAST_SETTLEMENT_IMPORT_MILLISECONDS, () => importLastSettlements(world));
}

/** The seller presses again until it works. */
function importLastSettlements(world: SimulatedWorld): void {
  if (world.isCalm) world.askForSettlements(SettlementImportTrigger.IMPORT_AGAIN_PRESSED);
  else world.time.runAfter(5 * MINUTE, () => importLastSettlements(world));
}

/** A product that nobody offers yet is bought soon after its first listing. */
function planSale(world: SimulatedWorld, product: Product, milliseconds: number): void {
  const { random, time } = world;
  const latest = time.now() + LAST_SALE_MILLISECONDS;
  const buy = (): void => {
    if (!world.sell(product) && time.now() < latest) time.runAfter(random.between(0, MINUTE), buy);
  };
  time.runAfter(milliseconds, buy);
}
