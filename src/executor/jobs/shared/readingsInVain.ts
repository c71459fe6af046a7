import {
  isBreakdown,
  isOutOfReach,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { isWithin } from './notedTimes.ts';

const OUTAGE_COUNTED_AGAIN_MILLISECONDS = 10 * 60_000;

/**
 * After a few readings in vain the server leaves a task to the seller. An outage of minutes counts as one,
 * however often it is met; one that lasts has to reach the seller. Kept in memory.
 */
export class ReadingsInVain {
  readonly #outageCountedAtByTaskId = new Map<string, Date>();

  /** Whether the server is to count this one. */
  isCounted(taskId: string, triage: PlatformTriage, now: Date): boolean {
    const isPerhapsOutage = isOutOfReach(triage) || isBreakdown(triage);
    if (!isPerhapsOutage) return true;
    const countedAt = this.#outageCountedAtByTaskId.get(taskId);
    if (countedAt && isWithin(OUTAGE_COUNTED_AGAIN_MILLISECONDS, countedAt, now)) return false;
    this.#outageCountedAtByTaskId.set(taskId, now);
    return true;
  }
}
