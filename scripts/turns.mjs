import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

const root = resolve(import.meta.dirname, '..');

/**
 * Of the processes that want to do the same in this folder, one does it and the others wait. The turn is
 * a local socket: it ends with `close()`, and with its process, however that ends. Null once there is
 * nothing to wait for any more.
 */
export async function takeTurn(name, { waitingText, isDone = () => false }) {
  const id = createHash('sha256').update(`${root} ${name}`).digest('hex').slice(0, 32);
  const address =
    process.platform === 'win32' ? `\\\\.\\pipe\\selvio-${id}` : join(tmpdir(), `selvio-${id}`);
  for (let tries = 1; ; tries += 1) {
    const turn = await listenAt(address);
    if (turn) return turn;
    if (!(await isAnswering(address))) {
      rmSync(address, { force: true }); // left by a process that was killed
      continue;
    }
    if (isDone()) return null;
    if (tries === 1) console.log(waitingText);
    await wait(200);
  }
}

function listenAt(address) {
  return new Promise((settle, fail) => {
    const server = createServer((connection) => connection.destroy());
    server.on('error', (failure) => (failure.code === 'EADDRINUSE' ? settle(null) : fail(failure)));
    server.listen(address, () => settle(server.unref()));
  });
}

function isAnswering(address) {
  return new Promise((settle) => {
    const connection = connect(address, () => {
      connection.destroy();
      settle(true);
    });
    connection.on('error', () => settle(false));
  });
}
