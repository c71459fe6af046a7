import { expect, test } from 'vitest';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import {
  AllocationMove,
  addableAllocationLinesOf,
  allocationEditingLinesOf,
  decideDetailedAllocationSave,
  isListingElsewhere,
  listingSwitchesOutsidePriorityOrderOf,
  moveAllocationLine,
} from '#screens/productFields/detailedAllocation.ts';
import {
  addedVariationSwitchChoicesOf,
  addedVariationSwitchNoteOf,
  decideVariationToAdd,
} from './variationAddition.ts';
import { variationDeletionConfirmationOf } from './variationDeletion.ts';

const platforms = ['SHOPS', 'RAKUMA', 'MERCARI', 'OLD'].map((platformCode, displayOrder) => ({
  platformCode,
  platformName: platformCode.toLowerCase(),
  displayOrder,
}));

const form = {
  nameText: ' 緑 ',
  stockText: '1',
  skuText: '',
  janText: ' ',
  variationPriceText: '',
};

test.each([
  [{}, { name: '緑', stock: 1, variationPrice: null, skuCode: null, janCode: null }],
  [
    { stockText: '１，０００', variationPriceText: ' ￥1,200' },
    { stock: 1000, variationPrice: 1200 },
  ],
  [
    { stockText: '0', variationPriceText: '¥' },
    { stock: 0, variationPrice: null },
  ],
  [{ nameText: ' ' }, 'E-SCREEN-556'],
  [{ nameText: 'Ｓ' }, 'E-SCREEN-559'],
  [{ stockText: '1,0000' }, 'E-SCREEN-557'],
  [{ variationPriceText: '2147483648' }, 'E-SCREEN-558'],
])('a variation to add with %j', (change, expected) => {
  const choices = [{ listingSettingId: 1, isOn: false, pagePrice: null }];
  const decision = decideVariationToAdd({ ...form, ...change }, choices, ['s ', null]);
  expect(decision).toMatchObject(
    typeof expected === 'string'
      ? { isSendable: false, errorDescription: { number: expected } }
      : {
          variationToAdd: {
            ...expected,
            chosenListingSwitches: [{ listingSettingId: 1, isOn: false }],
            platformPrices: [],
          },
        },
  );
});

test('a variation of another price joins a page at the price that stands there', () => {
  const choice = {
    listingSettingId: 2,
    platformCode: 'SHOPS',
    platformName: 'shops',
    isOn: true,
    isAddedToUnendedPage: true,
    pagePrice: 5900,
  };
  const dearer = { ...form, variationPriceText: '6000' };
  expect(decideVariationToAdd(dearer, [choice], [])).toMatchObject({
    variationToAdd: {
      variationPrice: 6000,
      platformPrices: [{ listingSettingId: 2, price: 5900 }],
    },
  });
  expect(addedVariationSwitchNoteOf(choice, dearer)).toContain('¥5,900');
  expect(addedVariationSwitchNoteOf(choice, form)).not.toContain('¥');
});

test('a new variation is offered to accounts in use, and told where it joins a page', () => {
  const settings = ['MERCARI', 'SHOPS', 'OLD'].map((platformCode, listingSettingId) => ({
    listingSettingId,
    platformCode,
    isPlatformAccountReleased: platformCode === 'OLD',
    platformHasVariants: platformCode === 'SHOPS',
    hasUnendedPage: true,
    priceOfAll: 1000,
  }));
  const initialValues = settings.map((setting) => ({ ...setting, isOn: true }));
  expect(addedVariationSwitchChoicesOf(initialValues, settings, platforms, true)).toMatchObject([
    { platformName: 'shops', isAddedToUnendedPage: true, pagePrice: 1000 },
    { platformName: 'mercari', isAddedToUnendedPage: false, pagePrice: null },
  ]);
});

