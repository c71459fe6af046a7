import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Page } from 'puppeteer-core';
import { freePort } from '#local/electron/debuggingPort.ts';
import type {
  DesktopCommandMessage,
  DesktopMessage,
  LocalDesktopCommand,
  LocalDesktopState,
} from '#local/electron/localDesktop.ts';
import { SelvioWindows } from '#local/selvioWindows.ts';
import { FEW_PROCESSES, NO_OPTIMISED_CODE } from '../../scripts/chromiumProgram.ts';

const PROGRAM = resolve(import.meta.dirname, '../../dist/local/main.js');

type SelvioStart = {
  /** Kept afterwards. Without one Selvio gets a new folder, which goes when it is stopped. */
  readonly userDataFolder?: string;
  readonly apiBaseUrl?: string;
  /** Origin by name, as in `MARKETPLACE_ORIGINS`. */
  readonly marketplaceOrigins?: Readonly<Record<string, string>>;
  readonly hasExecutorWindow?: boolean;
  readonly environment?: Readonly<Record<string, string>>;
  /** For its Chromium. */
  readonly switches?: readonly string[];
  /** As sellers have it: to measure, or where a page crashes or blocks and the others must not. */
  readonly hasProcessForEachPage?: boolean;
  /** For a test that answers or awaits the requests of a window. */
  readonly hearsRequests?: boolean;
};

export type UserDataFolder = AsyncDisposable & { readonly path: string };

export async function newUserDataFolder(): Promise<UserDataFolder> {
  const path = await mkdtemp(join(tmpdir(), 'selvio-'));
  return {
    path,
    // After a kill Chromium still writes there for a moment.
    [Symbol.asyncDispose]: () => rm(path, { recursive: true, force: true, maxRetries: 20 }),
  };
}

/**
 * The built application in a Chromium without a display. To be stopped in the end, which
 * `await using selvio = await startSelvio()` does by itself.
 */
export async function startSelvio(start: SelvioStart = {}): Promise<RunningSelvio> {
  if (!existsSync(PROGRAM)) throw new Error('Selvio is not built. Run "npm run build" first.');
  const ownFolder = start.userDataFolder ? null : await newUserDataFolder();
  const debuggingPort = await freePort();
  const savingSwitches = start.hasProcessForEachPage ? [] : [...FEW_PROCESSES, NO_OPTIMISED_CODE];
  const program = fork(PROGRAM, [...savingSwitches, ...(start.switches ?? [])], {
    silent: true,
    execArgv: ['--enable-source-maps'],
    env: {
      ...process.env,
      SELVIO_HEADLESS: '1',
      SELVIO_DESKTOP_CONTROL: '1',
      SELVIO_USER_DATA: start.userDataFolder ?? ownFolder?.path,
      E2E_CDP_PORT: String(debuggingPort),
      ...(start.apiBaseUrl ? { SELVIO_API_BASE_URL: start.apiBaseUrl } : {}),
      ...(start.marketplaceOrigins
        ? { SELVIO_MARKETPLACE_ORIGINS: JSON.stringify(start.marketplaceOrigins) }
        : {}),
      ...(start.hasExecutorWindow === false ? {} : { SELVIO_EXECUTOR_WINDOW: '1' }),
      ...start.environment,
    },
  });
  const selvio = new RunningSelvio(program, ownFolder);
  try {
    await selvio.untilDesktop(({ isReady }) => isReady);
    await selvio.connect(debuggingPort, start);
    return selvio;
  } catch (failure) {
    await selvio.stop();
    throw new Error(`Selvio did not start.\n${selvio.log}`, { cause: failure });
  }
}

export class RunningSelvio {
  /** All that the host process has written so far. */
  log = '';
  /** What the host process had used when it last did as it was told. */
  processorMilliseconds = 0;
  readonly #program: ChildProcess;
  readonly #ownFolder: AsyncDisposable | null;
  readonly #exit: Promise<unknown>;
  #windows: SelvioWindows | null = null;
  #desktop: LocalDesktopState | null = null;
  #commandCount = 0;
  readonly #signs = new EventTarget();

  constructor(program: ChildProcess, ownFolder: AsyncDisposable | null) {
    this.#program = program;
    this.#ownFolder = ownFolder;
    this.#exit = once(program, 'exit').then(() => this.#signs.dispatchEvent(new Event('sign')));
    for (const output of [program.stdout, program.stderr]) {
      output?.setEncoding('utf8').on('data', (text) => {
        this.log += text;
      });
    }
    program.on('message', (message) => {
      const desktopMessage = message as DesktopMessage; // the program sends nothing else
      if (desktopMessage.kind === 'state') this.#desktop = desktopMessage.state;
      this.#signs.dispatchEvent(new Event('sign'));
    });
  }

  /** Menus, notices, boxes and all else outside the windows. */
  get desktop(): LocalDesktopState {
    if (!this.#desktop) throw new Error('Selvio has shown nothing yet.');
    return this.#desktop;
  }

  /** Fails when the application ends before. */
  async untilDesktop(isReached: (desktop: LocalDesktopState) => boolean): Promise<void> {
    while (!this.#desktop || !isReached(this.#desktop)) {
      if (this.#program.exitCode !== null || this.#program.signalCode !== null) {
        throw new Error(`Selvio has ended.\n${this.log}`);
      }
      await once(this.#signs, 'sign');
    }
  }

  /** Does what the seller or the system would do outside the windows. */
  async act(command: LocalDesktopCommand): Promise<void> {
    const commandId = ++this.#commandCount;
    const { promise, resolve: settle } = Promise.withResolvers<string | null>();
    const receive = (message: unknown) => {
      const answer = message as DesktopMessage; // the program sends nothing else
      if (answer.kind !== 'done' || answer.commandId !== commandId) return;
      this.processorMilliseconds = answer.processorMilliseconds;
      settle(answer.failureText);
    };
    this.#program.on('message', receive);
    // A program that ends meanwhile takes no message, which its exit tells.
    this.#program.send({ commandId, command } satisfies DesktopCommandMessage, () => undefined);
    const failureText = await Promise.race([promise, this.#exit.then(() => null)]);
    this.#program.off('message', receive);
    if (failureText) throw new Error(failureText);
  }

  /** Waits until it is open. */
  mainPage(): Promise<Page> {
    return this.#connected().mainPage();
  }

  executorPage(): Promise<Page> {
    return this.#connected().executorPage();
  }

  /** Also finds the marketplaces' pages. */
  pageAt(isSought: (address: URL) => boolean): Promise<Page> {
    return this.#connected().pageAt(isSought);
  }

  /** Settles when the application has ended in its own way. */
  async quit(): Promise<void> {
    await this.act({ kind: 'end-session', system: 'other' });
    await this.#exit;
  }

  async kill(): Promise<void> {
    this.#program.kill('SIGKILL');
    await this.#exit;
  }

  async untilExit(): Promise<void> {
    await this.#exit;
  }

  async stop(): Promise<void> {
    await this.#windows?.disconnect();
    if (this.#program.connected) await this.act({ kind: 'exit' });
    await this.#exit;
    await this.#ownFolder?.[Symbol.asyncDispose]();
  }

  [Symbol.asyncDispose](): Promise<void> {
    return this.stop();
  }

  async connect(debuggingPort: number, options: Pick<SelvioStart, 'hearsRequests'>): Promise<void> {
    this.#windows = await SelvioWindows.connect(debuggingPort, options);
  }

  #connected(): SelvioWindows {
    if (!this.#windows) throw new Error('Selvio is not connected.');
    return this.#windows;
  }
}
