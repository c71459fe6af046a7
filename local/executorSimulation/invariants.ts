/** What must always hold. The first thing that doesn't ends the run. */
export class Invariants {
  #broken: string | null = null;

  get broken(): string | null {
    return this.#broken;
  }

  hold(isHeld: boolean, otherwise: () => string): void {
    if (!isHeld) this.#broken ??= otherwise();
  }
}
