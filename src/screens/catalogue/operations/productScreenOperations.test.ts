import { expect, test } from 'vitest';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  listingSettingEditScreenOperationOf,
  productOrganizationScreenOperationOf,
} from './productScreenOperations.ts';
import { ScreenOperation } from './screenOperation.ts';

test('an edit is named by what it carries, also where that is empty', () => {
  const autoRelistChoice = AutoRelistChoice.INHERIT;
  expect([
    listingSettingEditScreenOperationOf({ autoRelistChoice, selectedProductImageIds: [1] }),
    listingSettingEditScreenOperationOf({ selectedProductImageIds: [] }),
    listingSettingEditScreenOperationOf({ titleOverride: null }),
    productOrganizationScreenOperationOf({ isPinned: false }),
    productOrganizationScreenOperationOf({ memo: '' }),
    productOrganizationScreenOperationOf({ variationOrder: [2, 1] }),
  ]).toEqual([
    ScreenOperation.CHANGE_AUTO_RELIST,
    ScreenOperation.SAVE_PLATFORM_IMAGES,
    ScreenOperation.SAVE_PLATFORM_CONTENT_OVERRIDES,
    ScreenOperation.CHANGE_PIN,
    ScreenOperation.SAVE_MEMO,
    ScreenOperation.CHANGE_VARIATION_ORDER,
  ]);
});
