import type { Rectangle } from 'electron';
import type { SimulatedPc } from './simulatedPc.ts';

const LONGEST_END_MILLISECONDS = 150_000;
/** A window that died is opened again after ten seconds. */
const LONGEST_WITHOUT_EXECUTOR_MILLISECONDS = 30_000;
const LONGEST_HANG_MILLISECONDS = 160_000;
const LONGEST_WITHOUT_REREADING_MILLISECONDS = 70_000;
const LONGEST_QUESTION_LOADING_MILLISECONDS = 10_000;
const LONGEST_WINDOW_LOADING_MILLISECONDS = 10_000;
const DEVICE_ID_ARGUMENT = '--selvio-device-id=';

/** What must hold after every step. */
export class HostInvariants {
  readonly #pc: SimulatedPc;
  #deviceId: string | null = null;
  #isWithoutExecutorSince: number | null = null;
  #isAwakeInVainSince: number | null = null;

  constructor(pc: SimulatedPc) {
    this.#pc = pc;
  }

  check(): void {
    const { host, isRunning, end, time } = this.#pc;
    for (const role of ['main', 'executor'] as const) {
      if (host.windowsOf(role).length > 1) this.#pc.break(`two windows: ${role}`);
    }
    if (isRunning && end && time.now() - end.since > LONGEST_END_MILLISECONDS) {
      this.#pc.break(`Selvio does not end (${end.cause})`);
    }
    this.#checkHang();
    this.#checkExecutor();
    this.#checkDeviceId();
    this.#checkSetting();
    this.#checkPlace();
  }

  #checkHang(): void {
    const { host, time } = this.#pc;
    for (const { page } of host.windows) {
      const hangsFor = time.now() - (page.hangsSince ?? time.now());
      if (hangsFor > LONGEST_HANG_MILLISECONDS) this.#pc.break(`a page hangs: ${page.role}`);
    }
  }

  #checkExecutor(): void {
    const { host, isRunning, isLoggedIn, isLoggingOut, arePagesUnloadable, end, time } = this.#pc;
    const isHeldUp = isLoggingOut || arePagesUnloadable || this.#pc.fileTroubles.size > 0;
    const isDue = isRunning && isLoggedIn && !isHeldUp && !end;
    // Without the PC's id no executor starts in its window.
    const isMissed =
      isDue && !host.windowsOf('executor').some((one) => one.page.isLoaded && deviceIdOf(one));
    this.#isWithoutExecutorSince = isMissed ? (this.#isWithoutExecutorSince ?? time.now()) : null;
    const missedFor = time.now() - (this.#isWithoutExecutorSince ?? time.now());
    if (missedFor > LONGEST_WITHOUT_EXECUTOR_MILLISECONDS) this.#pc.break('no executor works');
  }

  /** The PC's id never changes. A window may lack it while its file can't be read. */
  #checkDeviceId(): void {
    for (const window of this.#pc.host.windows) {
      const deviceId = deviceIdOf(window);
      if (!deviceId) continue;
      this.#deviceId ??= deviceId;
      if (deviceId !== this.#deviceId) this.#pc.break('the PC has another id');
    }
  }

  #checkSetting(): void {
    const { host, isRunning, keepsPcAwake, end, fileTroubles, time } = this.#pc;
    const isAwake = host.powerSaveBlocks.size > 0;
    const isStarted = isRunning && host.trayMenu.length > 0 && !end;
    if (isStarted && keepsPcAwake && !isAwake) this.#pc.break('the PC may fall asleep');
    const isInVain = isStarted && isAwake && !keepsPcAwake && fileTroubles.size === 0;
    this.#isAwakeInVainSince = isInVain ? (this.#isAwakeInVainSince ?? time.now()) : null;
    const awakeFor = time.now() - (this.#isAwakeInVainSince ?? time.now());
    if (awakeFor > LONGEST_WITHOUT_REREADING_MILLISECONDS) this.#pc.break('the PC never sleeps');
  }

  #checkPlace(): void {
    for (const { area, isShown } of this.#pc.host.windowsOf('main')) {
      const isInReach = this.#pc.screens.some((screen) => isTitleOn(area, screen));
      if (isShown && !isInReach) this.#pc.break('the main window is out of reach');
    }
  }
}

/** Whoever starts Selvio has one that runs, unless something else comes in between. */
export function expectSelvioAfterStart(pc: SimulatedPc): void {
  const isEndingAlready = pc.end !== null;
  const disturbancesBefore = pc.disturbances;
  // A Selvio that is still ending has its work to finish first. Files that are held are no reason to wait.
  const limit = isEndingAlready
    ? LONGEST_END_MILLISECONDS + LONGEST_WITHOUT_EXECUTOR_MILLISECONDS
    : LONGEST_WINDOW_LOADING_MILLISECONDS;
  pc.time.runAfter(limit, () => {
    if (pc.disturbances > disturbancesBefore || pc.arePagesUnloadable) return;
    const isShown = pc.host.windowsOf('main').some((window) => window.isShown);
    if (!pc.isRunning || !isShown) {
      pc.break(`Selvio was started${isEndingAlready ? ' while it ended' : ''}, and is not there`);
    }
  });
}

/** Whoever quits is asked, or sees that Selvio is ending. */
export function expectQuestionBeforeQuit(pc: SimulatedPc): void {
  if (pc.end) return;
  const disturbancesBefore = pc.disturbances;
  // A hanging window is closed, and the question with it.
  const isWindowHanging = pc.host.windowsOf('main').some(({ page }) => page.hangsSince !== null);
  pc.time.runAfter(LONGEST_QUESTION_LOADING_MILLISECONDS, () => {
    const isDisturbed =
      pc.disturbances > disturbancesBefore ||
      isWindowHanging ||
      pc.areQuestionsFailing ||
      pc.fileTroubles.size > 0;
    if (!isDisturbed && !pc.isQuitQuestionOpen() && !pc.end)
      pc.break('nobody asked before the quit');
  });
}

function deviceIdOf(window: { readonly argumentsOfPage: readonly string[] }): string | undefined {
  return window.argumentsOfPage.find((text) => text.startsWith(DEVICE_ID_ARGUMENT));
}

function isTitleOn({ x, y, width }: Rectangle, screen: Rectangle): boolean {
  const left = Math.max(x, screen.x);
  const right = Math.min(x + width, screen.x + screen.width);
  return right - left >= 100 && y >= screen.y - 10 && y + 20 <= screen.y + screen.height;
}
