import { expect, test } from 'vitest';
import {
  type CommittedPrice,
  CommittedPriceKind,
} from '#screens/catalogue/fields/committedPrice.ts';
import { PriceRangeSide } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import {
  SELLER_SETTINGS_WITHOUT_READING,
  type SellerSettingsReading,
  SellerSettingsReadingKind,
} from '../fields/sellerSettingsReading.ts';
import type { PriceChangeLine } from './priceChangeConfirmation.ts';
import { priceChangeConfirmingStepOf } from './priceChangeConfirmingStep.ts';
import {
  firstLineInputOf,
  lineInputAfterAdjustmentEntered,
  lineInputAfterAdjustmentLeft,
  lineInputAfterPriceEntered,
  priceAdjustmentFormOf,
  readLinePrice,
  shownAdjustmentValueTextOf,
} from './priceChangeLineInput.ts';
import { priceChangeDescriptionOf } from './priceChangeTexts.ts';
import {
  firstWindowStateOf,
  linesOnProduct,
  priceEditOfConfirmation,
  windowStateAfterInput,
  windowStateAfterSavingAnswer,
} from './priceChangeWindowState.ts';
import { SAMPLE_PRICED_PRODUCT, sampleSellerSettingsWith } from './samplePricedProduct.ts';

const { PERCENT, YEN } = PriceAdjustmentKind;

function settingsWith(
  settings: Parameters<typeof sampleSellerSettingsWith>[0],
): SellerSettingsReading {
  return {
    kind: SellerSettingsReadingKind.READ,
    sellerSettings: sampleSellerSettingsWith(settings),
  };
}

const NEW_BASE_PRICE: CommittedPrice = { kind: CommittedPriceKind.BASE_PRICE, basePrice: 1200 };
const NEW_BLUE_PRICE: CommittedPrice = {
  kind: CommittedPriceKind.VARIATION_PRICE,
  variationId: 2,
  price: 1300,
};

function stepOf(
  committedPrice: CommittedPrice,
  sellerSettingsReading: SellerSettingsReading,
  isWindowOpenable = true,
) {
  return priceChangeConfirmingStepOf({
    committedPrice,
    sellerSettingsReading,
    productOnScreen: SAMPLE_PRICED_PRODUCT,
    isWindowOpenable,
  });
}

function platformPriceOf(price: number | null): CommittedPrice {
  return { kind: CommittedPriceKind.PLATFORM_PRICE, listingSwitchId: 31, price };
}

function windowContentsOf(step: ReturnType<typeof stepOf>) {
  if (step.kind !== 'OPEN_WINDOW') throw new Error(`no window but ${step.kind}`);
  return step.windowContents;
}

const NOT_READ: SellerSettingsReading = {
  kind: SellerSettingsReadingKind.NOT_READ,
  notice: { text: '', errorNumber: 'E-SCREEN-101' },
};

test.each([
  ['platform prices are off', NEW_BASE_PRICE, settingsWith({ isPlatformPriceEnabled: false })],
  ['there are no settings', NEW_BASE_PRICE, SELLER_SETTINGS_WITHOUT_READING],
  ['no marketplace has a price of its own', NEW_BLUE_PRICE, settingsWith({})],
  ['a marketplace gives up its own price', platformPriceOf(null), NOT_READ],
])('a price is sent at once where %s', (_, committedPrice, reading) => {
  expect(stepOf(committedPrice, reading).kind).toBe('SEND_WITHOUT_WINDOW');
});

