import {
  isBreakdown,
  isOutOfReach,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { isWithin } from './notedTimes.ts';

/** What a marketplace is sent for one page or task. */
export type SentContent = {
  readonly platformAccountId: string;
  /** Of the page or task, among those of the account. */
  readonly name: string;
  readonly content: unknown;
};

type Breakdowns = {
  readonly contentText: string;
  readonly count: number;
  readonly lastCountedAt: Date;
};

const BREAKDOWNS_THAT_REFUSE_CONTENT = 3;
const HOUR = 60 * 60 * 1000;
/** An outage counts once, however often it is met. It would refuse all that is sent meanwhile. */
const OUTAGE_MILLISECONDS = HOUR / 2;
/** Who sends nothing else has to hear some day that it is the content. */
export const LONGEST_OUTAGE_MILLISECONDS = 12 * HOUR;

/**
 * A marketplace that breaks down over a request has not judged it, unless it does so each time and
 * takes other things meanwhile. Kept in memory: after a restart the content gets its tries anew.
 */
export class BreakdownsOverContent {
  readonly #breakdownsByName = new Map<string, Breakdowns>();
  readonly #lastTakenAtByAccount = new Map<string, Date>();

  /** Whether this failure says something about the content. */
  isJudgement(sent: SentContent, triage: PlatformTriage, now: Date): boolean {
    if (isOutOfReach(triage)) return false;
    if (!isTurnedAway(triage)) return true;
    const contentText = JSON.stringify(sent.content);
    const known = this.#breakdownsByName.get(nameOf(sent));
    const earlier = known?.contentText === contentText ? known : null;
    if (earlier && this.#isSameOutage(sent, earlier, now)) {
      return earlier.count >= BREAKDOWNS_THAT_REFUSE_CONTENT;
    }
    const count = (earlier?.count ?? 0) + 1;
    this.#breakdownsByName.set(nameOf(sent), { contentText, count, lastCountedAt: now });
    return count >= BREAKDOWNS_THAT_REFUSE_CONTENT;
  }

  /** The marketplace works: it has taken something, whatever it was. */
  receiveTaken({ platformAccountId }: Pick<SentContent, 'platformAccountId'>, now: Date): void {
    this.#lastTakenAtByAccount.set(platformAccountId, now);
  }

  forget(sent: Omit<SentContent, 'content'>): void {
    this.#breakdownsByName.delete(nameOf(sent));
  }

  #isSameOutage(
    { platformAccountId }: SentContent,
    { lastCountedAt }: Breakdowns,
    now: Date,
  ): boolean {
    const lastTakenAt = this.#lastTakenAtByAccount.get(platformAccountId);
    const hasTakenOther = lastTakenAt !== undefined && lastTakenAt >= lastCountedAt;
    const outage = hasTakenOther ? OUTAGE_MILLISECONDS : LONGEST_OUTAGE_MILLISECONDS;
    return isWithin(outage, lastCountedAt, now);
  }
}

const nameOf = ({ name, platformAccountId }: Omit<SentContent, 'content'>): string =>
  `${platformAccountId} ${name}`;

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
