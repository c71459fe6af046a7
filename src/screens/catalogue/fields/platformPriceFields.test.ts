import { expect, test } from 'vitest';
import {
  decideClearablePriceCommit,
  decidePlatformPriceFields,
  platformPriceFieldsOf,
  removedPlatformPriceNoticesOf,
} from './platformPriceFields.ts';

test.each([
  [null, '　', false, { kind: 'UNCHANGED' }],
  [1500, '', false, { kind: 'CLEAR' }],
  [1500, '', true, { kind: 'AWAIT_RETURN_TO_WINDOW' }],
  [1500, '￥1,500', false, { kind: 'UNCHANGED' }],
  [null, '0', false, { kind: 'COMMIT', price: 0 }],
  [null, '-1', false, { kind: 'REFUSED_INPUT', errorDescription: { number: 'E-SCREEN-261' } }],
])(
  'over %s, 「%s」 (leaving the window: %s)',
  (readPrice, enteredText, isLeavingWindow, commit) => {
    expect(decideClearablePriceCommit({ readPrice, enteredText, isLeavingWindow })).toMatchObject(
      commit,
    );
  },
);

test('fields saved together are sent together or not at all', () => {
  const fieldOf = (listingSwitchId: number, readPrice: number | null, enteredText: string) => ({
    listingSwitchId,
    readPrice,
    enteredText,
  });
  const fields = [fieldOf(1, 900, ''), fieldOf(2, 900, '900'), fieldOf(3, null, '950')];
  expect(decidePlatformPriceFields(fields)).toEqual({
    kind: 'COMMIT',
    enteredPlatformPrices: [
      { listingSwitchId: 1, price: null },
      { listingSwitchId: 3, price: 950 },
    ],
  });
  expect(decidePlatformPriceFields([...fields, fieldOf(4, null, '千円')])).toMatchObject({
    kind: 'REFUSED_INPUT',
    refusedFields: [{ listingSwitchId: 4, errorDescription: { number: 'E-SCREEN-261' } }],
  });
});

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ', displayOrder: 2 },
  { platformCode: 'RAKUMA', platformName: 'ラクマ', displayOrder: 1 },
];

test("the price fields of selected marketplaces stand in the seller's order", () => {
  const switchOf = (listingSwitchId: number, platformCode: string, isReleased = false) => ({
    listingSwitchId,
    platformCode,
    variationName: null,
    platformPrice: null,
    isPlatformAccountReleased: isReleased,
  });
  const facts = {
    listingSwitches: [
      switchOf(1, 'MERCARI'),
      switchOf(2, 'GONE'),
      switchOf(3, 'RAKUMA'),
      switchOf(4, 'RAKUMA', true),
    ],
    selectedPlatforms: PLATFORMS,
  };
  const fields = platformPriceFieldsOf({ ...facts, isPlatformPriceEnabled: true });
  expect(fields.map((field) => [field.listingSwitchId, field.platformName])).toEqual([
    [3, 'ラクマ'],
    [1, 'メルカリ'],
  ]);
  expect(platformPriceFieldsOf({ ...facts, isPlatformPriceEnabled: false })).toEqual([]);
});

test('a removed price is told with its difference', () => {
  const removed = { listingSwitchId: 1, platformCode: 'RAKUMA' };
  expect(
    removedPlatformPriceNoticesOf(
      [
        { ...removed, differenceFromOriginPriceYen: -1300 },
        { ...removed, platformCode: 'GONE', differenceFromOriginPriceYen: 0 },
      ],
      PLATFORMS,
    ),
  ).toEqual([
    '選択を外したラクマのフリマ別価格（基準より 1,300 円安い）は、0 円以下になるため消しました',
    '選択を外したフリマのフリマ別価格（基準より 0 円高い）は、0 円以下になるため消しました',
  ]);
});
