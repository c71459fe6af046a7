type Step = { readonly at: number; run: (() => void) | null };

/** Stands still while the executor works, then jumps to the next thing that happens. */
export class SimulatedTime {
  /** In Japan a new day begins 30 minutes later. */
  #now = Date.UTC(2026, 3, 1, 14, 30);
  /** The next one stands last. */
  readonly #steps: Step[] = [];

  now(): number {
    return this.#now;
  }

  /** Gives a function that calls the step off. */
  runAfter(milliseconds: number, run: () => void): () => void {
    const step: Step = { at: this.#now + Math.max(0, milliseconds), run };
    this.#steps.splice(this.#placeOf(step.at), 0, step);
    return () => {
      step.run = null;
    };
  }

  runNext(): void {
    const step = this.#steps.pop();
    if (!step) return;
    this.#now = step.at;
    step.run?.();
  }

  /** Before all steps of the same moment, so that they run in the order in which they were planned. */
  #placeOf(at: number): number {
    let from = 0;
    let to = this.#steps.length;
    while (from < to) {
      const middle = (from + to) >> 1;
      if ((this.#steps[middle]?.at ?? 0) > at) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}
