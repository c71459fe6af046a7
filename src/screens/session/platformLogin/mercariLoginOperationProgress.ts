import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { MercariLoginWatchEnding } from './mercariLoginWatchPolicy.ts';

/** From the press until the watch of the visible Chrome is over. One at a time. */
export class MercariLoginOperationProgress {
  #isInProgress = false;

  isMercariLoginOperationInProgress(): boolean {
    return this.#isInProgress;
  }

  /** Gives whether the operation may begin. */
  tryBegin(): boolean {
    if (this.#isInProgress) return false;
    this.#isInProgress = true;
    return true;
  }

  end(): void {
    this.#isInProgress = false;
  }
}

const progressByBridge = new WeakMap<WindowBridge, MercariLoginOperationProgress>();

/** One progress for all who work with the same Chrome. */
export function mercariLoginOperationProgressOf(
  bridge: WindowBridge,
): MercariLoginOperationProgress {
  const progress = progressByBridge.get(bridge) ?? new MercariLoginOperationProgress();
  progressByBridge.set(bridge, progress);
  return progress;
}

/** A stale login is cleared once, then not again before a login has been confirmed. */
export class StaleLoginClearingAllowance {
  #isClearedSinceSignedIn = false;

  isClearingAllowed(): boolean {
    return !this.#isClearedSinceSignedIn;
  }

  recordClearing(): void {
    this.#isClearedSinceSignedIn = true;
  }

  recordWatchEnding(ending: MercariLoginWatchEnding): void {
    if (ending === MercariLoginWatchEnding.SIGNED_IN) this.#isClearedSinceSignedIn = false;
  }
}
