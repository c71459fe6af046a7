import { newCreatingRequestId } from '#screens/product/ports/creatingRequestId.ts';

const KEPT_FOR_MS = 10 * 60_000;

/**
 * Gives each order to the server its creating request id. An order whose answer got lost may run
 * already: sent again, also from a window opened anew, it keeps its id, so that the server knows it.
 */
export class BulkOrderIds {
  readonly #now: () => number;
  readonly #keptByOrder = new Map<string, { readonly id: string; readonly lastAskedAt: number }>();

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  /** Asked at each sending. `orderText` holds all that is ordered. */
  idOf(orderText: string): string {
    const now = this.#now();
    for (const [text, { lastAskedAt }] of this.#keptByOrder) {
      if (now - lastAskedAt >= KEPT_FOR_MS) this.#keptByOrder.delete(text);
    }
    const id = this.#keptByOrder.get(orderText)?.id ?? newCreatingRequestId();
    this.#keptByOrder.set(orderText, { id, lastAskedAt: now });
    return id;
  }

  /** From now on the same order is meant once more. */
  markStarted(orderText: string): void {
    this.#keptByOrder.delete(orderText);
  }
}

/** All windows that order something from the server share these. */
export const bulkOrderIds = new BulkOrderIds();
