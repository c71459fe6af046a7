import { fits } from '../relayedValues.ts';
import { listOf, type Read } from '../serverClient/serverRecords.ts';
import { Turns } from '../turns.ts';
import { DeviceStorageWriteOutcome } from './deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from './localStorageDeviceStorage.ts';

export type Keeping =
  | { readonly isKept: true }
  /** A stored record that isn't in shape stays as it is: nobody can tell what it held. */
  | { readonly isKept: false; readonly isInShape: boolean };

/** Reads a stored list: empty when nothing is stored, and null for another shape. */
export function keptListOf<Element>(
  element: Read<Element>,
): (stored: unknown) => readonly Element[] | null {
  const list = listOf(element);
  return (stored = []) => (fits(list, stored) ? stored : null);
}

/** One thing that this PC must know after a restart. */
export class KeptRecord<Value> {
  readonly #storage: DeviceStorage;
  readonly #name: string;
  readonly #readStored: (stored: unknown) => Value | null;
  readonly #turns = new Turns();

  constructor(
    storage: DeviceStorage,
    name: string,
    /** Gets undefined when nothing is stored. */
    readStored: (stored: unknown) => Value | null,
  ) {
    this.#storage = storage;
    this.#name = name;
    this.#readStored = readStored;
  }

  /** Null for what is not in shape. */
  read(): Promise<Value | null> {
    return this.#turns.take(() => this.#read());
  }

  /** Writes nothing when it gets the same value back. */
  change(change: (value: Value) => Value): Promise<Keeping> {
    return this.#turns.take(async () => {
      const value = await this.#read();
      if (value === null) return { isKept: false, isInShape: false };
      const changed = change(value);
      if (changed === value) return { isKept: true };
      const outcome = await this.#storage.writeStoredValue(this.#name, changed);
      return outcome === DeviceStorageWriteOutcome.WRITTEN
        ? { isKept: true }
        : { isKept: false, isInShape: true };
    });
  }

  remove(): Promise<void> {
    return this.#turns.take(() => this.#storage.removeStoredValue(this.#name));
  }

  async #read(): Promise<Value | null> {
    return this.#readStored(await this.#storage.readStoredValue(this.#name));
  }
}
