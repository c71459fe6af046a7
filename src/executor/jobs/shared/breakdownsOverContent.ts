import {
  isBreakdown,
  isMarketplaceDown,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';

type Breakdowns = {
  readonly contentText: string;
  readonly count: number;
  readonly lastCountedAt: Date;
};

const BREAKDOWNS_THAT_REFUSE_CONTENT = 3;
/** An outage counts once, however often it is met. It would refuse all that is sent meanwhile. */
const OUTAGE_MILLISECONDS = 30 * 60 * 1000;

/**
 * A marketplace that breaks down over a request has not judged it, unless it does so each time. Kept in
 * memory: after a restart the content gets its tries anew.
 */
export class BreakdownsOverContent {
  readonly #breakdownsByName = new Map<string, Breakdowns>();

  /** Whether this failure says something about the content. */
  isJudgement(name: string, content: unknown, triage: PlatformTriage, now: Date): boolean {
    if (isMarketplaceDown(triage)) return false;
    if (!isTurnedAway(triage)) return true;
    const contentText = JSON.stringify(content);
    const known = this.#breakdownsByName.get(name);
    const earlier = known?.contentText === contentText ? known : null;
    const isSameOutage =
      earlier !== null &&
      Math.abs(now.getTime() - earlier.lastCountedAt.getTime()) < OUTAGE_MILLISECONDS;
    if (isSameOutage) return earlier.count >= BREAKDOWNS_THAT_REFUSE_CONTENT;
    const count = (earlier?.count ?? 0) + 1;
    this.#breakdownsByName.set(name, { contentText, count, lastCountedAt: now });
    return count >= BREAKDOWNS_THAT_REFUSE_CONTENT;
  }

  forget(name: string): void {
    this.#breakdownsByName.delete(name);
  }
}

/** 0 is a redirect that a marketplace's page doesn't follow. */
const STATUSES_OF_GUARDS: ReadonlySet<number | null> = new Set([0, 301, 302, 303, 307, 308, 403]);

/** By a breakdown, a page in place of the answer, the way to one, or a guard before the marketplace. */
function isTurnedAway(triage: PlatformTriage): boolean {
  const { RESPONSE_CHANGED, UNKNOWN } = PlatformResponseMeaning;
  const { exchangeClue, meaning } = triage;
  return (
    isBreakdown(triage) ||
    meaning === RESPONSE_CHANGED ||
    (meaning === UNKNOWN && STATUSES_OF_GUARDS.has(exchangeClue?.httpStatus ?? null))
  );
}
