import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import {
  createDuplicateProductPairHidingMemory,
  HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME,
} from './duplicatePairHidingMemory.ts';
import {
  createPlatformPriceDisplayMemory,
  PLATFORM_PRICE_DISPLAY_STORAGE_NAME,
} from './platformPriceDisplayMemory.ts';

test.each(['{', '{"12-57":true}', '["12-57",3]'])(
  'hidden pairs stored as %s are forgotten, and the next one is kept',
  (stored) => {
    const storage = newMemoryStorage();
    storage.setItem(HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME, stored);
    const memory = createDuplicateProductPairHidingMemory(storage);
    expect([...memory.recall()]).toEqual([]);
    memory.hide('3-90');
    memory.hide('3-90');
    memory.hide('12-57');
    expect(storage.getItem(HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME)).toBe('["3-90","12-57"]');
    memory.restoreAll();
    expect([...memory.recall()]).toEqual([]);
  },
);

test('prices of marketplaces are shown only when the seller said so', () => {
  const storage = newMemoryStorage();
  const memory = createPlatformPriceDisplayMemory(storage);
  storage.setItem(PLATFORM_PRICE_DISPLAY_STORAGE_NAME, 'true');
  expect(memory.recall()).toBe(false);
  memory.remember(true);
  expect(memory.recall()).toBe(true);
});

test('a full or closed storage harms nothing', () => {
  const memory = createPlatformPriceDisplayMemory(newMemoryStorage(0));
  memory.remember(true);
  expect(memory.recall()).toBe(false);
  createDuplicateProductPairHidingMemory(newMemoryStorage(0)).hide('1-2');
});
