import * as z from 'zod/mini';
import {
  isBreakdown,
  isOutOfReach,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { KeptRecord, keptListOf } from '#shared/deviceStorage/keptRecord.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { PlatformAnswers } from './platformAnswers.ts';

/** What a marketplace is sent for one page or task. */
export type SentContent = {
  readonly platformCode: string;
  /** Tells the page or task from the marketplace's others. */
  readonly name: string;
  readonly content: unknown;
};

const BREAKDOWNS_STORAGE_NAME = 'breakdownsOverContent.v1';
const BREAKDOWNS_KEPT = 200;
const BREAKDOWNS_THAT_REFUSE_CONTENT = 3;
const HOUR = 60 * 60 * 1000;
/** Where nothing at all is answered, the seller has to hear some day that it is the content. */
export const LONGEST_OUTAGE_MILLISECONDS = 12 * HOUR;
/** An outage counts once, however often it is met, or all that is sent in it would be refused. */
const OUTAGE = { whileAnswering: HOUR / 2, whileSilent: LONGEST_OUTAGE_MILLISECONDS };

const breakdowns = z.object({
  platformCode: z.string(),
  name: z.string(),
  contentMark: z.number(),
  count: z.number(),
  lastCountedAtEpochMilliseconds: z.number(),
});

type Breakdowns = z.infer<typeof breakdowns>;

/**
 * A marketplace that breaks down over a request has not judged it, unless it does so each time and
 * answers other things meanwhile. Kept over restarts: a PC may run for less than an hour a day.
 */
export class BreakdownsOverContent {
  readonly #platformAnswers: PlatformAnswers;
  /** Oldest first. */
  readonly #kept: KeptRecord<readonly Breakdowns[]>;

  constructor({
    deviceStorage,
    platformAnswers,
  }: {
    readonly deviceStorage: DeviceStorage;
    readonly platformAnswers: PlatformAnswers;
  }) {
    this.#platformAnswers = platformAnswers;
    const read = keptListOf(breakdowns);
    // Records that nobody can read are dropped: that costs their content a few more tries.
    this.#kept = new KeptRecord(
      deviceStorage,
      BREAKDOWNS_STORAGE_NAME,
      (stored) => read(stored) ?? [],
    );
  }

  /** Whether this failure says something about the content. */
  async isJudgement(sent: SentContent, triage: PlatformTriage, now: Date): Promise<boolean> {
    if (isOutOfReach(triage)) return false;
    if (!isTurnedAway(triage)) return true;
    let count = 0;
    await this.#kept.change((all) => {
      const known = all.find(isOf(sent));
      const contentMark = markOf(JSON.stringify(sent.content) ?? '');
      const earlier = known?.contentMark === contentMark ? known : null;
      count = earlier?.count ?? 0;
      if (earlier && this.#isSameOutage(earlier, now)) return all;
      count += 1;
      const { name, platformCode } = sent;
      const counted = { platformCode, name, contentMark, count };
      return [
        ...all.filter((one) => one !== known),
        { ...counted, lastCountedAtEpochMilliseconds: now.getTime() },
      ].slice(-BREAKDOWNS_KEPT);
    });
    return count >= BREAKDOWNS_THAT_REFUSE_CONTENT;
  }

  async forget(sent: Omit<SentContent, 'content'>): Promise<void> {
    await this.#kept.change((all) =>
      all.some(isOf(sent)) ? all.filter((one) => !isOf(sent)(one)) : all,
    );
  }

  #isSameOutage({ lastCountedAtEpochMilliseconds, platformCode }: Breakdowns, now: Date): boolean {
    const countedAt = new Date(lastCountedAtEpochMilliseconds);
    return this.#platformAnswers.isSameOutage(platformCode, countedAt, now, OUTAGE);
  }
}

const isOf =
  ({ name, platformCode }: Omit<SentContent, 'content'>) =>
  (one: Breakdowns): boolean =>
    one.platformCode === platformCode && one.name === name;

/** Tells one content from the next: descriptions are too long to be kept. */
function markOf(text: string): number {
  let mark = 0;
  for (let index = 0; index < text.length; index += 1) {
    mark = (Math.imul(mark, 31) + text.charCodeAt(index)) | 0;
  }
  return mark;
}

/** 0 is a redirect that a marketplace's page doesn't follow. */
const STATUSES_OF_GUARDS: ReadonlySet<number | null> = new Set([0, 301, 302, 303, 307, 308, 403]);

/** Whether a breakdown, a page, a redirect or a guard before the marketplace came in place of an answer. */
function isTurnedAway(triage: PlatformTriage): boolean {
  const { RESPONSE_CHANGED, UNKNOWN } = PlatformResponseMeaning;
  const { exchangeClue, meaning } = triage;
  return (
    isBreakdown(triage) ||
    meaning === RESPONSE_CHANGED ||
    (meaning === UNKNOWN && STATUSES_OF_GUARDS.has(exchangeClue?.httpStatus ?? null))
  );
}
