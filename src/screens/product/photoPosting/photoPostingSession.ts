import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

const LOCK_NAME_START = 'selvio.photoPosting.';

/** Which postings of photos run in this window. They go on when the seller leaves their screen. */
export class PhotoPostingSession {
  readonly #listeners = new ChangeListeners('[photoPostingSession] 購読者の失敗');
  #runningPostingIds: readonly string[] = [];
  #isResumingInterruptedPostings = false;
  #openScreenCount = 0;
  readonly #lockReleaseByPostingId = new Map<string, () => void>();

  readonly subscribe = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly readRunningPostingIds = (): readonly string[] => this.#runningPostingIds;

  /** Also those of other tabs: all of them share what is remembered of posted photos. */
  async readRunningPostingIdsOfAllTabs(): Promise<readonly string[]> {
    const { held = [], pending = [] } = (await navigator.locks?.query()) ?? {};
    const idsOfLocks = [...held, ...pending].flatMap(({ name }) =>
      name?.startsWith(LOCK_NAME_START) ? [name.slice(LOCK_NAME_START.length)] : [],
    );
    return [...this.#runningPostingIds, ...idsOfLocks];
  }

  startPosting(postingId: string): void {
    const { promise, resolve } = Promise.withResolvers<void>();
    // The lock ends with its tab, also when that crashes. Pages without encryption have no locks.
    void navigator.locks?.request(LOCK_NAME_START + postingId, () => promise);
    this.#lockReleaseByPostingId.set(postingId, resolve);
    this.#runningPostingIds = [...this.#runningPostingIds, postingId];
    this.#listeners.tellAll();
  }

  finishPosting(postingId: string): void {
    this.#lockReleaseByPostingId.get(postingId)?.();
    this.#lockReleaseByPostingId.delete(postingId);
    this.#runningPostingIds = this.#runningPostingIds.filter((running) => running !== postingId);
    this.#listeners.tellAll();
  }

  /** False while interrupted postings are being resumed already. */
  tryStartResuming(): boolean {
    if (this.#isResumingInterruptedPostings) return false;
    this.#isResumingInterruptedPostings = true;
    return true;
  }

  finishResuming(): void {
    this.#isResumingInterruptedPostings = false;
  }

  /** A photo upload screen is shown. Gives what to do when it goes. */
  openScreen(): Removal {
    this.#openScreenCount += 1;
    return () => {
      this.#openScreenCount -= 1;
    };
  }

  readOpenScreenCount(): number {
    return this.#openScreenCount;
  }
}
