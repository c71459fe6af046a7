import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { JobClock } from '../shared/pcClock.ts';

export const OPERATING_DEVICE_TAKEOVER_STORAGE_NAME = 'operatingDeviceTakeover.v1';
const REMEMBERED_MILLISECONDS = 24 * 60 * 60 * 1000;

type StoredTakeover = {
  readonly isAnotherOperating: boolean;
  readonly tookOverAtEpochMilliseconds: number | null;
};

export type NotesOnDevice = {
  readonly areReadable: () => Promise<boolean>;
  readonly removeAll: () => Promise<void>;
};

/**
 * Remembers when this PC took over from another one. What that one has sent to the marketplaces is
 * noted there and not here, so for a day every listing task may have been sent before.
 */
export class OperatingDeviceTakeover {
  readonly #deviceStorage: DeviceStorage;
  /** The device takes nothing now. What it says of the main PC is out of date. */
  #notWritten: StoredTakeover | null = null;

  constructor(deviceStorage: DeviceStorage) {
    this.#deviceStorage = deviceStorage;
  }

  async keepThatAnotherOperates(): Promise<void> {
    const stored = await this.#read();
    if (stored?.isAnotherOperating) return;
    await this.#write({ isAnotherOperating: true, tookOverAtEpochMilliseconds: null });
  }

  async keepThatThisOperates(now: Date): Promise<void> {
    const stored = await this.#read();
    if (stored && !stored.isAnotherOperating) return;
    await this.keepTakeover(now);
  }

  /** Also when nothing was heard of the other PC here. */
  keepTakeover(now: Date): Promise<DeviceStorageWriteOutcome> {
    return this.#write({ isAnotherOperating: false, tookOverAtEpochMilliseconds: now.getTime() });
  }

  /**
   * Notes that nobody can read would hold up every task for good. They are given up as if they lay on another
   * PC.
   */
  async replaceUnreadableNotes(notes: readonly NotesOnDevice[], now: Date): Promise<void> {
    for (const one of notes) {
      if (await one.areReadable()) continue;
      const kept = await this.keepTakeover(now);
      if (kept === DeviceStorageWriteOutcome.WRITTEN) await one.removeAll();
    }
  }

  /** Null when no PC changed hands within the last 24 hours. */
  async readTakeoverTime(clock: Pick<JobClock, 'now' | 'nowAfter'>): Promise<Date | null> {
    const stored = await this.#read();
    // Unreadable, or another PC still operates: what is sent now is sent right after a takeover.
    if (!stored || stored.isAnotherOperating) return clock.now();
    if (stored.tookOverAtEpochMilliseconds === null) return null;
    const tookOverAt = new Date(stored.tookOverAtEpochMilliseconds);
    const passed = clock.nowAfter(tookOverAt).getTime() - tookOverAt.getTime();
    if (passed > REMEMBERED_MILLISECONDS) return null;
    const now = clock.now().getTime();
    if (tookOverAt.getTime() <= now) return tookOverAt;
    // By a clock that was ahead. The next start couldn't tell any more how long ago it was.
    const tookOverByThisClock = new Date(now - passed);
    await this.keepTakeover(tookOverByThisClock);
    return tookOverByThisClock;
  }

  /** Null for a value out of shape. */
  async #read(): Promise<StoredTakeover | null> {
    if (this.#notWritten) return this.#notWritten;
    const stored = await this.#deviceStorage.readStoredValue(
      OPERATING_DEVICE_TAKEOVER_STORAGE_NAME,
    );
    if (stored === undefined)
      return { isAnotherOperating: false, tookOverAtEpochMilliseconds: null };
    return isStoredTakeover(stored) ? stored : null;
  }

  async #write(takeover: StoredTakeover): Promise<DeviceStorageWriteOutcome> {
    const outcome = await this.#deviceStorage.writeStoredValue(
      OPERATING_DEVICE_TAKEOVER_STORAGE_NAME,
      takeover,
    );
    this.#notWritten = outcome === DeviceStorageWriteOutcome.WRITTEN ? null : takeover;
    return outcome;
  }
}

function isStoredTakeover(value: unknown): value is StoredTakeover {
  const takeover = value as Partial<StoredTakeover> | null; // each field is checked below
  return (
    typeof takeover === 'object' &&
    takeover !== null &&
    typeof takeover.isAnotherOperating === 'boolean' &&
    (takeover.tookOverAtEpochMilliseconds === null ||
      Number.isFinite(takeover.tookOverAtEpochMilliseconds))
  );
}
