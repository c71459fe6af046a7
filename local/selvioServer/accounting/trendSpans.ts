type TrendSpan = { readonly starts_on: string; readonly ends_on: string };

const DAY = 86_400_000;

/** Of a period in calendar days. Weeks begin on Monday; the first and the last span may be shorter. */
export function trendSpansOf(
  from: string,
  to: string,
  interval: 'DAY' | 'WEEK' | 'MONTH',
): readonly TrendSpan[] {
  const spans: TrendSpan[] = [];
  let startsOn = from;
  while (startsOn <= to) {
    const start = new Date(startsOn); // UTC, as all days are here
    const lastDay = {
      DAY: start,
      WEEK: new Date(start.getTime() + ((7 - start.getUTCDay()) % 7) * DAY),
      MONTH: new Date(Date.UTC(start.getUTCFullYear(), start.getUTCMonth() + 1, 0)),
    }[interval];
    const end = dayTextOf(lastDay);
    spans.push({ starts_on: startsOn, ends_on: end < to ? end : to });
    startsOn = dayTextOf(new Date(lastDay.getTime() + DAY));
  }
  return spans;
}

function dayTextOf(date: Date): string {
  return date.toISOString().slice(0, 10);
}
