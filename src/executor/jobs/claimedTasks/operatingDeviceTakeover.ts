import * as z from 'zod/mini';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { KeptRecord } from '#shared/deviceStorage/keptRecord.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { fits } from '#shared/relayedValues.ts';
import type { RecordOf } from '#shared/serverClient/serverRecords.ts';
import type { JobClock } from '../shared/pcClock.ts';

export const OPERATING_DEVICE_TAKEOVER_STORAGE_NAME = 'operatingDeviceTakeover.v1';
const REMEMBERED_MILLISECONDS = 24 * 60 * 60 * 1000;

const storedTakeover = z.object({
  isAnotherOperating: z.boolean(),
  tookOverAtEpochMilliseconds: z.nullable(z.number()),
});

type StoredTakeover = RecordOf<typeof storedTakeover>;

/**
 * Remembers when this PC took over from another one. What that one has sent to the marketplaces is
 * noted there and not here, so for a day every listing task may have been sent before.
 */
export class OperatingDeviceTakeover {
  readonly #deviceStorage: DeviceStorage;
  /** The newest state, while the device's storage doesn't take it. */
  #notWritten: StoredTakeover | null = null;

  constructor(deviceStorage: DeviceStorage) {
    this.#deviceStorage = deviceStorage;
  }

  /**
   * Notes that another PC is the main one, or may have been until now. Once this PC works, it counts as having
   * just taken over.
   */
  keepThatAnotherOperates(): Promise<DeviceStorageWriteOutcome> {
    return this.#write({ isAnotherOperating: true, tookOverAtEpochMilliseconds: null });
  }

  /** Called with each answer of the server: this PC's own clock may be set at any time. */
  async keepThatThisOperates(serverNow: Date): Promise<void> {
    const tookOverAt = await this.#readTookOverAt();
    if (tookOverAt === null) return;
    const now = serverNow.getTime();
    if (tookOverAt > now) await this.#write(operatingSince(now));
    else if (now - tookOverAt > REMEMBERED_MILLISECONDS) await this.#write(operatingSince(null));
  }

  /**
   * Notes that nobody can read would hold up every task for good. They are given up as if they lay on another
   * PC.
   */
  async replaceUnreadableNotes(
    notes: readonly Pick<KeptRecord<unknown>, 'read' | 'remove'>[],
  ): Promise<void> {
    for (const one of notes) {
      if ((await one.read()) !== null) continue;
      const kept = await this.keepThatAnotherOperates();
      if (kept === DeviceStorageWriteOutcome.WRITTEN) await one.remove();
    }
  }

  /** By this PC's clock. Null when no PC changed hands within the last 24 hours. */
  async readTakeoverTime(clock: Pick<JobClock, 'now' | 'knownServerNow'>): Promise<Date | null> {
    const tookOverAt = await this.#readTookOverAt();
    if (tookOverAt === null) return null;
    // While the server's time isn't known, the takeover counts as having just happened.
    const serverNow = clock.knownServerNow()?.getTime() ?? 0;
    const passed = Math.max(0, serverNow - tookOverAt);
    return passed > REMEMBERED_MILLISECONDS ? null : new Date(clock.now().getTime() - passed);
  }

  /** Infinity, a takeover still to come, when another PC operates or the note is unreadable. */
  async #readTookOverAt(): Promise<number | null> {
    const stored = await this.#read();
    return stored && !stored.isAnotherOperating
      ? stored.tookOverAtEpochMilliseconds
      : Number.POSITIVE_INFINITY;
  }

  /** Null for a value out of shape. */
  async #read(): Promise<StoredTakeover | null> {
    if (this.#notWritten) return this.#notWritten;
    const stored = await this.#deviceStorage.readStoredValue(
      OPERATING_DEVICE_TAKEOVER_STORAGE_NAME,
    );
    if (stored === undefined) return operatingSince(null);
    return fits(storedTakeover, stored) ? stored : null;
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

function operatingSince(tookOverAtEpochMilliseconds: number | null): StoredTakeover {
  return { isAnotherOperating: false, tookOverAtEpochMilliseconds };
}
