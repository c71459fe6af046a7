import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import {
  type DeviceStorage,
  LocalStorageDeviceStorage,
} from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { SimulatedTime } from './simulatedTime.ts';

export enum PcInterruption {
  CRASH = 'CRASH',
  SLEEP = 'SLEEP',
}

/** Comes when the executor's work reaches this place next. */
export type PlannedInterruption = {
  readonly interruption: PcInterruption;
  readonly action: string;
  readonly isActionDone: boolean;
};

/** Keeps what is stored, and loses everything else when it dies. */
export class SimulatedPc {
  readonly deviceId: string;
  readonly deviceStorage: DeviceStorage;
  readonly #time: SimulatedTime;
  readonly #onInterruption: (pc: SimulatedPc, interruption: PcInterruption) => void;
  readonly #stored = new LocalStorageDeviceStorage(newMemoryStorage());
  readonly #stepsAfterSleep: (() => void)[] = [];
  #planned: PlannedInterruption | null = null;
  #life = 0;
  #fellAsleepAt = 0;
  #lastWokeAt = 0;
  #sleptMilliseconds = 0;
  /** How far its clock is ahead. */
  clockOffsetMilliseconds = 0;
  isRunning = true;
  isAsleep = false;
  /** That a product's photos take from the server. */
  photosMilliseconds = 0;
  /** Nothing new can be stored. */
  isDiskFull = false;

  constructor(
    deviceId: string,
    time: SimulatedTime,
    onInterruption: (pc: SimulatedPc, interruption: PcInterruption) => void,
  ) {
    this.deviceId = deviceId;
    this.#time = time;
    this.#onInterruption = onInterruption;
    const stored = this.#stored;
    this.deviceStorage = {
      readStoredValue: (name) => stored.readStoredValue(name),
      writeStoredValue: (name, value) =>
        this.#store(name, async () =>
          this.isDiskFull
            ? DeviceStorageWriteOutcome.NOT_WRITTEN
            : stored.writeStoredValue(name, value),
        ),
      removeStoredValue: (name) => this.#store(name, () => stored.removeStoredValue(name)),
    };
  }

  get isInUse(): boolean {
    return this.isRunning && !this.isAsleep;
  }

  /** By a newer Selvio, or a damaged disk. */
  async spoilStoredValue(storageName: string): Promise<void> {
    await this.#stored.writeStoredValue(storageName, [{ spoilt: true }]);
  }

  now(): Date {
    return new Date(this.#time.now() + this.clockOffsetMilliseconds);
  }

  /** As on a Mac, it stands still while the PC sleeps. */
  uptime(): number {
    return this.#time.now() - this.#sleptMilliseconds;
  }

  planInterruption(planned: PlannedInterruption | null): void {
    this.#planned = planned;
  }

  /** True when the PC has died, here or a moment ago in the work for another account. */
  isDeadAt(action: string, isActionDone: boolean): boolean {
    const planned = this.#planned;
    if (planned?.action === action && planned.isActionDone === isActionDone) {
      this.#planned = null;
      if (planned.interruption === PcInterruption.CRASH) this.#crash();
      else this.fallAsleep();
    }
    return !this.isRunning;
  }

  fallAsleep(): void {
    if (!this.isRunning || this.isAsleep) return;
    this.isAsleep = true;
    this.#fellAsleepAt = this.#time.now();
    this.#onInterruption(this, PcInterruption.SLEEP);
  }

  wakeUp(): void {
    if (!this.isAsleep) return;
    this.isAsleep = false;
    this.#lastWokeAt = this.#time.now();
    this.#sleptMilliseconds += this.#lastWokeAt - this.#fellAsleepAt;
    for (const step of this.#stepsAfterSleep.splice(0)) this.#time.runAfter(0, step);
  }

  hasSleptSince(moment: number): boolean {
    return this.#lastWokeAt > moment;
  }

  runAfter(milliseconds: number, run: () => void): () => void {
    if (!this.isRunning) return () => {};
    return this.#time.runAfter(milliseconds, this.#inThisLife(run));
  }

  /** Runs in the life in which it was planned, and after a sleep that it falls into. */
  #inThisLife(run: () => void): () => void {
    const life = this.#life;
    const step = (): void => {
      if (life !== this.#life) return;
      if (this.isAsleep) this.#stepsAfterSleep.push(step);
      else run();
    };
    return step;
  }

  #crash(): void {
    if (!this.isRunning) return;
    this.#life += 1;
    this.#stepsAfterSleep.length = 0;
    this.isAsleep = false;
    this.isRunning = false;
    this.#onInterruption(this, PcInterruption.CRASH);
  }

  #store<Outcome>(storageName: string, store: () => Promise<Outcome>): Promise<Outcome> {
    const action = `store ${storageName}`;
    if (this.isDeadAt(action, false)) return never();
    const outcome = store();
    if (this.isDeadAt(action, true)) return never();
    // Whoever waits for it goes on when the PC has woken.
    return this.isAsleep
      ? new Promise((resolve) => this.runAfter(0, () => resolve(outcome)))
      : outcome;
  }
}

/** What a dead PC still waits for. */
export function never<Answer>(): Promise<Answer> {
  return new Promise(() => {});
}