test.each([
  ['with unknown settings', NEW_BASE_PRICE, NOT_READ, true, 'NOT_REACHED', 'E-SCREEN-562'],
  [
    'with an unreadable initial price',
    NEW_BASE_PRICE,
    settingsWith({ initialPriceAdjustment: { kind: YEN, adjustmentValue: '1.5' } }),
    true,
    'NOT_REACHED',
    'E-SCREEN-562',
  ],
  ['whose field is gone', NEW_BASE_PRICE, settingsWith({}), false, 'NOT_REACHED', ''],
  ['of 0 yen', platformPriceOf(0), settingsWith({}), true, 'REFUSED', 'E-SCREEN-561'],
])('a price %s is not sent, and not lost', (_, price, reading, isOpenable, end, errorNumber) => {
  const step = stepOf(price, reading, isOpenable);
  const answer = step.kind === 'NOT_SENT' ? step.savingAnswer : null;
  expect([answer?.end, answer?.notice?.errorNumber]).toEqual([end, errorNumber]);
});

test('the window proposes a price for each marketplace that follows, in the order of the seller', () => {
  const contents = windowContentsOf(
    stepOf(
      NEW_BASE_PRICE,
      settingsWith({ initialPriceAdjustment: { kind: PERCENT, adjustmentValue: '5.0' } }),
    ),
  );
  expect(
    contents.confirmation.lines.map((line) => [
      line.platformName,
      line.variationName,
      line.platformPrice ?? line.originPrice,
      firstLineInputOf(line).adjustmentForm.valueText,
      line.firstPrice,
    ]),
  ).toEqual([
    ['ラクマ', '赤', 1100, '-100', 1100],
    ['ラクマ', '青', 1000, '0', 1200],
    ['メルカリ', '赤', 1000, '5', 1300],
    ['メルカリ', '青', 1000, '5', 1300],
  ]);
});

const { listingSettings, detailPlatforms = [] } = SAMPLE_PRICED_PRODUCT;

/** Rakuma takes one price for all variations. */
const PRODUCT_ON_SALE = {
  ...SAMPLE_PRICED_PRODUCT,
  listingSettings: listingSettings.map((one) => ({
    ...one,
    listingPages: [{ state: 'OPEN' }] as unknown as typeof one.listingPages, // no more is read
  })),
  detailPlatforms: detailPlatforms.map((one) => ({
    ...one,
    hasVariants: one.platformCode === 'RAKUMA',
  })),
};

test.each([
  ['a first price is meant for new products', { kind: PERCENT, adjustmentValue: '10' }],
  ['there is no first price', null],
])('one price for all variations stays when one of them changes, and %s', (_, initial) => {
  const step = priceChangeConfirmingStepOf({
    committedPrice: NEW_BLUE_PRICE,
    sellerSettingsReading: settingsWith({ initialPriceAdjustment: initial }),
    productOnScreen: PRODUCT_ON_SALE,
    isWindowOpenable: true,
  });
  const { lines } = windowContentsOf(step).confirmation;
  expect(
    lines.map((line) => [line.platformName, line.firstPrice, line.listingSwitchIdsOfPrice]),
  ).toEqual([
    ['ラクマ', 1000, [31, 32]],
    ['メルカリ', 1300, [22]],
  ]);
});

test.each<[CommittedPrice, object]>([
  [NEW_BASE_PRICE, { basePrice: 1200, platformPrices: [{ listingSwitchId: 31, price: 1200 }] }],
  [
    { kind: CommittedPriceKind.PLATFORM_PRICE, listingSwitchId: 32, price: 1400 },
    { platformPrices: [31, 32].map((listingSwitchId) => ({ listingSwitchId, price: 1400 })) },
  ],
  [
    { kind: CommittedPriceKind.PLATFORM_PRICE, listingSwitchId: 32, price: null },
    {
      platformPrices: [
        { listingSwitchId: 31, price: 1000 },
        { listingSwitchId: 32, price: null },
      ],
    },
  ],
])(
  'a variation with a price of its own goes with the others where all have one: %j',
  (committedPrice, priceEdit) => {
    const step = priceChangeConfirmingStepOf({
      committedPrice,
      sellerSettingsReading: settingsWith({}),
      productOnScreen: {
        ...PRODUCT_ON_SALE,
        variations: PRODUCT_ON_SALE.variations.map((one, index) => ({
          ...one,
          variationPrice: index === 0 ? 800 : null,
        })),
        listingSettings: PRODUCT_ON_SALE.listingSettings.map((setting) => ({
          ...setting,
          listingSwitches: setting.listingSwitches.map((one) => ({
            ...one,
            platformPrice: one.listingSwitchId === 31 ? 1000 : null,
          })),
        })),
      },
      isWindowOpenable: true,
    });
    expect(step).toEqual({ kind: 'SEND_WITHOUT_WINDOW', priceEdit });
  },
);

