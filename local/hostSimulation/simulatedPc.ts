import type { Rectangle } from 'electron';
import { preventableEvent } from '#local/electron/preventableEvent.ts';
import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { SimulatedTime } from '#local/executorSimulation/simulatedTime.ts';
import { SelvioHost } from '#main/selvioHost.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { FileTrouble, HostAsking, HostWorld } from './hostWorld.ts';
import { beginHostProcess, type HostProcess } from './simulatedElectron.ts';

const SCREEN: Rectangle = { x: 0, y: 0, width: 1920, height: 1080 };
const SECOND_SCREEN: Rectangle = { ...SCREEN, x: 1920 };

const QUIT_BUTTON = '終了する';

/** Why Selvio may end. */
export enum EndCause {
  CONFIRMED_QUIT = 'CONFIRMED_QUIT',
  SESSION_END = 'SESSION_END',
  INSTALLER = 'INSTALLER',
}

/** A PC with its seller. What must hold on it stands in `hostInvariants.ts`. */
export class SimulatedPc implements HostWorld {
  readonly time = new SimulatedTime();
  readonly random: SeededRandom;
  readonly files = new Map<string, string>();
  readonly fileTroubles = new Set<FileTrouble>();
  readonly events: string[] = [];
  host: HostProcess = beginHostProcess();
  isRunning = false;
  screens: readonly Rectangle[] = [SCREEN];
  arePagesUnloadable = false;
  areQuestionsFailing = false;

  isLoggedIn = false;
  /** Until the answer nobody knows whether the executor works. */
  isLoggingOut = false;
  keepsPcAwake = false;
  end: { readonly cause: EndCause; readonly since: number } | null = null;
  /** What else would explain that a start shows no window. */
  disturbances = 0;
  isQuitQuestionOpen = (): boolean => false;
  broken: string | null = null;

  constructor(random: SeededRandom) {
    this.random = random;
  }

  tell(event: string): void {
    const seconds = (this.time.now() - new SimulatedTime().now()) / 1000;
    this.events.push(`${seconds.toFixed(1).padStart(8)} s  ${event}`);
  }

  break(what: string): void {
    this.broken ??= what;
  }

  /** As the seller, the system or an installer does it. */
  start(): void {
    if (this.isRunning) {
      this.host.events.emit('second-instance');
      return;
    }
    const host = beginHostProcess();
    this.host = host;
    this.isRunning = true;
    this.end = null;
    // While Selvio runs, the system itself brings its window back into sight.
    this.screens = this.random.pick([[SCREEN], [SCREEN, SECOND_SCREEN]]);
    const selvio = new SelvioHost();
    selvio.register();
    host.ready.promise.then(() => selvio.start());
    this.runInHost(300, host.ready.resolve);
  }

  /** Nothing that the process still waits for happens any more. */
  kill(): void {
    this.isRunning = false;
    for (const window of [...this.host.windows]) window.page.destroy();
    this.host.windows.clear();
  }

  /** The system asks each window, and waits for the process only when one prevents it. */
  endSession(): void {
    this.endBy(EndCause.SESSION_END);
    const event = preventableEvent({});
    for (const window of this.host.windows) window.emit('query-session-end', event);
    if (!event.defaultPrevented) this.kill();
  }

  endBy(cause: EndCause): void {
    this.end ??= { cause, since: this.time.now() };
  }

  runInHost = (milliseconds: number, run: () => void): (() => void) => {
    const { host } = this;
    return this.time.runAfter(milliseconds, () => {
      if (this.isRunning && this.host === host) run();
    });
  };

  askSeller(button: string, isOpen: () => boolean): Promise<{ readonly response: number }> {
    const isQuitQuestion = button === QUIT_BUTTON;
    if (isQuitQuestion && this.end?.cause === EndCause.CONFIRMED_QUIT) this.end = null;
    if (this.areQuestionsFailing) return Promise.reject(new Error('No box can be shown.'));
    const { promise, resolve } = Promise.withResolvers<{ readonly response: number }>();
    if (isQuitQuestion) this.isQuitQuestionOpen = isOpen;
    this.runInHost(this.random.between(500, 40_000), () => {
      if (!isOpen()) return;
      const isConfirmed = this.random.happens(0.7);
      this.tell(`the seller ${isConfirmed ? 'presses' : 'does not press'} "${button}"`);
      this.disturbances += 1;
      if (isQuitQuestion) {
        this.isQuitQuestionOpen = () => false;
        if (isConfirmed) this.endBy(EndCause.CONFIRMED_QUIT);
      }
      resolve({ response: isConfirmed ? 0 : 1 });
    });
    return promise;
  }

  nearestScreenOf({ x, width }: Rectangle): Rectangle {
    return (x + width / 2 >= SECOND_SCREEN.x && this.screens[1]) || SCREEN;
  }

  receiveMainPage(ask: HostAsking): void {
    this.isLoggingOut = false;
    if (this.isLoggedIn) {
      void ask(BRIDGE_MEMBERS.executorWindowForSelvioLogin.openExecutorWindowAfterLogin);
    }
  }

  receiveExecutorCutOff(): void {
    if (this.isRunning) this.break('the executor was cut off');
  }

  receiveInstallerStart = (): void => {
    this.tell('an installer starts');
    this.disturbances += 1;
    this.end = { cause: EndCause.INSTALLER, since: this.time.now() };
  };

  receiveExit(): void {
    const { successorCount } = this.host;
    const { end } = this;
    this.tell('Selvio has ended');
    if (!end) this.break('Selvio ended without a reason');
    this.kill();
    const startCount = successorCount + (end?.cause === EndCause.INSTALLER ? 1 : 0);
    if (startCount > 1) this.break(`${startCount} Selvios start`);
    if (startCount > 0) this.time.runAfter(5000, () => this.start());
  }
}
