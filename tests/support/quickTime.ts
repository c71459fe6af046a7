import type { Page } from 'puppeteer-core';

/** Both as milliseconds of `QuickTime`. */
export type TimeSpan = { readonly from: number; readonly until: number };

/**
 * Time that leaps over what the executor only waits for, so that a night takes minutes. While it works
 * or something is under way, time goes as usual. The servers beside it take `now` as their clock.
 */
export class QuickTime {
  /** When the executor only waited, as far as time leapt over it. */
  readonly waits: TimeSpan[] = [];
  readonly #pcAheadMilliseconds: number;
  #leaptMilliseconds = 0;
  /** Settled while time may leap. */
  #leaping = Promise.withResolvers<void>();
  #mayLeap = false;

  /** This machine's clock stands for the PC's, which may run ahead of the servers' clocks. */
  constructor(pcAheadMilliseconds = 0) {
    this.#pcAheadMilliseconds = pcAheadMilliseconds;
  }

  readonly now = (): Date => new Date(this.#pcNow() - this.#pcAheadMilliseconds);

  /** Loads the executor window anew, so that its clock and timers follow this time. */
  async rule(executorPage: Page): Promise<void> {
    await executorPage.exposeFunction('leapInTime', (from: number, until: number) => {
      if (this.#mayLeap) {
        this.#leaptMilliseconds += Math.max(0, until - this.#pcNow());
        this.waits.push({ from, until });
      }
      return this.#leaptMilliseconds;
    });
    await executorPage.exposeFunction('untilTimeMayLeap', () => this.#leaping.promise);
    await executorPage.evaluateOnNewDocument(leapOverWaits, this.#leaptMilliseconds);
    await executorPage.reload();
  }

  #pcNow(): number {
    return Date.now() + this.#leaptMilliseconds;
  }

  /** Nobody works meanwhile: to be called while Selvio is closed. */
  passWhileClosed(milliseconds: number): void {
    this.#leaptMilliseconds += milliseconds;
  }

  /** Time leaps only while the work goes on. Otherwise the executor waits as it does for a seller. */
  async leapWhile<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#mayLeap = true;
    this.#leaping.resolve();
    try {
      return await work();
    } finally {
      this.#mayLeap = false;
      this.#leaping = Promise.withResolvers();
    }
  }
}

/** Runs in the page, from its source text. */
function leapOverWaits(leaptBefore: number): void {
  type Timer = { dueAt: number; readonly run: () => void; readonly every: number | null };
  /** Nothing under way for so long, in real milliseconds, counts as waiting. */
  const QUIET_MILLISECONDS = 8;
  /** No leap is longer, even while no timer is set. */
  const LONGEST_LEAP_MILLISECONDS = 60_000;
  /** Until the test is asked again whether time leaps. */
  const REFUSAL_MILLISECONDS = 30;
  const test = window as unknown as {
    leapInTime: (from: number, until: number) => Promise<number>;
    untilTimeMayLeap: () => Promise<void>;
  };
  const RealDate = Date;
  const wait = setTimeout;
  const realPerformanceNow = performance.now.bind(performance);
  const timers = new Map<number, Timer>();
  let leapt = leaptBefore;
  let lastTimerId = 1_000_000;
  let mayLeap = true;
  let underWayCount = 0;
  let lastWorkAt = realPerformanceNow();
  let wake = () => {};

  const now = () => RealDate.now() + leapt;
  const isSettled = () => {
    underWayCount -= 1;
    lastWorkAt = realPerformanceNow();
    wake();
  };

  globalThis.Date = class extends RealDate {
    constructor(...values: []) {
      super(...((values.length > 0 ? values : [now()]) as []));
    }
    static override now = now;
    static override [Symbol.hasInstance](value: unknown): boolean {
      return Object.prototype.toString.call(value) === '[object Date]';
    }
  } as DateConstructor;
  performance.now = () => realPerformanceNow() + leapt;

  const addTimer = (repeats: boolean) =>
    ((run: (...values: unknown[]) => void, milliseconds = 0, ...values: unknown[]) => {
      const every = Math.max(1, milliseconds);
      lastWorkAt = realPerformanceNow();
      lastTimerId += 1;
      timers.set(lastTimerId, {
        dueAt: now() + every,
        run: () => run(...values),
        every: repeats ? every : null,
      });
      wake();
      return lastTimerId;
    }) as typeof setTimeout;
  const removeTimer = (id?: number) => {
    timers.delete(id ?? 0);
  };
  Object.assign(globalThis, {
    setTimeout: addTimer(false),
    setInterval: addTimer(true),
    clearTimeout: removeTimer,
    clearInterval: removeTimer,
  });

  const realFetch = fetch;
  globalThis.fetch = (...values) => {
    underWayCount += 1;
    const answer = realFetch(...values);
    answer.then(isSettled, isSettled);
    return answer;
  };
  countHostCalls();
  void runTimers();

  /** What the window asks of the host goes through events of this page. */
  function countHostCalls(): void {
    const dispatch = dispatchEvent.bind(window);
    let isHearing = false;
    window.dispatchEvent = (event) => {
      if (!isHearing && event.type.endsWith(':preload')) {
        isHearing = true;
        addEventListener(event.type.replace(/preload$/, 'page'), (answer) => {
          const { kind, value } = (answer as CustomEvent).detail;
          if (kind === 'answer' && value?.kind === 'promise') underWayCount += 1;
          if (kind === 'settle') isSettled();
        });
      }
      return dispatch(event);
    };
  }

  async function waitForPermission(): Promise<void> {
    mayLeap = false;
    await test.untilTimeMayLeap();
    await new Promise((resolve) => wait(resolve, REFUSAL_MILLISECONDS));
    mayLeap = true;
    wake();
  }

  function nextDueAt(): number {
    const latest = now() + LONGEST_LEAP_MILLISECONDS;
    return Math.min(latest, ...[...timers.values()].map(({ dueAt }) => dueAt));
  }

  async function runTimers(): Promise<void> {
    for (;;) {
      const due = [...timers].filter(([, { dueAt }]) => dueAt <= now());
      due.sort(([, one], [, other]) => one.dueAt - other.dueAt);
      for (const [id, timer] of due) {
        if (!timers.has(id)) continue;
        if (timer.every === null) timers.delete(id);
        else timer.dueAt = now() + timer.every;
        lastWorkAt = realPerformanceNow();
        timer.run();
        // What a timer sets off at once comes before the next timer.
        await new Promise((resolve) => wait(resolve, 0));
      }
      if (due.length > 0) continue;
      const quietInMilliseconds =
        mayLeap && underWayCount === 0
          ? lastWorkAt + QUIET_MILLISECONDS - realPerformanceNow()
          : Number.POSITIVE_INFINITY;
      const next = nextDueAt();
      if (quietInMilliseconds <= 0 && next - now() > 2) {
        const before = leapt;
        leapt = await test.leapInTime(now() - (realPerformanceNow() - lastWorkAt), next);
        if (leapt === before) void waitForPermission();
        continue;
      }
      // A new timer, or the end of something under way, cuts this wait short.
      await new Promise<void>((resolve) => {
        wake = resolve;
        wait(resolve, Math.max(1, Math.min(nextDueAt() - now(), quietInMilliseconds)));
      });
    }
  }
}
