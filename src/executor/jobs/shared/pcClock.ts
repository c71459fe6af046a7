import type { WaitClock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';

export type JobClock = WaitClock & {
  /** By the server's clock, which is right, as far as it is known. */
  readonly serverNow: () => Date;
  /** Null until the server has told it since the clock was set, or the PC woke. */
  readonly knownServerNow: () => Date | null;
};

/** Anybody may set the clock. The uptime only grows, and may stand still while the PC sleeps. */
type MillisecondsOfPc = { readonly clock: () => number; readonly uptime: () => number };

/** A span in which clock and uptime ran evenly. */
type SteadyTime = {
  readonly from: number;
  readonly until: number;
  /** When the uptime was 0, by the clock of this span. */
  readonly uptimeBeganAt: number;
  /** Null until the server has told its time. */
  readonly serverAheadMilliseconds: number | null;
};

/** The system corrects its clock a little all the time. */
const UNNOTICED_LEAP_MILLISECONDS = 1000;

/** The clock of the seller's PC, watched since Selvio's start. */
export class PcClock implements JobClock {
  readonly #pc: MillisecondsOfPc;
  readonly #startedAt: number;
  readonly #earlier: SteadyTime[] = [];
  #latest: SteadyTime;

  constructor(pc: MillisecondsOfPc) {
    this.#pc = pc;
    this.#startedAt = pc.clock();
    this.#latest = this.#steadyTimeFrom(this.#startedAt);
  }

  now(): Date {
    const now = this.#pc.clock();
    const begun = this.#steadyTimeFrom(now);
    const { uptimeBeganAt } = begun;
    const leap = Math.abs(uptimeBeganAt - this.#latest.uptimeBeganAt);
    if (leap <= UNNOTICED_LEAP_MILLISECONDS) {
      const from = Math.min(this.#latest.from, now);
      const until = Math.max(this.#latest.until, now);
      this.#latest = { ...this.#latest, from, until, uptimeBeganAt };
    } else {
      this.#earlier.push(this.#latest);
      this.#latest = begun;
    }
    return new Date(now);
  }

  nowAfter(noted: Date): Date {
    const now = this.now().getTime();
    const notedAt = noted.getTime();
    const times = [...this.#earlier, this.#latest];
    // A time that lies in no span of this run was noted before Selvio's start, whatever the clock said.
    const { serverAheadMilliseconds, until, uptimeBeganAt } = times.findLast(
      (one) => one.from <= notedAt && notedAt <= one.until,
    ) ?? { ...(times[0] ?? this.#latest), until: this.#startedAt };
    const since = Math.min(notedAt, until);
    const passedAwake = uptimeBeganAt + this.#pc.uptime() - since;
    const aheadNow = this.#latest.serverAheadMilliseconds;
    // Only the server's time tells a sleep from a clock that was set. It may be missing, or set back itself:
    // the time awake has passed in any case.
    const passed =
      serverAheadMilliseconds === null || aheadNow === null
        ? passedAwake
        : Math.max(passedAwake, now + aheadNow - (since + serverAheadMilliseconds));
    return new Date(notedAt > now ? notedAt + passed : Math.min(notedAt + passed, now));
  }

  serverNow(): Date {
    return this.knownServerNow() ?? this.now();
  }

  knownServerNow(): Date | null {
    const now = this.now().getTime();
    const { serverAheadMilliseconds } = this.#latest;
    return serverAheadMilliseconds === null ? null : new Date(now + serverAheadMilliseconds);
  }

  /**
   * Takes the time from the server's answer to a request sent at `sentAt`. This PC's clock is right if that
   * time lies between the request and now.
   */
  receiveServerNow(serverNow: Date, sentAt: Date): void {
    const now = this.now().getTime();
    const sent = sentAt.getTime();
    // The clock was set meanwhile, or the PC has slept.
    if (sent < this.#latest.from || sent > now) return;
    const server = serverNow.getTime();
    const serverAheadMilliseconds = server - Math.min(Math.max(server, sent), now);
    this.#latest = { ...this.#latest, serverAheadMilliseconds };
  }

  #steadyTimeFrom(from: number): SteadyTime {
    const uptimeBeganAt = from - this.#pc.uptime();
    return { from, until: from, uptimeBeganAt, serverAheadMilliseconds: null };
  }
}