test('a variation without a name is still named in the question', () => {
  const titleOf = (name: string | null, stage: CountConfirmationStage) =>
    variationDeletionConfirmationOf({ name }, { stage, count: 2 }, 'メルカリShops', false).title;
  expect(titleOf(null, CountConfirmationStage.NOT_CONFIRMED)).toBe('この種類を削除します');
  expect(titleOf('赤', CountConfirmationStage.NOT_CONFIRMED)).toBe('種類「赤」を削除します');
  expect(titleOf('赤', CountConfirmationStage.COUNT_CHANGED)).toBe(
    '削除されるメルカリShopsの商品の数が変わりました',
  );
});

const listingSwitches = platforms.map(({ platformCode }, listingSwitchId) => ({
  listingSwitchId,
  platformCode,
  isOn: platformCode !== 'MERCARI',
  platformHasQuantity: platformCode === 'SHOPS',
  isPlatformAccountReleased: platformCode === 'OLD',
  isPageKept: false,
}));

test('an allocation is arranged among the marketplaces in use', () => {
  const allocation = {
    isEnabled: true,
    priorityOrder: [3, 0].map((listingSwitchId) => ({ listingSwitchId, enteredQuantity: 2 })),
  };
  const lines = allocationEditingLinesOf(allocation, listingSwitches, platforms);
  expect(lines).toMatchObject([{ platformName: 'shops', enteredText: '2' }]);
  const addable = addableAllocationLinesOf(lines, listingSwitches, platforms);
  expect(addable).toMatchObject([
    { platformName: 'rakuma', enteredText: '1' },
    { platformName: 'mercari', enteredText: '1' },
  ]);
  const all = [...lines, ...addable];
  const idsAfter = (id: number, move: AllocationMove) =>
    moveAllocationLine(all, id, move).map((line) => line.listingSwitchId);
  expect(idsAfter(2, AllocationMove.UPWARD)).toEqual([0, 2, 1]);
  expect(idsAfter(0, AllocationMove.UPWARD)).toEqual([0, 1, 2]);
  expect(idsAfter(2, AllocationMove.DOWNWARD)).toEqual([0, 1, 2]);

  const outsideOf = (isEnabled: boolean) =>
    listingSwitchesOutsidePriorityOrderOf({ ...allocation, isEnabled }, listingSwitches, platforms);
  expect(outsideOf(true)).toEqual([{ listingSwitchId: 1, platformName: 'rakuma' }]);
  expect(outsideOf(false)).toEqual([]);
});

test.each([
  { title: 'less for the first one', entered: [1], isListing: false },
  { title: 'a second one without a piece left', entered: [2, 1], isListing: false },
  { title: 'a second one with a piece left', entered: [1, 1], isListing: true },
  { title: 'a second one that is to get none', entered: [1, 0], isListing: false },
  { title: 'no order any more', entered: null, isListing: true },
  { title: 'more pieces', entered: [2, 1], stock: 3, isListing: true },
])('two pieces that one marketplace has had, then $title', ({ entered, isListing, stock = 2 }) => {
  const allocationOf = (quantities: readonly number[] | null) => ({
    isEnabled: quantities !== null,
    priorityOrder: (quantities ?? []).map((enteredQuantity, listingSwitchId) => ({
      listingSwitchId,
      enteredQuantity,
    })),
  });
  const stockOf = (quantities: readonly number[] | null, pieces: number) => ({
    stock: pieces,
    apparentStockQuantity: null,
    detailedAllocation: allocationOf(quantities),
  });
  const before = stockOf([2], 2);
  expect(isListingElsewhere(listingSwitches, before, stockOf(entered, stock))).toBe(isListing);
});

test.each([
  [['２', '0'], { priorityOrder: [{ enteredQuantity: 2 }, { enteredQuantity: 0 }] }],
  [['1.5', '2'], { listingSwitchId: 0, errorDescription: { number: 'E-SCREEN-554' } }],
  [['2147483648'], { errorDescription: { number: 'E-SCREEN-554' } }],
  [['9', '2'], { listingSwitchId: 1, errorDescription: { number: 'E-SCREEN-555' } }],
  [[], { kind: 'BLOCKED' }],
])('the quantities %j', (texts, decision) => {
  const lines = texts.map((enteredText, listingSwitchId) => ({ listingSwitchId, enteredText }));
  expect(decideDetailedAllocationSave(lines, listingSwitches)).toMatchObject(decision);
});
