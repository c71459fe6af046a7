import { Turns } from '../turns.ts';
import { DeviceStorageWriteOutcome } from './deviceStorageWriteOutcome.ts';

/** Keeps what must outlive a restart on this PC. Of several writes, the last one stays. */
export type DeviceStorage = {
  /** Undefined when nothing is stored; `{ unparsableStoredText }` for a text that is no JSON. */
  readonly readStoredValue: (storageName: string) => Promise<unknown>;
  readonly writeStoredValue: (
    storageName: string,
    value: unknown,
  ) => Promise<DeviceStorageWriteOutcome>;
  readonly removeStoredValue: (storageName: string) => Promise<void>;
};

/** What of a window's local storage is needed to keep texts. */
export type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

/** For values that are kept under their bare names. */
export const LEGACY_APP_STORAGE_NAME_PREFIX = '';

/** A window builds its own with `createSellerDeviceStorage`, which keeps the sellers of a PC apart. */
export class LocalStorageDeviceStorage implements DeviceStorage {
  readonly #storage: TextStorage;
  readonly #storageNamePrefix: string;
  readonly #hasDiskRoom: () => Promise<boolean>;
  readonly #turns = new Turns();

  constructor(
    storage: TextStorage,
    storageNamePrefix = 'selvio.endstate.',
    hasDiskRoom = async () => true,
  ) {
    this.#storage = storage;
    this.#storageNamePrefix = storageNamePrefix;
    this.#hasDiskRoom = hasDiskRoom;
  }

  async readStoredValue(storageName: string): Promise<unknown> {
    const storedText = this.#storage.getItem(this.#storageNamePrefix + storageName);
    if (storedText === null) return undefined;
    try {
      return JSON.parse(storedText);
    } catch {
      return { unparsableStoredText: storedText };
    }
  }

  writeStoredValue(storageName: string, value: unknown): Promise<DeviceStorageWriteOutcome> {
    return this.#turns.take(() => this.#write(this.#storageNamePrefix + storageName, value));
  }

  removeStoredValue(storageName: string): Promise<void> {
    return this.#turns.take(async () =>
      this.#storage.removeItem(this.#storageNamePrefix + storageName),
    );
  }

  async #write(fullName: string, value: unknown): Promise<DeviceStorageWriteOutcome> {
    try {
      const text: string | undefined = JSON.stringify(value);
      // A value without a JSON form, such as undefined, gives no text.
      if (text === undefined) return DeviceStorageWriteOutcome.NOT_WRITTEN;
      // A value that doesn't grow can be written on a full disk, too.
      const isLonger = text.length > (this.#storage.getItem(fullName)?.length ?? 0);
      if (isLonger && !(await this.#hasDiskRoom())) return DeviceStorageWriteOutcome.NOT_WRITTEN;
      this.#storage.setItem(fullName, text);
      return DeviceStorageWriteOutcome.WRITTEN;
    } catch {
      return DeviceStorageWriteOutcome.NOT_WRITTEN;
    }
  }
}
