/** Keeps the states of the newest ids, and forgets the one that came first. */
export class NewestStates<State> {
  readonly #limit: number;
  readonly #stateById = new Map<string, State>();

  constructor(limit: number) {
    this.#limit = limit;
  }

  keepState(id: string, state: State): void {
    this.#stateById.set(id, state);
    const [first] = this.#stateById.keys();
    if (this.#stateById.size > this.#limit && first !== undefined) this.#stateById.delete(first);
  }

  stateOf(id: string): State | undefined {
    return this.#stateById.get(id);
  }
}
