import { createHash } from 'node:crypto';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';

type SecondInstance = {
  readonly argv: string[];
  readonly workingDirectory: string;
  readonly additionalData: unknown;
};

/** What the lock's thread writes into the state that it shares, which is 0 until then. */
const TAKEN = 1;
const HELD_BY_ANOTHER = 2;

let lock: Worker | null = null;

/**
 * The lock is a local socket that only one process can listen on. It answers at once, as Electron's
 * does, so a thread of its own waits for the socket. False when another process of the same folder has
 * it, which then hears of this one.
 */
export function takeInstanceLock(
  folder: string,
  self: SecondInstance,
  onSecondInstance: (second: SecondInstance) => void,
): boolean {
  const state = new Int32Array(new SharedArrayBuffer(4));
  const worker = new Worker(
    `(${holdLock})(require('node:worker_threads'), require('node:net'), require('node:fs'))`,
    {
      eval: true,
      workerData: {
        address: addressOf(folder),
        self: JSON.stringify(self),
        state,
        TAKEN,
        HELD_BY_ANOTHER,
      },
    },
  );
  worker.unref();
  Atomics.wait(state, 0, 0);
  if (state[0] !== TAKEN) return false;
  worker.on('message', onSecondInstance);
  worker.unref();
  lock = worker;
  return true;
}

export async function releaseInstanceLock(): Promise<void> {
  await lock?.terminate();
}

/** Linux and Windows forget such an address with its process; on macOS a file stays. */
function addressOf(folder: string): string {
  const name = `selvio-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name);
}

/** Runs in the thread from its source text, so it uses nothing from outside itself. */
function holdLock(
  { workerData, parentPort }: typeof import('node:worker_threads'),
  net: typeof import('node:net'),
  fs: typeof import('node:fs'),
): void {
  const { address, self, state, TAKEN, HELD_BY_ANOTHER } = workerData;
  const decide = (decided: number) => {
    Atomics.store(state, 0, decided);
    Atomics.notify(state, 0);
  };
  const server = net.createServer((connection) => {
    let text = '';
    connection.setEncoding('utf8');
    connection.on('data', (part) => {
      text += part;
    });
    connection.on('end', () => parentPort?.postMessage(JSON.parse(text)));
    connection.on('error', () => {});
  });
  server.on('listening', () => decide(TAKEN));
  server.on('error', () => {
    const holder = net.connect(address, () => holder.end(self));
    holder.on('close', (hadError) => {
      if (!hadError) return decide(HELD_BY_ANOTHER);
      fs.rmSync(address, { force: true }); // left by a process that was killed
      server.listen(address);
    });
    holder.on('error', () => {});
  });
  server.listen(address);
}
