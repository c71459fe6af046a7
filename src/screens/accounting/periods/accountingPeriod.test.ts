import { expect, test } from 'vitest';
import { TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import { describeAccountingPage, initialAccountingScreenQuery } from '../accountingPaging.ts';
import {
  accountingPeriodAt,
  accountingPeriodOfPreset,
  describeAccountingPeriodButton,
  TrendPeriodPreset,
  trendIntervalOfPeriod,
} from './accountingPeriod.ts';

const { CUSTOM, LAST_MONTH, LAST_THREE_MONTHS, LAST_YEAR, THIS_MONTH, THIS_YEAR } =
  TrendPeriodPreset;

test.each([
  // Midnight in Japan has just passed.
  [THIS_MONTH, '2026-03-31T15:00:00Z', '2026-04-01', '2026-04-30', '4/1〜4/30'],
  [THIS_MONTH, '2028-02-10T00:00:00Z', '2028-02-01', '2028-02-29', '2/1〜2/29'],
  [LAST_MONTH, '2026-01-10T00:00:00Z', '2025-12-01', '2025-12-31', '2025/12/1〜12/31'],
  [LAST_THREE_MONTHS, '2026-01-10T00:00:00Z', '2025-11-01', '2026-01-10', '2025/11/1〜2026/1/10'],
  [THIS_YEAR, '2026-03-15T00:00:00Z', '2026-01-01', '2026-03-15', '1/1〜3/15'],
  [LAST_YEAR, '2026-03-15T00:00:00Z', '2025-01-01', '2025-12-31', '2025/1/1〜12/31'],
] as const)('%s at %s runs from %s to %s', (preset, at, periodFrom, periodTo, rangeText) => {
  const now = new Date(at);
  const period = accountingPeriodOfPreset(preset, now);
  expect(period).toEqual({ periodPreset: preset, periodFrom, periodTo });
  expect(describeAccountingPeriodButton(period, now).rangeText).toBe(rangeText);
  if (preset === THIS_MONTH) {
    expect(initialAccountingScreenQuery(now)).toMatchObject({ periodFrom, periodTo });
  }
});

test.each([
  // Midnight in Japan has just passed.
  [THIS_MONTH, '2026-03-31', '2026-03-31T15:00:00Z', CUSTOM, '2026-03-01', '2026-03-31'],
  [THIS_YEAR, '2026-03-31', '2026-03-31T15:00:00Z', THIS_YEAR, '2026-01-01', '2026-04-01'],
  // A period that is over reaches to its last day, so that nothing sold since the screen opened is missing.
  [THIS_YEAR, '2026-11-10', '2027-01-04T00:00:00Z', CUSTOM, '2026-01-01', '2026-12-31'],
  [LAST_THREE_MONTHS, '2026-12-24', '2027-01-04T00:00:00Z', CUSTOM, '2026-10-01', '2026-12-31'],
] as const)(
  '%s of %s, left open until %s, is then %s from %s to %s',
  (preset, day, at, periodPreset, periodFrom, periodTo) => {
    const period = accountingPeriodOfPreset(preset, new Date(`${day}T00:00:00Z`));
    expect(accountingPeriodAt(period, new Date(at))).toEqual({
      periodPreset,
      periodFrom,
      periodTo,
    });
  },
);

test.each([
  ['2026-01-31', TrendInterval.DAY],
  ['2026-02-01', TrendInterval.WEEK],
  ['2026-07-01', TrendInterval.WEEK],
  ['2026-07-02', TrendInterval.MONTH],
  ['2025-12-31', TrendInterval.DAY],
])('a period of its own from New Year to %s is drawn by %s', (periodTo, trendInterval) => {
  const period = { periodPreset: CUSTOM, periodFrom: '2026-01-01', periodTo };
  expect(trendIntervalOfPeriod(period)).toBe(trendInterval);
});

test.each([
  [0, 0, 'この期間の明細はありません', null, null],
  [50, 123, '51〜100 件目 / 全 123 件', 0, 100],
  [100, 120, '101〜120 件目 / 全 120 件', 50, null],
])('from %i of %i settlements: %s', (offset, count, rangeText, previousOffset, nextOffset) => {
  expect(describeAccountingPage({ offset, limit: 50 }, count)).toEqual({
    rangeText,
    previousOffset,
    nextOffset,
  });
});
