import { ChangeListeners } from '#shared/changeListeners.ts';
import type { FailureRetryTarget } from './failureRetries.ts';

type Targets = readonly FailureRetryTarget[];

/** The retries on their way, so that no place of the screen sends one that another is sending. */
export class SendingFailureRetries {
  readonly #sentIdentities = new Set<string>();
  readonly #listeners = new ChangeListeners('[listingScreen] 再試行の購読者の失敗');
  #changeCount = 0;

  readonly isSendingAny = (targets: Targets): boolean =>
    targets.some((target) => this.#sentIdentities.has(identityOf(target)));

  /** Does nothing and gives false when one of them is being sent. */
  readonly startSending = (targets: Targets): boolean => {
    if (this.isSendingAny(targets)) return false;
    for (const target of targets) this.#sentIdentities.add(identityOf(target));
    this.#tellChange();
    return true;
  };

  readonly finishSending = (targets: Targets): void => {
    for (const target of targets) this.#sentIdentities.delete(identityOf(target));
    this.#tellChange();
  };

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  readonly changeCount = (): number => this.#changeCount;

  #tellChange(): void {
    this.#changeCount += 1;
    this.#listeners.tellAll();
  }
}

function identityOf({ operationKind, retryTargetId }: FailureRetryTarget): string {
  return `${operationKind}:${retryTargetId}`;
}
