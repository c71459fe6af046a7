import { DirectPlatformCallKind } from './directPlatformCallPolicy.ts';
import { JobKind, type QueuedJob } from './jobKinds.ts';
import { lanesOf } from './jobQueue.ts';

/** Jobs of other kinds mostly read, and call `beginChange` before they change something. */
const KINDS_CHANGING_FROM_THE_START: ReadonlySet<QueuedJob['jobKind']> = new Set([
  JobKind.PAGE_SYNC_TASKS_PROTECT,
  JobKind.COMMENT_TASKS,
  JobKind.BUNDLE_ACCEPT,
  JobKind.PURCHASE_GREETING,
  DirectPlatformCallKind.DIRECT_PLATFORM_WRITE,
]);

/** What jobs change at the marketplaces. At its end Selvio waits for it, and for no reading. */
export class ChangesUnderWay {
  /** Accounts whose job changes something, and marketplaces whose token is refreshed. */
  readonly #names = new Set<string>();
  readonly #finished = Promise.withResolvers<void>();
  #isEnding = false;

  readonly beginChange = (name: string): boolean => {
    if (!this.#isEnding) this.#names.add(name);
    return !this.#isEnding;
  };

  receiveJobStart(job: QueuedJob): void {
    if (KINDS_CHANGING_FROM_THE_START.has(job.jobKind)) this.beginChange(nameOf(job));
  }

  receiveJobEnd(job: QueuedJob): void {
    this.#endChange(nameOf(job));
  }

  /** Selvio's end waits for the refresh: if the new token got lost, the login would be as well. */
  async refreshToken(
    platformCode: string,
    refresh: () => Promise<{ readonly isSucceeded: boolean }>,
  ): Promise<{ readonly isSucceeded: boolean }> {
    if (!this.beginChange(platformCode)) return { isSucceeded: false };
    try {
      return await refresh();
    } finally {
      this.#endChange(platformCode);
    }
  }

  /** Refuses new changes, and ends with the last one under way. */
  finish(): Promise<void> {
    this.#isEnding = true;
    this.#tellWhenFinished();
    return this.#finished.promise;
  }

  #endChange(name: string): void {
    this.#names.delete(name);
    this.#tellWhenFinished();
  }

  #tellWhenFinished(): void {
    if (this.#isEnding && this.#names.size === 0) this.#finished.resolve();
  }
}

/** For jobs that call `beginChange` themselves, this is the account's id, which they give it. */
const nameOf = (job: QueuedJob): string => lanesOf(job)[0] ?? job.platformAccountId;
