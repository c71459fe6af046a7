import { DirectPlatformCallKind } from './directPlatformCallPolicy.ts';
import { JobKind, type QueuedJob } from './jobKinds.ts';

/** The others mostly read, and tell themselves when they begin to change something. */
const KINDS_CHANGING_FROM_THE_START: ReadonlySet<QueuedJob['jobKind']> = new Set([
  JobKind.PAGE_SYNC_TASKS_PROTECT,
  JobKind.COMMENT_TASKS,
  JobKind.BUNDLE_ACCEPT,
  JobKind.PURCHASE_GREETING,
  DirectPlatformCallKind.DIRECT_PLATFORM_WRITE,
]);

/** What jobs change at the marketplaces. At its end Selvio waits for it, and for no reading. */
export class ChangesUnderWay {
  readonly #accountIds = new Set<string>();
  readonly #finished = Promise.withResolvers<void>();
  #isEnding = false;

  readonly beginChange = (platformAccountId: string): boolean => {
    if (!this.#isEnding) this.#accountIds.add(platformAccountId);
    return !this.#isEnding;
  };

  receiveJobStart({ jobKind, platformAccountId }: QueuedJob): void {
    if (KINDS_CHANGING_FROM_THE_START.has(jobKind)) this.beginChange(platformAccountId);
  }

  /** An account has one job at a time. */
  receiveJobEnd({ platformAccountId }: QueuedJob): void {
    this.#accountIds.delete(platformAccountId);
    this.#tellWhenFinished();
  }

  /** Refuses new ones, and ends with the last. */
  finish(): Promise<void> {
    this.#isEnding = true;
    this.#tellWhenFinished();
    return this.#finished.promise;
  }

  #tellWhenFinished(): void {
    if (this.#isEnding && this.#accountIds.size === 0) this.#finished.resolve();
  }
}
