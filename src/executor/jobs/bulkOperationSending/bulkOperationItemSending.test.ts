import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { BulkOperationItemSending } from './bulkOperationItemSending.ts';
import { BulkOperationKind } from './bulkOperationKind.ts';
import {
  BulkOperationItemSendingAnswerKind as Answer,
  type BulkOperationItemSendingAnswer,
  type BulkOperationItemToSend,
  PendingBulkOperationItemsReadingKind,
  type ProductPriceReading,
  ProductPriceReadingKind,
  type RunningBulkOperation,
} from './bulkOperationSendingPolicy.ts';

const operation = (
  bulkOperationId: string,
  changes: Partial<RunningBulkOperation> = {},
): RunningBulkOperation => ({
  bulkOperationId,
  operationKind: BulkOperationKind.SET_PRICE,
  pendingItemCount: 2,
  areItemsSentOneByOne: true,
  isHeldForResumeAnswer: false,
  ...changes,
});

const hundredYenMore = {
  base_price_change: {
    kind: 'ADJUST',
    adjustment: { kind: 'YEN', adjustment_value: '100' },
  },
  platform_price_changes: {},
  price_rounding_unit_yen: 1,
};

const priceOf = (basePrice: number): ProductPriceReading => ({
  kind: ProductPriceReadingKind.READ,
  productPriceFacts: { basePrice, variations: [], listingSwitches: [] },
});

/** Each operation has the items "a" and "b" of its id. Delays pass at once and are noted. */
function openSending({
  answers = {},
  operationKind = BulkOperationKind.SET_PRICE,
  operationParameters = hundredYenMore,
  prices = [],
  running = [operation('1')],
}: {
  /** By item, one for each sending. Later sendings succeed. */
  answers?: Record<string, (BulkOperationItemSendingAnswer | Error)[]>;
  operationKind?: BulkOperationKind;
  operationParameters?: Record<string, unknown>;
  /** One for each reading. Later readings find 1000 yen. */
  prices?: ProductPriceReading[];
  running?: readonly RunningBulkOperation[];
} = {}) {
  const world = { isServerReached: true, now: new Date(0), running, tick: () => {} };
  const steps: (string | number)[] = [];
  const items: BulkOperationItemToSend[] = [];
  const progress: boolean[] = [];
  const failures: unknown[] = [];
  const sending = new BulkOperationItemSending(
    {
      bulkOperationProgressServer: {
        readRunningBulkOperations: async () =>
          world.isServerReached
            ? { isRead: true, runningBulkOperations: world.running }
            : { isRead: false },
        readPendingBulkOperationItems: async (id) => ({
          kind: PendingBulkOperationItemsReadingKind.READ,
          isFinished: false,
          operationKind,
          operationParameters,
          pendingItems: ['a', 'b'].map((item) => ({
            bulkOperationItemId: id + item,
            productId: item,
          })),
        }),
      },
      bulkOperationItemSendingServer: {
        sendBulkOperationItem: async (item) => {
          items.push(item);
          steps.push(item.bulkOperationItemId);
          const answer = answers[item.bulkOperationItemId]?.shift() ?? { kind: Answer.SENT };
          if (answer instanceof Error) throw answer;
          return answer;
        },
      },
      clock: { now: () => world.now },
      productPriceReading: { readProductPrices: async () => prices.shift() ?? priceOf(1000) },
      bulkOperationProgressReports: {
        reportBulkOperationInProgress: (isInProgress) => progress.push(isInProgress),
      },
      planningTimer: {
        repeatEvery: (_milliseconds, action) => {
          world.tick = action;
          return () => {
            world.tick = () => {};
          };
        },
      },
      delayTimer: {
        runAfter: (milliseconds, run) => {
          steps.push(milliseconds);
          run();
          return () => {};
        },
      },
      jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
      newPrices: { receiveNewPrices: () => steps.push('confirm') },
    },
    'device',
  );
  return {
    failures,
    items,
    progress,
    sending,
    world,
    /** Gives what the round did. */
    async round() {
      steps.length = 0;
      world.tick();
      await pendingSteps();
      return [...steps];
    },
    async start() {
      sending.startSending();
      await pendingSteps();
      return [...steps];
    },
  };
}

test('items go out a second apart, also from one operation to the next', async () => {
  const { items, progress, start } = openSending({
    running: [
      operation('1'),
      operation('2', { isHeldForResumeAnswer: true }),
      operation('3', { areItemsSentOneByOne: false }),
      operation('4', { pendingItemCount: 0 }),
      operation('5'),
    ],
  });
  const sent = ['1a', 'confirm', 1000, '1b', 'confirm', 1000, '5a', 'confirm', 1000, '5b'];
  expect(await start()).toEqual([...sent, 'confirm']);
  expect(progress).toEqual([true]);
  expect(items[0]).toMatchObject({
    deviceId: 'device',
    priceChange: { readPrices: { basePrice: 1000 }, newPrices: { basePrice: 1100 } },
  });
});

