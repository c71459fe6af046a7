/** Japan has no daylight saving time. */
export const JAPAN_OFFSET_MILLISECONDS = 9 * 60 * 60 * 1000;

/** Such as 2026-03-05, whatever the time zone of the PC. Such texts order by date. */
export function japanDayOf(moment: Date): string {
  return new Date(moment.getTime() + JAPAN_OFFSET_MILLISECONDS).toISOString().slice(0, 10);
}
