import { SettlementDateKind, TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import {
  type JapanCalendarMoment,
  japanCalendarMomentOf,
} from '#screens/catalogue/fields/japanCalendar.ts';

export enum TrendPeriodPreset {
  THIS_MONTH = 'THIS_MONTH',
  LAST_MONTH = 'LAST_MONTH',
  LAST_THREE_MONTHS = 'LAST_THREE_MONTHS',
  THIS_YEAR = 'THIS_YEAR',
  LAST_YEAR = 'LAST_YEAR',
  /** The seller enters the dates. */
  CUSTOM = 'CUSTOM',
}

/** Dates in Japan such as 2026-03-07, both included. */
export type AccountingPeriodDates = {
  readonly periodFrom: string;
  readonly periodTo: string;
};

export type AccountingPeriod = AccountingPeriodDates & { readonly periodPreset: TrendPeriodPreset };

type DatedPreset = Exclude<TrendPeriodPreset, TrendPeriodPreset.CUSTOM>;

export const SETTLEMENT_DATE_KIND_CHOICES: readonly {
  readonly dateKind: SettlementDateKind;
  readonly label: string;
}[] = [
  { dateKind: SettlementDateKind.SALES, label: '売上の日' },
  { dateKind: SettlementDateKind.ORDERED, label: '購入日' },
  { dateKind: SettlementDateKind.PAID, label: '支払日' },
  { dateKind: SettlementDateKind.SHIPPED, label: '発送日' },
  { dateKind: SettlementDateKind.COMPLETED, label: '取引完了日' },
  { dateKind: SettlementDateKind.TRANSFERRED, label: '売上移転日' },
  { dateKind: SettlementDateKind.CANCELLED, label: 'キャンセル日' },
];

export const INITIAL_SETTLEMENT_DATE_KIND = SettlementDateKind.SALES;

export const TREND_PERIOD_PRESET_CHOICES: readonly {
  readonly periodPreset: TrendPeriodPreset;
  readonly label: string;
}[] = [
  { periodPreset: TrendPeriodPreset.THIS_MONTH, label: '今月' },
  { periodPreset: TrendPeriodPreset.LAST_MONTH, label: '先月' },
  { periodPreset: TrendPeriodPreset.LAST_THREE_MONTHS, label: '過去 3 か月' },
  { periodPreset: TrendPeriodPreset.THIS_YEAR, label: '今年' },
  { periodPreset: TrendPeriodPreset.LAST_YEAR, label: '去年' },
  { periodPreset: TrendPeriodPreset.CUSTOM, label: '期間を指定' },
];

export const INITIAL_ACCOUNTING_PERIOD_PRESET = TrendPeriodPreset.THIS_MONTH;

export function settlementDateKindLabelOf(dateKind: SettlementDateKind): string {
  return SETTLEMENT_DATE_KIND_CHOICES.find((choice) => choice.dateKind === dateKind)?.label ?? '';
}

export function periodDatesOfPreset(preset: DatedPreset, now: Date): AccountingPeriodDates {
  const [periodFrom, periodTo] = RULE_BY_PRESET[preset].datesOf(japanCalendarMomentOf(now));
  return { periodFrom, periodTo };
}

export function trendIntervalOfPreset(preset: DatedPreset): TrendInterval {
  return RULE_BY_PRESET[preset].trendInterval;
}

export function accountingPeriodOfPreset(preset: DatedPreset, now: Date): AccountingPeriod {
  return { periodPreset: preset, ...periodDatesOfPreset(preset, now) };
}

export function initialAccountingPeriod(now: Date): AccountingPeriod {
  return accountingPeriodOfPreset(INITIAL_ACCOUNTING_PERIOD_PRESET, now);
}

/**
 * The same period at a later moment: the screen may stay open into the next month or year. One such as "this
 * month" grows until it is over, and then has dates of its own, up to its last day.
 */
export function accountingPeriodAt(period: AccountingPeriod, now: Date): AccountingPeriod {
  const { periodFrom, periodPreset, periodTo } = period;
  if (periodPreset === TrendPeriodPreset.CUSTOM) return period;
  const present = accountingPeriodOfPreset(periodPreset, now);
  if (present.periodFrom !== periodFrom) {
    const [year = 0, month = 0] = calendarNumbersOf(periodTo);
    const lastMonth = periodPreset === TrendPeriodPreset.THIS_YEAR ? 12 : month;
    return {
      periodPreset: TrendPeriodPreset.CUSTOM,
      periodFrom,
      periodTo: dateTextOf(year, lastMonth + 1, 0),
    };
  }
  return present.periodTo === periodTo ? period : present;
}

export function trendIntervalOfPeriod({
  periodPreset,
  periodFrom,
  periodTo,
}: AccountingPeriod): TrendInterval {
  if (periodPreset !== TrendPeriodPreset.CUSTOM) return trendIntervalOfPreset(periodPreset);
  const spanDays = (Date.parse(periodTo) - Date.parse(periodFrom)) / DAY_MILLISECONDS;
  if (spanDays <= 30) return TrendInterval.DAY;
  return spanDays <= 181 ? TrendInterval.WEEK : TrendInterval.MONTH;
}

export function describeAccountingPeriodButton(
  period: AccountingPeriod,
  now: Date,
): { readonly presetLabel: string; readonly rangeText: string } {
  const present = accountingPeriodAt(period, now);
  const choice = TREND_PERIOD_PRESET_CHOICES.find(
    ({ periodPreset }) => periodPreset === present.periodPreset,
  );
  return {
    presetLabel: choice?.label ?? '',
    rangeText: periodRangeTextOf(period, japanCalendarMomentOf(now).year),
  };
}

/** All periods but the one whose dates the seller enters. */
export function periodWindowChoicesOf(now: Date): readonly {
  readonly period: AccountingPeriod;
  readonly label: string;
  readonly rangeText: string;
}[] {
  const { year } = japanCalendarMomentOf(now);
  return TREND_PERIOD_PRESET_CHOICES.flatMap(({ label, periodPreset }) => {
    if (periodPreset === TrendPeriodPreset.CUSTOM) return [];
    const period = accountingPeriodOfPreset(periodPreset, now);
    return [{ period, label, rangeText: periodRangeTextOf(period, year) }];
  });
}

/** Such as 3/1〜3/31. A date leaves out its year if `knownYear`, or the date before it, tells the same. */
export function periodRangeTextOf(
  { periodFrom, periodTo }: AccountingPeriodDates,
  knownYear: number | null,
): string {
  const [yearFrom] = calendarNumbersOf(periodFrom);
  return `${calendarTextOf(periodFrom, knownYear)}〜${calendarTextOf(periodTo, yearFrom ?? null)}`;
}

const DAY_MILLISECONDS = 24 * 60 * 60 * 1000;

const RULE_BY_PRESET: Readonly<
  Record<
    DatedPreset,
    {
      readonly datesOf: (today: JapanCalendarMoment) => readonly [from: string, to: string];
      readonly trendInterval: TrendInterval;
    }
  >
> = {
  [TrendPeriodPreset.THIS_MONTH]: {
    datesOf: ({ month, year }) => [dateTextOf(year, month, 1), dateTextOf(year, month + 1, 0)],
    trendInterval: TrendInterval.DAY,
  },
  [TrendPeriodPreset.LAST_MONTH]: {
    datesOf: ({ month, year }) => [dateTextOf(year, month - 1, 1), dateTextOf(year, month, 0)],
    trendInterval: TrendInterval.DAY,
  },
  [TrendPeriodPreset.LAST_THREE_MONTHS]: {
    datesOf: ({ day, month, year }) => [
      dateTextOf(year, month - 2, 1),
      dateTextOf(year, month, day),
    ],
    trendInterval: TrendInterval.WEEK,
  },
  [TrendPeriodPreset.THIS_YEAR]: {
    datesOf: ({ day, month, year }) => [dateTextOf(year, 1, 1), dateTextOf(year, month, day)],
    trendInterval: TrendInterval.MONTH,
  },
  [TrendPeriodPreset.LAST_YEAR]: {
    datesOf: ({ year }) => [dateTextOf(year - 1, 1, 1), dateTextOf(year - 1, 12, 31)],
    trendInterval: TrendInterval.MONTH,
  },
};

/** Month 0 is the December before, and day 0 the last day of the month before. */
function dateTextOf(year: number, month: number, day: number): string {
  return new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10);
}

function calendarNumbersOf(dateText: string): readonly number[] {
  return dateText.split('-').map(Number);
}

function calendarTextOf(dateText: string, knownYear: number | null): string {
  const [year, ...monthAndDay] = calendarNumbersOf(dateText);
  return (year === knownYear ? monthAndDay : [year, ...monthAndDay]).join('/');
}
