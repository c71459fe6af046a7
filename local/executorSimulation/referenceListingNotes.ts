import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { ListingSuccess } from './executorPorts.ts';

/** A creation request that may have reached the marketplace. */
export type OpenSending = {
  readonly firstSentAt: number;
  readonly lastSentAt: number;
  readonly titles: readonly string[];
};

type TakeoverNote = { readonly isOtherOperating: boolean; readonly tookOverAt: number | null };

const SENDINGS = 'firstCreationRequestTimes.v1';
const OUTBOX = 'listingReportOutbox.v1';
const TAKEOVER = 'operatingDeviceTakeover.v1';

/** What the executor must still know after a crash. */
export class ReferenceListingNotes {
  readonly #storage: DeviceStorage;
  #lastChange: Promise<void> = Promise.resolve();

  constructor(storage: DeviceStorage) {
    this.#storage = storage;
  }

  async readSending(listingTaskId: string): Promise<OpenSending | null> {
    return (await this.#readSendings())[listingTaskId] ?? null;
  }

  /** Null takes the note back, after a request that surely created nothing. */
  keepSending(listingTaskId: string, sending: OpenSending | null): Promise<void> {
    return this.#inTurn(async () => {
      const { [listingTaskId]: _, ...others } = await this.#readSendings();
      const sendings = sending ? { ...others, [listingTaskId]: sending } : others;
      await this.#storage.writeStoredValue(SENDINGS, sendings);
    });
  }

  async readReports(): Promise<readonly ListingSuccess[]> {
    return ((await this.#storage.readStoredValue(OUTBOX)) ?? []) as readonly ListingSuccess[]; // written below
  }

  keepReport(report: ListingSuccess): Promise<void> {
    return this.#inTurn(async () => {
      await this.#storage.writeStoredValue(OUTBOX, [...(await this.#reportsBut(report)), report]);
    });
  }

  removeReport(report: ListingSuccess): Promise<void> {
    return this.#inTurn(async () => {
      await this.#storage.writeStoredValue(OUTBOX, await this.#reportsBut(report));
    });
  }

  async keepThatOtherOperates(): Promise<void> {
    await this.#keepTakeover({ isOtherOperating: true, tookOverAt: null });
  }

  /** Gives when this PC took over from another one, or null when it never did. */
  async keepThatThisOperates(now: number): Promise<number | null> {
    const note = (await this.#storage.readStoredValue(TAKEOVER)) as TakeoverNote | undefined; // written below
    if (!note?.isOtherOperating) return note?.tookOverAt ?? null;
    await this.#keepTakeover({ isOtherOperating: false, tookOverAt: now });
    return now;
  }

  /** Jobs of two accounts must not overwrite each other's notes. */
  #inTurn(change: () => Promise<void>): Promise<void> {
    this.#lastChange = this.#lastChange.then(change);
    return this.#lastChange;
  }

  async #keepTakeover(note: TakeoverNote): Promise<void> {
    await this.#storage.writeStoredValue(TAKEOVER, note);
  }

  async #reportsBut({ claimId }: ListingSuccess): Promise<readonly ListingSuccess[]> {
    return (await this.readReports()).filter((report) => report.claimId !== claimId);
  }

  async #readSendings(): Promise<Readonly<Record<string, OpenSending>>> {
    return ((await this.#storage.readStoredValue(SENDINGS)) ?? {}) as Record<string, OpenSending>; // written above
  }
}