test('a changed variation is named, and touches its own marketplaces only', () => {
  const contents = windowContentsOf(
    stepOf(
      NEW_BLUE_PRICE,
      settingsWith({ initialPriceAdjustment: { kind: YEN, adjustmentValue: '0' } }),
    ),
  );
  expect(contents.confirmation.lines.map((line) => line.variationName)).toEqual(['青', '青']);
  expect(priceChangeDescriptionOf(contents.summary)).toMatch(
    /^「青」の価格を ¥1,000 から ¥1,300 に変更します。\n/,
  );
});

const LINE = { newOriginPrice: 1000, firstPrice: 1000 } as PriceChangeLine; // no more is read
const LINE_WITH_PROPOSAL: PriceChangeLine = {
  ...LINE,
  listingSwitchId: 1,
  listingSwitchIdsOfPrice: [1],
  firstAdjustment: { kind: YEN, adjustmentValue: { coefficient: 0n, scale: 0 } },
};
const FIRST_INPUT = firstLineInputOf(LINE_WITH_PROPOSAL);

test.each([
  [PERCENT, '-5', '950'],
  [PERCENT, '１０．５', '1105'],
  [PERCENT, 'ー10％', '900'],
  [YEN, '+200', '1200'],
  [YEN, '+１、２００円', '2200'],
  [PERCENT, '10.555', '1000'],
  [YEN, '1.5', '1000'],
])('an adjustment of %s %s gives the price %s', (kind, valueText, priceText) => {
  const input = lineInputAfterAdjustmentEntered(LINE, FIRST_INPUT, { kind, valueText }, 1);
  expect(input).toEqual({ adjustmentForm: { kind, valueText }, priceText });
});

test('a typed price gives the adjustment in yen, and an emptied field what was proposed', () => {
  const percentage = { ...FIRST_INPUT, adjustmentForm: { kind: PERCENT, valueText: 'x' } };
  const typed = lineInputAfterPriceEntered(LINE, percentage, '980');
  expect(typed.adjustmentForm).toEqual({ kind: YEN, valueText: '-20' });
  expect(lineInputAfterPriceEntered(LINE, percentage, '98x').adjustmentForm.valueText).toBe('x');
  expect(lineInputAfterAdjustmentLeft(LINE, { ...percentage, priceText: '980' })).toEqual(typed);
  const emptied = { ...typed, adjustmentForm: { kind: YEN, valueText: ' ' } };
  expect(lineInputAfterAdjustmentLeft(LINE_WITH_PROPOSAL, emptied)).toEqual(FIRST_INPUT);
});

test.each([
  ['1,000', 1000],
  ['０', 'E-SCREEN-561'],
  ['ー100', 'E-SCREEN-561'],
  ['1,00', 'E-SCREEN-261'],
  ['¥1000', 'E-SCREEN-261'],
  ['2147483648', 'E-SCREEN-262'],
])('the price text %s reads as %s', (priceText, expected) => {
  const reading = readLinePrice({ ...FIRST_INPUT, priceText });
  expect(reading.isReadable ? reading.price : reading.notice.errorNumber).toBe(expected);
});

test.each([
  [150n, 2, '1.5'],
  [100n, 2, '1'],
  [-5n, 1, '-0.5'],
  [7n, 3, '0.007'],
  [-1200n, 0, '-1200'],
])('%s with %i decimals is written %s', (coefficient, scale, text) => {
  const adjustment = { kind: YEN, adjustmentValue: { coefficient, scale } };
  expect(priceAdjustmentFormOf(adjustment).valueText).toBe(text);
});