test.each([
  { answer: { kind: Answer.SKIPPED }, sentItems: ['1a', '1b', '2a', '2b'] },
  { answer: { kind: Answer.BULK_OPERATION_ENDED }, sentItems: ['1a', '2a', '2b'] },
  { answer: { kind: Answer.HELD_FOR_RESUME_ANSWER }, sentItems: ['1a', '2a', '2b'] },
  { answer: { kind: Answer.NOT_DELIVERED }, sentItems: ['1a'] },
] as const)('after $answer.kind the round sends $sentItems', async ({ answer, sentItems }) => {
  const running = [operation('1'), operation('2')];
  const { items, round, start } = openSending({ answers: { '1a': [answer] }, running });
  await start();
  expect(items.map((item) => item.bulkOperationItemId)).toEqual(sentItems);
  expect(await round()).toContain('1a');
});

test('an operation with a refused item is left alone, and no longer told to be in progress', async () => {
  const refusal = { kind: Answer.REFUSED, errorNumber: 'E-BULK-302' } as const;
  const { failures, progress, round, start } = openSending({ answers: { '1a': [refusal] } });
  await start();
  expect(failures).toMatchObject([
    { errorNumber: 'E-JOB-150', messageValues: { serverErrorNumber: 'E-BULK-302' } },
  ]);
  expect(progress).toEqual([true, false]);
  expect(await round()).toEqual([]);
});

test('parameters that nobody can read stop their operation before its first item', async () => {
  const { failures, start } = openSending({ operationParameters: {} });
  expect(await start()).toEqual([]);
  expect(failures).toMatchObject([{ errorNumber: 'E-JOB-151' }]);
});

test('an item whose sending breaks holds up neither the others nor who quits, and is tried again', async () => {
  const broken = new Error('broken');
  const { failures, progress, round, start, world } = openSending({
    answers: { '1a': [broken, broken] },
    operationKind: BulkOperationKind.TRASH,
  });
  expect(await start()).toEqual(['1a', 1000, '1b', 'confirm']);
  expect(failures).toEqual([broken]);
  world.running = [operation('1', { pendingItemCount: 1 })];
  expect(await round()).not.toContain('1a');
  expect(progress).toEqual([true, false]);

  world.now = new Date(60_000);
  expect(await round()).toContain('1a');
  world.now = new Date(2 * 60_000);
  expect(await round()).not.toContain('1a');
  world.now = new Date(3 * 60_000);
  expect(await round()).toContain('1a');
  expect(failures).toHaveLength(2);
});

test('another PC that took over stops this one until it is started again', async () => {
  const { progress, round, start } = openSending({
    answers: { '1a': [{ kind: Answer.NOT_OPERATING_DEVICE }] },
  });
  expect(await start()).toEqual(['1a']);
  expect(progress).toEqual([true, false]);
  expect(await round()).toEqual([]);
  expect(await start()).toContain('1b');
});

test('a refusal from before a new start does not end it', async () => {
  const { round, sending, start } = openSending({
    answers: { '1a': [{ kind: Answer.NOT_OPERATING_DEVICE }] },
  });
  sending.startSending();
  // The seller gives the work back to this PC while the answer is on its way.
  await start();
  expect(await round()).toContain('1a');
});

test('a server that is not reached changes nothing about the progress', async () => {
  const { progress, round, sending, start, world } = openSending({ running: [] });
  await start();
  expect(progress).toEqual([]);
  world.running = [operation('1')];
  await round();
  world.isServerReached = false;
  await round();
  expect(progress).toEqual([true]);
  sending.stopSending();
  expect(progress).toEqual([true, false]);
});

const changed = { kind: Answer.PRICES_CHANGED_SINCE_READ } as const;

test('a price that changed meanwhile is read and worked out again', async () => {
  const { failures, items, start } = openSending({
    answers: { '1a': [changed, changed] },
    prices: [priceOf(1000), priceOf(2000), priceOf(3000)],
  });
  expect(await start()).toEqual(['1a', '1a', '1a', 'confirm', 1000, '1b', 'confirm']);
  expect(items.map((item) => item.priceChange?.newPrices.basePrice)).toEqual([
    1100, 2100, 3100, 1100,
  ]);
  expect(failures).toEqual([]);
});

test('a price that keeps changing waits for the next round', async () => {
  const { failures, round, start } = openSending({
    answers: { '1a': [changed, changed, changed] },
  });
  expect(await start()).toEqual(['1a', '1a', '1a', 1000, '1b', 'confirm']);
  expect(failures).toMatchObject([
    { errorNumber: 'E-JOB-154', messageValues: { attemptCount: 3 } },
  ]);
  expect(await round()).toContain('1a');
});

test('a product that is gone is left to the server, one that is not read ends the round', async () => {
  const { items, start } = openSending({
    prices: [{ kind: ProductPriceReadingKind.ABSENT }, { kind: ProductPriceReadingKind.NOT_READ }],
  });
  await start();
  expect(items).toEqual([{ bulkOperationItemId: '1a', deviceId: 'device' }]);
});
