import {
  isBreakdown,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';

const { AUTHENTICATION, NETWORK, RATE_LIMITED } = PlatformResponseMeaning;

/** Nobody at the marketplace has judged what was asked: the same request may succeed later. */
export function isPassingFailure(triage: PlatformTriage): boolean {
  return [AUTHENTICATION, NETWORK, RATE_LIMITED].includes(triage.meaning) || isBreakdown(triage);
}

const MINUTE_MILLISECONDS = 60_000;
const MAX_REST_MINUTES = 60;

/** Until then what has failed is left alone: longer each time, so that what never succeeds asks for little. */
export function restEndAfterFailure(earlierFailureCount: number, now: Date): Date {
  const restMinutes = Math.min(2 ** earlierFailureCount, MAX_REST_MINUTES);
  return new Date(now.getTime() + restMinutes * MINUTE_MILLISECONDS);
}

/** A rest that seems longer than any was set by a clock that has been set back since. */
export function isResting(restsUntil: Date, now: Date): boolean {
  const leftMilliseconds = restsUntil.getTime() - now.getTime();
  return leftMilliseconds > 0 && leftMilliseconds <= MAX_REST_MINUTES * MINUTE_MILLISECONDS;
}
