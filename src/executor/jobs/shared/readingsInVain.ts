import {
  isBreakdown,
  isOutOfReach,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { PlatformAnswers } from './platformAnswers.ts';

const OUTAGE_COUNTED_AGAIN_MILLISECONDS = 10 * 60_000;

type ReadingInVain = {
  readonly platformCode: string;
  readonly taskId: string;
  readonly triage: PlatformTriage;
};

/**
 * After a few readings in vain the server leaves a task to the seller. An outage of minutes counts as one,
 * however often it is met; one that lasts has to reach the seller. Kept in memory.
 */
export class ReadingsInVain {
  readonly #platformAnswers: PlatformAnswers;
  readonly #outageCountedAtByTaskId = new Map<string, Date>();

  constructor({ platformAnswers }: { readonly platformAnswers: PlatformAnswers }) {
    this.#platformAnswers = platformAnswers;
  }

  /** Whether the server is to count this reading in vain. */
  isCounted({ platformCode, taskId, triage }: ReadingInVain, now: Date): boolean {
    const isUnreached = isOutOfReach(triage);
    if (!isUnreached && !isBreakdown(triage)) return true;
    const countedAt = this.#outageCountedAtByTaskId.get(taskId);
    const outage = {
      // A marketplace that answers other things breaks down over this one alone.
      whileAnswering: isUnreached ? OUTAGE_COUNTED_AGAIN_MILLISECONDS : 0,
      whileSilent: OUTAGE_COUNTED_AGAIN_MILLISECONDS,
    };
    if (countedAt && this.#platformAnswers.isSameOutage(platformCode, countedAt, now, outage)) {
      return false;
    }
    this.#outageCountedAtByTaskId.set(taskId, now);
    return true;
  }
}
