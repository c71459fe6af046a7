import { expect, test } from 'vitest';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { type ExecutorPorts, MarketplaceRequestKind } from './executorPorts.ts';
import { findBrokenRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

/** Each shows a fault that was put into the executor on purpose. They come before any others. */
const TELLING_SEEDS = [
  17, 21, 57, 73, 76, 84, 249, 268, 381, 390, 458, 1052478, 4000845, 8003045, 9009096, 12003109,
  20200998,
];

test('the executor does nothing twice, forgets nothing and leaves nothing sold for sale', async () => {
  const telling = TELLING_SEEDS.map((seed) => ({ from: seed, count: 1 }));
  for (const seeds of [...telling, { from: 1, count: 50 }]) {
    expect(await findBrokenRun(startJobExecutor, seeds)).toBeNull();
  }
});

test('no listing waits for ever for a server that does not tell its time', async () => {
  const start = (ports: ExecutorPorts) => startJobExecutor(withoutServerTime(ports));
  expect(await findBrokenRun(start, { from: 10, count: 4 })).toBeNull();
});

/** The number is a seed that showed the harm when it was written down. The search begins there. */
test.each([
  ['notes of listings', 544, forgetting('firstCreationRequestTimes.v1'), /has two listings/],
  [
    'notes of messages',
    278,
    forgetting('perhapsDoneTasks.v1'),
    /sent twice|is WAITING|reported as NOT_SENT/,
  ],
  ['notes of the other PC', 120, forgetting('operatingDeviceTakeover.v1'), /twice|two listings/],
  ['sales', 2, seeingNoSales, /is not withdrawn/],
  ['later pages of sales', 152, losingLaterSales, /is not withdrawn|has counted sale/],
  ['turns', 8, askingTwice, /twice at once/],
  ['doubt about its clock', 209, trustingClock, /still waits|is WAITING/],
  ['a second look at what was sold', 83, seeingNoneAgain, /is back on sale/],
  ['the size of orders', 30, countingOrders, /is not withdrawn/],
  ['new pieces', 136, leavingSoldOut, /can't be bought/],
] as const)(
  'an executor without %s does harm, and it is found',
  async (_left, from, change, harm) => {
    const seeds = { from, count: 5000 };
    const run = await findBrokenRun((ports) => startJobExecutor(change(ports)), seeds);
    expect(run?.broken).toMatch(harm);
  },
);

function forgetting(forgottenName: string) {
  return (ports: ExecutorPorts): ExecutorPorts => ({
    ...ports,
    deviceStorage: {
      ...ports.deviceStorage,
      readStoredValue: async (name) =>
        name === forgottenName ? undefined : ports.deviceStorage.readStoredValue(name),
    },
  });
}

function seeingNoSales(ports: ExecutorPorts): ExecutorPorts {
  return {
    ...ports,
    marketplace: {
      send: async (platformCode, request) => {
        const answer = await ports.marketplace.send(platformCode, request);
        return answer && request.kind === MarketplaceRequestKind.READ_SALES_LIST
          ? { ...answer, salesList: { sales: [], nextAfterCount: null } }
          : answer;
      },
    },
  };
}

/** They count as taken, though the server never gets them. */
function losingLaterSales(ports: ExecutorPorts): ExecutorPorts {
  const { server } = ports;
  return {
    ...ports,
    server: {
      ...server,
      acceptSalesListPage: async (accountId, soldListings, readStartedAt) =>
        readStartedAt === null
          ? server.acceptSalesListPage(accountId, soldListings, readStartedAt)
          : { acceptance: { shouldStopReading: false, stopReason: null, readStartedAt } },
    },
  };
}

function seeingNoneAgain(ports: ExecutorPorts): ExecutorPorts {
  const { server } = ports;
  return {
    ...ports,
    server: {
      ...server,
      reportObservations: (observations) =>
        server.reportObservations(
          observations.filter((one) => one.observationKind !== PageObservationKind.OPEN),
        ),
    },
  };
}

/** Tells the server of each order as one piece, however many were bought. */
function countingOrders(ports: ExecutorPorts): ExecutorPorts {
  const { server } = ports;
  return {
    ...ports,
    server: {
      ...server,
      acceptSalesListPage: (accountId, soldListings, readStartedAt) => {
        const orders = soldListings.map((one) => ({ ...one, quantity: 1 }));
        return server.acceptSalesListPage(accountId, orders, readStartedAt);
      },
    },
  };
}

/** Pages that were sold out stay so. */
function leavingSoldOut(ports: ExecutorPorts): ExecutorPorts {
  const { server } = ports;
  return {
    ...ports,
    server: {
      ...server,
      claimPageSyncs: async (accountId, side) => {
        const claim = await server.claimPageSyncs(accountId, side);
        if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) return claim;
        const claimed = claim.claimed.filter(({ variations }) =>
          variations.every(({ knownQuantity, quantity }) => knownQuantity > 0 || !quantity),
        );
        return { ...claim, claimed };
      },
    },
  };
}

/** A wait is over when the clock says so, though somebody has set it. */
function trustingClock(ports: ExecutorPorts): ExecutorPorts {
  const { clock } = ports;
  const now = () => clock.now();
  return {
    ...ports,
    clock: {
      now,
      nowAfter: now,
      serverNow: () => clock.serverNow(),
      knownServerNow: () => clock.knownServerNow(),
      receiveServerNow: (...times) => clock.receiveServerNow(...times),
    },
  };
}

function withoutServerTime(ports: ExecutorPorts): ExecutorPorts {
  const { server } = ports;
  const confirm = async () => {
    const answer = await server.confirm();
    return answer && { ...answer, receivedAt: null };
  };
  return { ...ports, server: { ...server, confirm } };
}

function askingTwice(ports: ExecutorPorts): ExecutorPorts {
  return {
    ...ports,
    marketplace: {
      send: (platformCode, request) => {
        void ports.marketplace.send(platformCode, { kind: MarketplaceRequestKind.CHECK_LOGIN });
        return ports.marketplace.send(platformCode, request);
      },
    },
  };
}
