import { JAPAN_OFFSET_MILLISECONDS } from '#shared/japanDay.ts';

/** A moment as clocks and calendars in Japan show it, whatever the time zone of the PC. */
export type JapanCalendarMoment = {
  readonly year: number;
  /** From 1 to 12. */
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
};

export function japanCalendarMomentOf(moment: Date): JapanCalendarMoment {
  const shifted = new Date(moment.getTime() + JAPAN_OFFSET_MILLISECONDS);
  return {
    year: shifted.getUTCFullYear(),
    month: shifted.getUTCMonth() + 1,
    day: shifted.getUTCDate(),
    hour: shifted.getUTCHours(),
    minute: shifted.getUTCMinutes(),
  };
}

/** Such as 2026/03/05. */
export function japanDateTextOf(moment: Date, separator: string): string {
  const { year, month, day } = japanCalendarMomentOf(moment);
  return [year, twoDigits(month), twoDigits(day)].join(separator);
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