test('only yen are shown with commas', () => {
  expect(shownAdjustmentValueTextOf({ kind: YEN, valueText: '-1200' })).toBe('-1,200');
  expect(shownAdjustmentValueTextOf({ kind: PERCENT, valueText: '1200' })).toBe('1200');
});

test('a marketplace whose own price is cleared meanwhile begins as one without', () => {
  const line: PriceChangeLine = {
    ...LINE_WITH_PROPOSAL,
    listingSwitchId: 21,
    platformPrice: 1300,
    adjustmentOfOriginPrice: {
      kind: PERCENT,
      adjustmentValue: { coefficient: 10n, scale: 0 },
    },
  };
  const [cleared] = linesOnProduct([line], new Map(), SAMPLE_PRICED_PRODUCT, 1);
  expect(cleared).toMatchObject({ platformPrice: null, firstPrice: 1100 });
});

test('every line is sent, and none while one of them can not be read', () => {
  const confirmation = { isWindowNeeded: true, lines: [LINE_WITH_PROPOSAL] };
  const first = firstWindowStateOf(confirmation);
  expect(priceEditOfConfirmation(NEW_BASE_PRICE, confirmation, first.lineInputs)).toEqual({
    isReadable: true,
    priceEdit: { basePrice: 1200, platformPrices: [{ listingSwitchId: 1, price: 1000 }] },
  });
  const typing = windowStateAfterInput(first, confirmation.lines, LINE_WITH_PROPOSAL, {
    ...FIRST_INPUT,
    priceText: '0',
  });
  expect(typing.lineNotices.size).toBe(0);
  expect(priceEditOfConfirmation(NEW_BASE_PRICE, confirmation, typing.lineInputs)).toMatchObject({
    isReadable: false,
  });
});

test('what a marketplace refuses stands at its line until that changes', () => {
  const lines = [LINE_WITH_PROPOSAL];
  const first = firstWindowStateOf({ isWindowNeeded: true, lines });
  const problemOf = (listingSwitchId: number) => ({
    listingSwitchId,
    platformCode: 'RAKUMA',
    platformName: 'ラクマ',
    finalPrice: 1,
    side: PriceRangeSide.BELOW_MINIMUM,
    differenceYen: 299,
  });
  const refused = windowStateAfterSavingAnswer(first, lines, {
    notice: null,
    rangeProblems: [problemOf(9), problemOf(1)],
  });
  expect([...refused.lineRangeProblems.keys()]).toEqual([1]);
  expect(refused.rangeProblemsOffLines).toEqual([problemOf(9)]);
  const changed = windowStateAfterInput(refused, lines, LINE_WITH_PROPOSAL, FIRST_INPUT);
  expect(changed.lineRangeProblems.size).toBe(0);
});

test('one price for all variations is typed once, also for those that the change leaves alone', () => {
  const ofShop = { ...LINE_WITH_PROPOSAL, listingSwitchIdsOfPrice: [1, 2, 4] };
  const lines = [
    ofShop,
    { ...ofShop, listingSwitchId: 2 },
    { ...LINE_WITH_PROPOSAL, listingSwitchId: 3, listingSwitchIdsOfPrice: [3] },
  ];
  const confirmation = { isWindowNeeded: true, lines };
  const first = firstWindowStateOf(confirmation);
  const typed = { ...FIRST_INPUT, priceText: '1500' };
  const { lineInputs } = windowStateAfterInput(first, lines, ofShop, typed);
  expect([...lineInputs.keys()]).toEqual([1, 2]);
  const edit = priceEditOfConfirmation(NEW_BLUE_PRICE, confirmation, lineInputs);
  const prices = edit.isReadable ? edit.priceEdit.platformPrices : [];
  expect(prices?.map((one) => [one.listingSwitchId, one.price])).toEqual([
    [1, 1500],
    [2, 1500],
    [4, 1500],
    [3, 1000],
  ]);
});
