/** Japan has no daylight saving time. */
export const JAPAN_OFFSET_MILLISECONDS = 9 * 60 * 60 * 1000;

/** Such as 2026-03-05, whatever the time zone of the PC. Such texts order by date. */
export function japanDayOf(moment: Date): string {
  return new Date(moment.getTime() + JAPAN_OFFSET_MILLISECONDS).toISOString().slice(0, 10);
}

/** False for a day such as February 30. */
export function isCalendarDay(text: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return false;
  const midnight = new Date(`${text}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(text);
}

export type YearAndMonth = { readonly year: number; readonly month: number };

/** From the month of the first day to that of the last. */
export function monthsBetween(firstDay: string, lastDay: string): readonly YearAndMonth[] {
  const monthNumberOf = (day: string): number =>
    Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1;
  const first = monthNumberOf(firstDay);
  const length = Math.max(monthNumberOf(lastDay) - first + 1, 0);
  return Array.from({ length }, (_, index) => ({
    year: Math.floor((first + index) / 12),
    month: ((first + index) % 12) + 1,
  }));
}
