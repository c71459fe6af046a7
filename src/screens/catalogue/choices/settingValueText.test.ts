import { expect, test } from 'vitest';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import {
  restoringDefaultChoiceTextOf,
  SettingValueOrigin,
  SettingValueTextPartTone,
  settingValuePartsOf,
  settingValuesSummaryOf,
  settingValueTextOf,
} from './settingValueText.ts';

const {
  CHOSEN_HERE,
  SELLER_DEFAULTS,
  SELLER_COMMON_DEFAULT,
  LISTED_PAGE,
  CATEGORY_STANDARD,
  NOT_DECIDED,
} = SettingValueOrigin;

test.each([
  [CHOSEN_HERE, '東京都', '東京都', '既定に戻す（東京都）'],
  [CHOSEN_HERE, null, '未設定', '既定に戻す（未設定）'],
  [NOT_DECIDED, '東京都', '未設定', '既定に戻す（未設定）'],
  [LISTED_PAGE, '東京都', '東京都（出品中のページ）', '既定に戻す（東京都）'],
  [CATEGORY_STANDARD, null, '標準', '既定に戻す'],
])('%s %s reads %s', (origin, valueText, text, restoringText) => {
  expect(settingValueTextOf({ origin, valueText })).toBe(text);
  expect(restoringDefaultChoiceTextOf({ origin, valueText })).toBe(restoringText);
});

test('the seller sees what to settle, what was chosen and where a value comes from', () => {
  const tonesOf = (origin: SettingValueOrigin) =>
    settingValuePartsOf({ origin, valueText: '送料込み' }).map((part) => part.tone);
  expect(tonesOf(NOT_DECIDED)).toEqual([SettingValueTextPartTone.ATTENTION]);
  expect(tonesOf(CHOSEN_HERE)).toEqual([SettingValueTextPartTone.CHOSEN]);
  expect(tonesOf(SELLER_DEFAULTS)).toEqual([
    SettingValueTextPartTone.PLAIN,
    SettingValueTextPartTone.ORIGIN_NOTE,
  ]);
});

test.each([
  [[], ''],
  [
    [
      [CHOSEN_HERE, 'A'],
      [CHOSEN_HERE, 'B'],
      [CHOSEN_HERE, 'C'],
    ],
    'A・B・C',
  ],
  [
    [
      [SELLER_DEFAULTS, 'A'],
      [SELLER_DEFAULTS, 'B'],
    ],
    'A・B（既定）',
  ],
  [
    [
      [SELLER_DEFAULTS, null],
      [SELLER_DEFAULTS, null],
    ],
    '既定',
  ],
  [
    [
      [SELLER_DEFAULTS, 'A'],
      [CHOSEN_HERE, 'B'],
      [SELLER_DEFAULTS, 'C'],
    ],
    'B・ほかは既定（A・C）',
  ],
  [
    [
      [CHOSEN_HERE, 'B'],
      [SELLER_DEFAULTS, null],
    ],
    'B・ほかは既定',
  ],
  [
    [
      [SELLER_DEFAULTS, 'A'],
      [SELLER_COMMON_DEFAULT, 'B'],
    ],
    'A（既定）・B（共通の既定）',
  ],
] satisfies [[SettingValueOrigin, string | null][], string][])(
  '%j sums up to %s',
  (values, text) => {
    const summary = settingValuesSummaryOf(
      values.map(([origin, valueText]) => ({
        settingLabel: '',
        valueWithOrigin: { origin, valueText },
      })),
    );
    expect(summary).toMatchObject({ text, tone: SummaryTone.PLAIN });
    expect(summary.parts.map((part) => part.tone)).not.toContain(SettingValueTextPartTone.CHOSEN);
  },
);

test('a summary with something undecided names only that', () => {
  const settings = [
    { settingLabel: '配送方法', valueWithOrigin: { origin: NOT_DECIDED, valueText: null } },
    { settingLabel: '送料', valueWithOrigin: { origin: SELLER_DEFAULTS, valueText: '送料込み' } },
    { settingLabel: '発送元', valueWithOrigin: { origin: CHOSEN_HERE, valueText: null } },
  ];
  expect(settingValuesSummaryOf(settings)).toMatchObject({
    text: '配送方法・発送元が未設定',
    tone: SummaryTone.ATTENTION,
  });
});
