import {
  isBreakdown,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { isStillAhead } from './notedTimes.ts';

const { AUTHENTICATION, NETWORK, RATE_LIMITED } = PlatformResponseMeaning;

/** The marketplace is out of reach, whatever was asked: silent, broken down, or in need of a rest. */
export function isOutage(triage: PlatformTriage): boolean {
  return [NETWORK, RATE_LIMITED].includes(triage.meaning) || isBreakdown(triage);
}

/** Nobody at the marketplace has judged what was asked: the same request may succeed later. */
export function isPassingFailure(triage: PlatformTriage): boolean {
  return triage.meaning === AUTHENTICATION || isOutage(triage);
}

const MINUTE_MILLISECONDS = 60_000;
const MAX_REST_MINUTES = 60;

/** Until then what has failed is left alone: longer each time, so that what never succeeds asks for little. */
export function restEndAfterFailure(earlierFailureCount: number, now: Date): Date {
  const restMinutes = Math.min(2 ** earlierFailureCount, MAX_REST_MINUTES);
  return new Date(now.getTime() + restMinutes * MINUTE_MILLISECONDS);
}

export function isResting(restsUntil: Date, now: Date): boolean {
  return isStillAhead(restsUntil, MAX_REST_MINUTES * MINUTE_MILLISECONDS, now);
}
