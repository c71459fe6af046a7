const MINUTE_MILLISECONDS = 60 * 1000;
const HOUR_MILLISECONDS = 60 * MINUTE_MILLISECONDS;
const DAY_MILLISECONDS = 24 * HOUR_MILLISECONDS;

/** Such as 5 分前, in whole units rounded down. */
export function elapsedTextSinceContact(past: Date, now: Date): string {
  const elapsed = now.getTime() - past.getTime();
  if (elapsed < MINUTE_MILLISECONDS) return '1 分以内';
  if (elapsed < HOUR_MILLISECONDS) return `${Math.floor(elapsed / MINUTE_MILLISECONDS)} 分前`;
  if (elapsed < DAY_MILLISECONDS) return `${Math.floor(elapsed / HOUR_MILLISECONDS)} 時間前`;
  return `${Math.floor(elapsed / DAY_MILLISECONDS)} 日前`;
}
