/**
 * Whether so little time has passed since something was noted. What is noted as later than now was noted before the
 * clock was set back: it counts as long ago, so that nothing stands still until the clock gets there again.
 */
export function isWithin(milliseconds: number, noted: Date, now: Date): boolean {
  const passed = now.getTime() - noted.getTime();
  return passed >= 0 && passed < milliseconds;
}

/**
 * Whether a planned time is still to come. One further ahead than the longest wait was planned before the
 * clock was set back, and counts as reached.
 */
export function isStillAhead(planned: Date, longestWaitMilliseconds: number, now: Date): boolean {
  const noted = new Date(planned.getTime() - longestWaitMilliseconds);
  return isWithin(longestWaitMilliseconds, noted, now);
}
