import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { BulkOrderIds } from '#screens/server/bulkOperations/bulkOrderIds.ts';

test('an order keeps its id until it has started, or ten minutes have passed and its window is closed', () => {
  let minutes = 0;
  const now = () => minutes * 60_000;
  const storage = newMemoryStorage();
  const ids = new BulkOrderIds(storage, now);
  const first = ids.idOf('5 more in stock');
  expect(ids.idOf('6 more in stock')).not.toBe(first);

  minutes = 9;
  expect(ids.idOf('5 more in stock')).toBe(first);
  minutes = 18;
  const idsAfterRestart = new BulkOrderIds(storage, now);
  expect(idsAfterRestart.idOf('5 more in stock')).toBe(first);

  ids.markStarted('5 more in stock');
  const second = ids.idOf('5 more in stock');
  expect(second).not.toBe(first);
  minutes = 60;
  expect(ids.idOf('5 more in stock', undefined, second)).toBe(second);
  minutes = 70;
  expect(ids.idOf('5 more in stock')).not.toBe(second);
});

test('an order without an answer may have changed products of another one, also before a restart', () => {
  let minutes = 0;
  const now = () => minutes * 60_000;
  const storage = newMemoryStorage();
  const changeOf = (...productIds: number[]) => ({ changeText: '+5', productIds });
  new BulkOrderIds(storage, now).idOf('+5 for 1 and 2', changeOf(1, 2));
  const ids = new BulkOrderIds(storage, now);
  expect(ids.mayHaveStartedInPart('+5 for 1 and 2', changeOf(1, 2))).toBe(false);
  expect(ids.mayHaveStartedInPart('+5 for 2 and 3', changeOf(2, 3))).toBe(true);
  expect(ids.mayHaveStartedInPart('+5 for 2 and 3', changeOf(2, 3))).toBe(false);
  // By now the first order's id is given up, so the server wouldn't know that order again.
  minutes = 15;
  expect(ids.mayHaveStartedInPart('+5 for 1 and 2', changeOf(1, 2))).toBe(true);
  expect(ids.mayHaveStartedInPart('+5 for 1 and 2', changeOf(1, 2))).toBe(false);
});

test('an order keeps its id also where nothing can be stored', () => {
  const ids = new BulkOrderIds(newMemoryStorage(0));
  const first = ids.idOf('5 more in stock');
  expect(ids.idOf('5 more in stock')).toBe(first);
  ids.markStarted('5 more in stock');
  expect(ids.idOf('5 more in stock')).not.toBe(first);
});
