import {
  isBreakdown,
  isOutOfReach,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { isStillAhead } from './notedTimes.ts';

/** Nobody at the marketplace has judged what was asked: the same request may succeed later. */
export function isPassingFailure(triage: PlatformTriage): boolean {
  return (
    triage.meaning === PlatformResponseMeaning.AUTHENTICATION ||
    isOutOfReach(triage) ||
    isBreakdown(triage)
  );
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
