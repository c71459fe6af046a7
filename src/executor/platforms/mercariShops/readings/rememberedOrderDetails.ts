/** Forgets what was not used for the longest time. */
export class RememberedOrderDetails<Details> {
  readonly #capacity: number;
  /** In the order of use. */
  readonly #detailsByOrderId = new Map<string, Details>();

  constructor(capacity: number) {
    this.#capacity = capacity;
  }

  recall(orderId: string): Details | undefined {
    const details = this.#detailsByOrderId.get(orderId);
    if (details !== undefined) this.remember(orderId, details);
    return details;
  }

  remember(orderId: string, details: Details): void {
    this.#detailsByOrderId.delete(orderId);
    this.#detailsByOrderId.set(orderId, details);
    if (this.#detailsByOrderId.size <= this.#capacity) return;
    const [leastRecentlyUsed] = this.#detailsByOrderId.keys();
    if (leastRecentlyUsed !== undefined) this.#detailsByOrderId.delete(leastRecentlyUsed);
  }
}
