import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { MarketplaceRequestKind } from './executorPorts.ts';
import { PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import type { Product } from './serverRecords.ts';
import { PcInterruption } from './simulatedPc.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;
const TROUBLES_END_MILLISECONDS = 40 * MINUTE;
const LAST_SETTLEMENT_IMPORT_MILLISECONDS = 90 * MINUTE;

/** What does most harm stands here more than once. */
const INTERRUPTED_ACTIONS = [
  ...Object.values(MarketplaceRequestKind),
  MarketplaceRequestKind.CREATE_LISTING,
  MarketplaceRequestKind.CREATE_LISTING,
  MarketplaceRequestKind.CREATE_LISTING,
  MarketplaceRequestKind.UPLOAD_IMAGE,
  MarketplaceRequestKind.UPLOAD_IMAGE,
  MarketplaceRequestKind.UPLOAD_IMAGE,
  MarketplaceRequestKind.SEND_MESSAGE,
  MarketplaceRequestKind.SEND_MESSAGE,
  'claimMessageTask',
  'reportMessageTask',
  'sendBulkItem',
  'reportSettlements',
  'store perhapsDoneTasks.v1',
  'claimListingTask',
  'reportListingTask',
  'sendListingSuccessReport',
  'claimPageSyncs',
  'reportPageSync',
  'acceptSalesListPage',
  'confirmSale',
  'renewLease',
  'store firstCreationRequestTimes.v1',
  'store listingReportOutbox.v1',
];

const MESSAGE_TASK_KINDS = [
  TaskKind.COMMENT_TASK,
  TaskKind.PURCHASE_GREETING_TASK,
  TaskKind.BUNDLE_ACCEPT_TASK,
] as const;

type Trouble = (world: SimulatedWorld) => void;

const TROUBLES: readonly Trouble[] = [
  interruptWork,
  interruptWork,
  interruptWork,
  sleep,
  logOut,
  limitRate,
  breakDown,
  disturbLine,
];

/** What the seller, the buyers and bad luck do in one run. */
export function planEvents(world: SimulatedWorld): void {
  const { random } = world;
  const productCount = random.between(1, 3);
  world.isMainPcChanged = random.happens(0.4);
  world.server.areSilentTasksGivenAgain = random.happens(0.8);
  const products = Array.from({ length: productCount }, (_, index) =>
    planProduct(world, index + 1),
  );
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
  if (world.isMainPcChanged) {
    for (const pc of [...world.pcs].reverse()) {
      world.time.runAfter(moment(), () => world.makeMainPc(pc));
    }
  }
  world.time.runAfter(TROUBLES_END_MILLISECONDS, () => {
    for (const pc of world.pcs) pc.planInterruption(null);
  });
}

/** The other PC becomes the main one, and a moment later it is as before. */
function makeOtherPcMainForMoment(world: SimulatedWorld): void {
  const { pcs, random, server, time } = world;
  const mainPc = pcs.find(({ deviceId }) => deviceId === server.operatingDeviceId);
  const otherPc = pcs.find((pc) => pc !== mainPc);
  if (!mainPc || !otherPc) return;
  world.makeMainPc(otherPc);
  time.runAfter(random.between(1000, MINUTE), () => world.makeMainPc(mainPc));
}

/**
 * A title that changes between a silent claim on one PC and the next claim on another can't be searched
 * for, so a run has either.
 */
function planProduct(world: SimulatedWorld, number: number): Product {
  const { random, server, time } = world;
  const product = newProduct(number);
  for (const { platformAccountId } of PLATFORM_ACCOUNTS) {
    if (random.happens(0.4)) continue;
    time.runAfter(random.between(0, 20 * MINUTE), () => {
      if (product.isSold) return;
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
  if (random.happens(0.7)) planSale(world, product, random.between(0, 60 * MINUTE));
  return product;
}

function newProduct(number: number): Product {
  return {
    productId: `product ${number}`,
    title: `商品 ${number}`,
    price: 1000 * number,
    isSold: false,
  };
}

/** Comments that the seller writes, and what buyers are told after a sale or a request. */
function planMessages(world: SimulatedWorld): void {
  const { random, server, time } = world;
  for (let count = random.between(0, 4); count > 0; count -= 1) {
    const taskKind = random.pick(MESSAGE_TASK_KINDS);
    const { platformAccountId } = random.pick(PLATFORM_ACCOUNTS);
    time.runAfter(random.between(0, TROUBLES_END_MILLISECONDS), () => {
      server.messageTasks.start(taskKind, platformAccountId);
      world.reportServerWrite();
    });
  }
}

/** Most of the products are on sale nowhere. */
function planBulkPriceChanges(world: SimulatedWorld, listedProducts: readonly Product[]): void {
  const { random, server, time } = world;
  const otherProducts = Array.from({ length: 12 }, (_, index) => newProduct(index + 11));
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
  time.runAfter(LAST_SETTLEMENT_IMPORT_MILLISECONDS, () =>
    world.askForSettlements(SettlementImportTrigger.IMPORT_AGAIN_PRESSED),
  );
}

/** A product that nobody offers yet goes soon after its first listing. */
function planSale(world: SimulatedWorld, product: Product, milliseconds: number): void {
  world.time.runAfter(milliseconds, () => {
    if (!world.sell(product)) planSale(world, product, world.random.between(0, MINUTE));
  });
}

function interruptWork({ pcs, random }: SimulatedWorld): void {
  random.pick(pcs).planInterruption({
    interruption: random.pick(Object.values(PcInterruption)),
    action: random.pick(INTERRUPTED_ACTIONS),
    isActionDone: random.happens(0.7),
  });
}

function sleep({ pcs, random }: SimulatedWorld): void {
  random.pick(pcs).fallAsleep();
}

function logOut(world: SimulatedWorld): void {
  const marketplace = world.random.pick([...world.marketplaces.values()]);
  const milliseconds = world.random.between(MINUTE, 20 * MINUTE);
  world.log?.(`${marketplace.platformCode} ends the login for ${milliseconds / 1000} s`);
  marketplace.isLoggedOut = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    marketplace.isLoggedOut = false;
    world.reportLogin(marketplace.platformCode);
  });
}

function limitRate(world: SimulatedWorld): void {
  const marketplace = world.random.pick([...world.marketplaces.values()]);
  const milliseconds = world.random.between(1000, 2 * MINUTE);
  world.log?.(`${marketplace.platformCode} limits requests for ${milliseconds / 1000} s`);
  marketplace.isLimitingRate = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    marketplace.isLimitingRate = false;
  });
}

function breakDown(world: SimulatedWorld): void {
  const marketplace = world.random.pick([...world.marketplaces.values()]);
  const milliseconds = world.random.between(10_000, 3 * MINUTE);
  world.log?.(`${marketplace.platformCode} breaks down for ${milliseconds / 1000} s`);
  marketplace.isBreakingDown = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    marketplace.isBreakingDown = false;
  });
}

function disturbLine(world: SimulatedWorld): void {
  const milliseconds = world.random.between(10_000, 3 * MINUTE);
  world.log?.(`the line is bad for ${milliseconds / 1000} s`);
  world.line.troubleProbability = 0.3;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    world.line.troubleProbability = 0;
  });
}
