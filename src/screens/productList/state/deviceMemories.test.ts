import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import {
  createDuplicateProductPairHidingMemory,
  HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME,
} from './duplicatePairHidingMemory.ts';
import {
  createPlatformPriceDisplayMemory,
  PLATFORM_PRICE_DISPLAY_STORAGE_NAME,
} from './platformPriceDisplayMemory.ts';
import { createProductListStateMemory } from './productListStateMemory.ts';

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

test('the list stands where it was when its page was dropped, unless an update changed what is kept', () => {
  const storage = newMemoryStorage();
  const state = { ...INITIAL_PRODUCT_LIST_SCREEN_STATE, tab: ProductListTab.ON_SALE, offset: 50 };
  createProductListStateMemory(storage).remember(state);
  expect(createProductListStateMemory(storage).recall()).toEqual(state);
  createProductListStateMemory(storage).remember({ ...state, tab: 'SOLD' as ProductListTab });
  expect(createProductListStateMemory(storage).recall()).toBe(INITIAL_PRODUCT_LIST_SCREEN_STATE);
});

test('a full or closed storage harms nothing', () => {
  createProductListStateMemory(newMemoryStorage(0)).remember(INITIAL_PRODUCT_LIST_SCREEN_STATE);
  const memory = createPlatformPriceDisplayMemory(newMemoryStorage(0));
  memory.remember(true);
  expect(memory.recall()).toBe(false);
  createDuplicateProductPairHidingMemory(newMemoryStorage(0)).hide('1-2');
});
