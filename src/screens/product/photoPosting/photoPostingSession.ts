import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

/** Which postings of photos run in this window. They go on when the seller leaves their screen. */
export class PhotoPostingSession {
  readonly #listeners = new ChangeListeners('[photoPostingSession] 購読者の失敗');
  #runningPostingIds: readonly string[] = [];
  #isResumingInterruptedPostings = false;
  #openScreenCount = 0;

  readonly subscribe = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly readRunningPostingIds = (): readonly string[] => this.#runningPostingIds;

  startPosting(postingId: string): void {
    this.#runningPostingIds = [...this.#runningPostingIds, postingId];
    this.#listeners.tellAll();
  }

  finishPosting(postingId: string): void {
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
