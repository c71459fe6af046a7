import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import { ListingExclusionReason } from '#screens/catalogue/product/productAnswerEnums.ts';
import type {
  ListingPage,
  ListingSetting,
  ListingSwitch,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import {
  ProductContentField,
  type VariationContentField,
} from '#screens/productFields/productContentCheck.ts';
import { decideApparentStockChange } from '#screens/productFields/variationLines.ts';
import { decideVariationTextCommit } from '#screens/productFields/variationTextFields.ts';
import {
  destinationStatusTextOf,
  PageUnit,
  pageCountNoteOf,
  pageUnitNoticesOf,
  variationsToListOf,
} from './pageUnits.ts';
import { sampleVariedProductOf } from './sampleVariedProduct.ts';
import {
  keptPageNoteOf,
  releasedAccountNoteOf,
  StockRestorationAnswer,
  stockRestorationChoicesOf,
  stockRestorationSendingOf,
  stockRestoredExclusionLinesOf,
} from './stockRestorationAnswer.ts';
import {
  isVariationImageSelectionOffered,
  productPageImageNoticesOf,
  variationImageUnusedTextOf,
} from './variationPhotos.ts';
import { variationTextSendingNotesOf } from './variationTextSendingNotes.ts';

const twoVariations = sampleVariedProductOf([{ name: '赤' }, { name: '青', stock: 3 }]);

function withSetting(
  product: ProductDetail,
  platformCode: string,
  change: Partial<ListingSetting>,
): ProductDetail {
  return {
    ...product,
    listingSettings: product.listingSettings.map((setting) =>
      setting.platformCode === platformCode ? { ...setting, ...change } : setting,
    ),
  };
}

/** Of the first variation on Mercari. */
function withSwitch(product: ProductDetail, change: Partial<ListingSwitch>): ProductDetail {
  const [first, ...others] = product.listingSettings[0]?.listingSwitches ?? [];
  return withSetting(product, 'MERCARI', {
    listingSwitches: first ? [{ ...first, ...change }, ...others] : [],
  });
}

const awaitingStock = { isListingCandidate: false, isAwaitingStock: true, isNeverListed: false };
const allOff = withSetting(twoVariations, 'MERCARI', { listingSwitches: [] });
const allocatedTo = (priorityOrder: { listingSwitchId: number; enteredQuantity: number }[]) =>
  sampleVariedProductOf([{ detailedAllocation: { isEnabled: true, priorityOrder } }, {}]);

test.each([
  ['both', twoVariations, [1, 2]],
  ['not without stock', sampleVariedProductOf([{ stock: 0 }, {}]), [2]],
  ['not when off beside one that is on', withSwitch(twoVariations, { isOn: false }), [2]],
  ['all before any is on', allOff, [1, 2]],
  [
    'not while it waits for stock',
    withSwitch(twoVariations, { switchListingState: awaitingStock }),
    [2],
  ],
  ['not outside the allocation', allocatedTo([{ listingSwitchId: 21, enteredQuantity: 1 }]), [2]],
  ['not with an allocated 0', allocatedTo([{ listingSwitchId: 11, enteredQuantity: 0 }]), [2]],
  ['with an allocated 1', allocatedTo([{ listingSwitchId: 11, enteredQuantity: 1 }]), [1, 2]],
])('a listing carries %s', (_, product, variationIds) => {
  const listed = variationsToListOf(product, 'MERCARI').map((one) => one.variationId);
  expect(listed).toEqual(variationIds);
});

test('a destination tells how many pages or variations it gets', () => {
  const pageCountNote = pageCountNoteOf(PageUnit.PRODUCT, twoVariations, 'MERCARI_SHOPS');
  const status = { statusText: '未出品', pageCountNote, isChecked: true, isStatusLabel: true };
  expect(destinationStatusTextOf(status)).toBe('未出品・1 件に 2 種類');
  expect(destinationStatusTextOf({ ...status, statusText: null })).toBe('1 件に 2 種類');
  expect(destinationStatusTextOf({ ...status, isChecked: false })).toBe('未出品');
  const soldOut = sampleVariedProductOf([{ stock: 0 }, { stock: 0 }]);
  expect(pageCountNoteOf(PageUnit.VARIATION, soldOut, 'MERCARI')).toBe('在庫がありません');
  const oneLeftButOff = withSwitch(sampleVariedProductOf([{}, { stock: 0 }]), { isOn: false });
  expect(pageCountNoteOf(PageUnit.VARIATION, oneLeftButOff, 'MERCARI')).toBeNull();
  expect(pageCountNoteOf(PageUnit.VARIATION, sampleVariedProductOf([{}]), 'MERCARI')).toBeNull();
});

test('what waits to be listed is not told as on sale', () => {
  const product = sampleVariedProductOf([{}, {}, {}, {}]);
  const pageOf = (variationId: number, state = PageState.OPEN) =>
    ({ state, listedVariations: [{ variationId, isRemoved: false }] }) as unknown as ListingPage; // no more is read
  const listingPages = [pageOf(1), pageOf(2), pageOf(3, PageState.ENDED)];
  const listed = withSetting(product, 'MERCARI', { listingPages });
  expect(pageCountNoteOf(PageUnit.VARIATION, listed, 'MERCARI')).toBe(
    '種類ごとに 2 件・出品待ち 2 件',
  );
  const leftOut = { isListingCandidate: true, isAwaitingStock: false, isNeverListed: false };
  const switches = listed.listingSettings[0]?.listingSwitches ?? [];
  const listingSwitches = switches.map((one) => ({
    ...one,
    ...(one.variationId === 3 && { switchListingState: leftOut }),
  }));
  expect(
    pageCountNoteOf(
      PageUnit.VARIATION,
      withSetting(listed, 'MERCARI', { listingSwitches }),
      'MERCARI',
    ),
  ).toBe('種類ごとに 2 件・出品待ち 1 件');
});

test('only marketplaces with an account are named', () => {
  const released = withSetting(twoVariations, 'MERCARI', {
    releaseCause: 'any' as ListingSetting['releaseCause'],
  });
  expect(
    pageUnitNoticesOf(released).map(({ pageUnit, platforms }) => [pageUnit, platforms.length]),
  ).toEqual([
    [PageUnit.VARIATION, 1],
    [PageUnit.PRODUCT, 1],
  ]);
});

test('a variation has photos of its own where some marketplace can show them', () => {
  const onShopsOnly = {
    ...twoVariations,
    listingSettings: twoVariations.listingSettings.filter(
      (one) => one.platformCode === 'MERCARI_SHOPS',
    ),
  };
  expect(isVariationImageSelectionOffered(twoVariations)).toBe(true);
  expect(isVariationImageSelectionOffered(onShopsOnly)).toBe(false);
  expect(variationImageUnusedTextOf(onShopsOnly)).toBe(
    'メルカリShopsは種類ごとの写真を持てません。',
  );
  const unread = sampleVariedProductOf([
    { selectedProductImageIds: undefined },
    { selectedProductImageIds: undefined },
  ]);
  expect(isVariationImageSelectionOffered(unread)).toBe(false);
});

test.each([
  [[1, 3], '「送る写真」で選んだ写真（2 枚）'],
  [[99], '商品の写真（3 枚）'],
])('a page for all variations gets the photos %j', (selectedProductImageIds, photos) => {
  const product = withSetting(twoVariations, 'MERCARI_SHOPS', { selectedProductImageIds });
  expect(productPageImageNoticesOf(product)).toMatchObject([
    { text: `メルカリShopsは種類ごとの写真を持てないため、${photos}を送ります。` },
  ]);
});

test('texts that a marketplace does not get are told', () => {
  const openPage = {
    state: PageState.OPEN,
    itemsNotReflectedOnOpenPage: [ContentItem.TITLE, ContentItem.SKU_CODE],
  };
  const listingPages = [openPage] as unknown as ListingSetting['listingPages']; // no more is read
  expect(
    variationTextSendingNotesOf(withSetting(twoVariations, 'MERCARI', { listingPages })),
  ).toEqual([
    '種類名は、メルカリの出品中のページには反映されません。',
    'SKU は、ラクマには送られません。',
    'SKU は、メルカリの出品中のページには反映されません。',
  ]);
});

const { VARIATION_NAME, SKU_CODE, JAN_CODE } = ProductContentField;

test.each<readonly [VariationContentField, string | null, string, object]>([
  [VARIATION_NAME, '赤', '赤 ', { kind: 'UNCHANGED' }],
  [VARIATION_NAME, null, '  ', { kind: 'UNCHANGED' }],
  [VARIATION_NAME, 'Ｔシャツ', 'Ｔシャツ', { kind: 'UNCHANGED' }], // another variation has it, too
  [VARIATION_NAME, '赤', 'ｔシャツ ', { errorDescription: { number: 'E-SCREEN-461' } }],
  [VARIATION_NAME, '赤', '', { errorDescription: { number: 'E-SCREEN-451' } }],
  [VARIATION_NAME, '赤', '𩸽'.repeat(65), { errorDescription: { number: 'E-SCREEN-454' } }],
  [VARIATION_NAME, '赤', '𩸽'.repeat(64), { kind: 'COMMIT' }],
  [SKU_CODE, 'A-1', ' ', { kind: 'COMMIT', textToSend: null }],
  [SKU_CODE, null, 'Tシャツ', { kind: 'COMMIT', textToSend: 'Tシャツ' }],
  [JAN_CODE, null, '4'.repeat(33), { errorDescription: { number: 'E-SCREEN-456' } }],
])('the %s %j left as %j', (field, readText, enteredText, decision) => {
  expect(
    decideVariationTextCommit({
      field,
      variationId: 1,
      readText,
      enteredText,
      variationCount: 2,
      otherVariationNames: ['Tシャツ', null],
      isLeavingWindow: false,
    }),
  ).toMatchObject(decision);
});

test.each([
  ['１，２００', { apparentStockQuantity: 1200 }],
  [' ', { apparentStockQuantity: null }],
  ['3', { kind: 'UNCHANGED' }],
  ['1,20', { errorDescription: { number: 'E-SCREEN-551' } }],
  ['0', { errorDescription: { number: 'E-SCREEN-552' } }],
  ['2147483648', { errorDescription: { number: 'E-SCREEN-553' } }],
])('an apparent stock of 3 left as %j', (enteredText, decision) => {
  const field = { readApparentStockQuantity: 3, enteredText, isLeavingWindow: false };
  expect(decideApparentStockChange(field)).toMatchObject(decision);
});

test('stock that comes back is listed only where it is on, allowed and chosen', () => {
  const platforms = ['ラクマ', 'メルカリ', 'Yahoo!フリマ'].map((platformName, index) => ({
    platformCode: `P${index}`,
    platformName,
    displayOrder: index,
  }));
  const switchOf = (listingSwitchId: number, isOn = true, isPlatformAccountReleased = false) => ({
    listingSwitchId,
    platformCode: `P${listingSwitchId}`,
    isOn,
    isPlatformAccountReleased,
    platformHasQuantity: false,
    isPageKept: listingSwitchId !== 0,
  });
  const choices = stockRestorationChoicesOf(
    [switchOf(2, true, true), switchOf(1), switchOf(0), switchOf(3, false)],
    platforms,
  );
  const sendingOf = (answer: StockRestorationAnswer, ids: readonly number[]) =>
    stockRestorationSendingOf(
      { answer, stockAfter: 2, chosenListingSwitchIds: new Set(ids) },
      choices,
    );
  expect(releasedAccountNoteOf(choices)).toBe(
    'Yahoo!フリマ: 解除したアカウントのフリマは再出品できません',
  );
  expect(keptPageNoteOf(choices)).toMatch(/^メルカリ: 出品が残っているため/);
  expect(sendingOf(StockRestorationAnswer.LIST_ON_CHOSEN_PLATFORMS, [1, 2, 0])).toEqual({
    isAllowed: true,
    stockRestoration: { stockBefore: 0, stockAfter: 2, listingSwitchIdsToList: [0, 1] },
  });
  expect(sendingOf(StockRestorationAnswer.LIST_ON_CHOSEN_PLATFORMS, [2]).isAllowed).toBe(false);
  expect(sendingOf(StockRestorationAnswer.RESTORE_STOCK_ONLY, [1])).toMatchObject({
    stockRestoration: { listingSwitchIdsToList: [] },
  });
  const excludedListingSwitches = [
    {
      listingSwitchId: 1,
      exclusionReason: ListingExclusionReason.LISTING_TASK_CANNOT_EXIST,
      unmetExistenceConditions: [
        UnmetExistenceCondition.OUT_OF_STOCK,
        UnmetExistenceCondition.SWITCH_OFF,
      ],
    },
    {
      listingSwitchId: 9,
      exclusionReason: ListingExclusionReason.ALREADY_ON_SALE,
      unmetExistenceConditions: [],
    },
  ];
  expect(stockRestoredExclusionLinesOf({ excludedListingSwitches }, choices)).toEqual([
    'メルカリ: 在庫が 0 です。出品スイッチが OFF です。',
    '出品スイッチ 9: すでに出品中です。',
  ]);
});
