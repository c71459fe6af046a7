import { SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS } from '#executor/platformSessions/pacing/pacingSettings.ts';
import { MarketplaceRequestKind } from './executorPorts.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import { PcInterruption } from './simulatedPc.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

const MINUTE = 60_000;
const [HOLD_MILLISECONDS] = SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS;

/** What does most harm stands here more than once. */
const INTERRUPTED_ACTIONS = [
  ...Object.values(MarketplaceRequestKind),
  ...Array.from({ length: 8 }, () => MarketplaceRequestKind.CREATE_LISTING),
  MarketplaceRequestKind.UPLOAD_IMAGE,
  MarketplaceRequestKind.UPLOAD_IMAGE,
  MarketplaceRequestKind.UPLOAD_IMAGE,
  ...Array.from({ length: 5 }, () => MarketplaceRequestKind.SEND_MESSAGE),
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

type Trouble = (world: SimulatedWorld) => void;

export const TROUBLES: readonly Trouble[] = [
  ...Array.from({ length: 8 }, () => interruptWork),
  sleep,
  logOut,
  limitRate,
  breakDown,
  disturbLine,
  disturbLine,
  limitListings,
  refuseOneRequest,
  refuseOneRequest,
];

const LOGIN_CHECK_BREAKDOWN = { kind: MarketplaceRequestKind.CHECK_LOGIN, httpStatus: 503 };

const REFUSED_REQUESTS = [
  MarketplaceRequestKind.END_PAGE,
  MarketplaceRequestKind.END_PAGE,
  MarketplaceRequestKind.CHANGE_PAGE,
  MarketplaceRequestKind.CREATE_LISTING,
  MarketplaceRequestKind.READ_PAGE,
  MarketplaceRequestKind.READ_SALES_LIST,
];

export const LONG_OUTAGES: readonly Trouble[] = [closeServer, closeMarketplace, slowDownLine];

/** The other PC becomes the main one, and a moment later it is as before. */
export function makeOtherPcMainForMoment(world: SimulatedWorld): void {
  const { pcs, random, server, time } = world;
  const mainPc = pcs.find(({ deviceId }) => deviceId === server.operatingDeviceId);
  const otherPc = pcs.find((pc) => pc !== mainPc);
  if (!mainPc || !otherPc) return;
  world.makeMainPc(otherPc);
  time.runAfter(random.between(1000, MINUTE), () => world.makeMainPc(mainPc));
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
    if (world.random.happens(0.3)) refuseNext(world, marketplace, LOGIN_CHECK_BREAKDOWN);
    world.reportLogin(marketplace.platformCode);
    if (world.isMainPcChanged && world.random.happens(0.5)) makeOtherPcMainForMoment(world);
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

function refuseOneRequest(world: SimulatedWorld): void {
  const { marketplaces, random } = world;
  refuseNext(world, random.pick([...marketplaces.values()]), {
    kind: random.pick(REFUSED_REQUESTS),
    httpStatus: random.pick([429, 429, 500, 503]),
  });
}

function refuseNext(
  world: SimulatedWorld,
  marketplace: SimulatedMarketplace,
  refusal: { readonly kind: MarketplaceRequestKind; readonly httpStatus: number },
): void {
  const { platformCode } = marketplace;
  world.log?.(`${platformCode} refuses the next ${refusal.kind} with ${refusal.httpStatus}`);
  const onRefused = (): void => {
    world.log?.(`${platformCode} refuses it`);
    // A 429 leaves nothing behind but the pause that the executor makes.
    world.expectTroubleFor(0, refusal.httpStatus === 429 ? HOLD_MILLISECONDS : undefined);
  };
  marketplace.nextRefusal = { ...refusal, onRefused };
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

function limitListings(world: SimulatedWorld): void {
  const marketplace = world.random.pick([...world.marketplaces.values()]);
  const milliseconds = world.random.between(MINUTE, 10 * MINUTE);
  world.log?.(`${marketplace.platformCode} takes no more listings for ${milliseconds / 1000} s`);
  marketplace.isLimitingListings = true;
  // The executor lists nothing there for half an hour after it was told of the limit.
  world.expectTroubleFor(milliseconds + 30 * MINUTE);
  world.time.runAfter(milliseconds, () => {
    marketplace.isLimitingListings = false;
  });
}

function closeServer(world: SimulatedWorld): void {
  const milliseconds = world.random.between(10 * MINUTE, 70 * MINUTE);
  world.log?.(`the server is away for ${milliseconds / 1000} s`);
  world.line.isServerAway = true;
  // Selvio is started anew meanwhile, as at the beginning of the seller's day.
  world.pcs[0]?.planInterruption({
    interruption: PcInterruption.CRASH,
    action: 'registerDeviceContact',
    isActionDone: false,
  });
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    world.line.isServerAway = false;
  });
}

function closeMarketplace(world: SimulatedWorld): void {
  const marketplace = world.random.pick([...world.marketplaces.values()]);
  const milliseconds = world.random.between(10 * MINUTE, 70 * MINUTE);
  world.log?.(`${marketplace.platformCode} is closed for ${milliseconds / 1000} s`);
  marketplace.isClosed = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    marketplace.isClosed = false;
  });
}

function slowDownLine(world: SimulatedWorld): void {
  const milliseconds = world.random.between(MINUTE, 10 * MINUTE);
  world.log?.(`every answer comes too late for ${milliseconds / 1000} s`);
  world.line.isSlow = true;
  world.expectTroubleFor(milliseconds);
  world.time.runAfter(milliseconds, () => {
    world.line.isSlow = false;
  });
}
