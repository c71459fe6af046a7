import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

/** Whoever wants to hear of a change. One that fails is logged, and the others still hear. */
export class ChangeListeners {
  readonly #failureLine: string;
  readonly #registrations = new Set<{ readonly tell: () => void }>();

  constructor(failureLine: string) {
    this.#failureLine = failureLine;
  }

  /** Gives a function that removes this very registration, also when the same listener has several. */
  add(tell: () => void): Removal {
    const registration = { tell };
    this.#registrations.add(registration);
    return () => void this.#registrations.delete(registration);
  }

  tellAll(): void {
    for (const { tell } of [...this.#registrations]) {
      try {
        tell();
      } catch (failure) {
        console.error(this.#failureLine, failure);
      }
    }
  }
}
