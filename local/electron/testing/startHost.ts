import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type * as Electron from 'electron';
import { build } from 'vite';
import { FEW_PROCESSES } from '../../../scripts/chromiumProgram.ts';
import type { DesktopCommandMessage, LocalDesktopCommand } from '../localDesktop.ts';
import type { Ran, Run } from './hostProgram.ts';

/** A folder that goes at the end of the file's tests. */
export function newTestFolder(): { readonly path: string; readonly remove: () => void } {
  const path = mkdtempSync(join(tmpdir(), 'selvio-electron-'));
  return { path, remove: () => rmSync(path, { recursive: true, force: true }) };
}

export async function buildTestPreload(folder: string): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      ssr: join(import.meta.dirname, 'preload.ts'),
      outDir: folder,
      emptyOutDir: false,
      rolldownOptions: { output: { format: 'cjs', entryFileNames: 'preload.cjs' } },
    },
  });
  return join(folder, 'preload.cjs');
}

export async function startHost(userDataFolder: string): Promise<TestHost> {
  const program = fork(join(import.meta.dirname, 'hostProgram.ts'), FEW_PROCESSES, {
    execArgv: [],
    env: {
      ...process.env,
      SELVIO_USER_DATA: userDataFolder,
      SELVIO_HEADLESS: '1',
      SELVIO_DESKTOP_CONTROL: '1',
    },
  });
  const host = new TestHost(program);
  await host.ready;
  return host;
}

export class TestHost {
  readonly exit: Promise<unknown>;
  /** Settles also when the program ends at once, as a second one does. */
  readonly ready: Promise<unknown>;
  readonly #program: ChildProcess;
  #runCount = 0;

  constructor(program: ChildProcess) {
    this.#program = program;
    this.exit = once(program, 'exit');
    this.ready = Promise.race([this.#message((message) => 'isFirst' in message), this.exit]);
  }

  get processId(): number {
    return this.#program.pid ?? 0;
  }

  /** Runs the function in the host process, so it may use nothing but what it is given. */
  async run<Given, Value>(
    work: (electron: typeof Electron, given: Given) => Value,
    given?: Given,
  ): Promise<Awaited<Value>> {
    const runId = ++this.#runCount;
    const answered = this.#message((message) => 'runId' in message && message.runId === runId);
    this.#program.send({ runId, code: String(work), given } satisfies Run);
    const { value, failureText } = (await answered) as Ran; // found by its id
    if (failureText) throw new Error(failureText);
    return value as Awaited<Value>; // what the function gave, over the channel
  }

  act(command: LocalDesktopCommand): void {
    this.#program.send({ commandId: 0, command } satisfies DesktopCommandMessage);
  }

  async stop(): Promise<void> {
    this.act({ kind: 'exit' });
    await this.exit;
  }

  async kill(): Promise<void> {
    this.#program.kill('SIGKILL');
    await this.exit;
  }

  #message(isSought: (message: object) => boolean): Promise<object> {
    const { promise, resolve } = Promise.withResolvers<object>();
    const receive = (message: object) => {
      if (!isSought(message)) return;
      this.#program.off('message', receive);
      resolve(message);
    };
    this.#program.on('message', receive);
    return promise;
  }
}
