import { expect, test } from 'vitest';
import { type ExecutorPorts, MarketplaceRequestKind } from './executorPorts.ts';
import { findBrokenRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

test('the executor does nothing twice, forgets nothing and leaves nothing sold for sale', async () => {
  expect(await findBrokenRun(startJobExecutor, { from: 1, count: 100 })).toBeNull();
});

/** Each starts shortly before a seed that shows the harm. */
test.each([
  ['notes of listings', 50, forgetting('firstCreationRequestTimes.v1'), /has two listings/],
  ['notes of messages', 300, forgetting('perhapsDoneTasks.v1'), /sent twice|which it is not/],
  ['notes of the other PC', 220, forgetting('operatingDeviceTakeover.v1'), /twice|which it is not/],
  ['sales', 1, seeingNoSales, /is not withdrawn/],
  ['turns', 1, askingTwice, /twice at once/],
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
          ? { ...answer, listings: [] }
          : answer;
      },
    },
  };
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
