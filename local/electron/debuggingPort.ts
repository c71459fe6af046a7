import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { dirname, join } from 'node:path';
import { isRunning } from '#local/isRunning.ts';
import { localPaths } from './localPaths.ts';

const FILE = join(localPaths.userData ?? '', 'debugging-port');

/** The port of the running Selvio, through which its windows can be looked at; null without one. */
export async function findDebuggingPort(): Promise<number | null> {
  const { port } = await readTaken();
  return (await isAnswering(port)) ? port : null;
}

/** For a Selvio that is about to start. One that runs already keeps its port. */
export async function takeDebuggingPort(): Promise<{ port: number; isRunningAlready: boolean }> {
  const taken = await readTaken();
  // Its Chromium may still be on its way. In a container each start may have the id of the last one.
  const isStarterRunning =
    taken.starterProcessId !== process.pid && isRunning(taken.starterProcessId);
  if (isStarterRunning || (await isAnswering(taken.port))) {
    return { port: taken.port, isRunningAlready: true };
  }
  const port = await freePort();
  await mkdir(dirname(FILE), { recursive: true });
  await writeFile(FILE, `${port} ${process.pid}`);
  return { port, isRunningAlready: false };
}

async function readTaken(): Promise<{ port: number; starterProcessId: number }> {
  const text = await readFile(FILE, 'utf8').catch(() => '');
  const [port, starterProcessId] = text.split(' ').map(Number);
  return { port: port ?? Number.NaN, starterProcessId: starterProcessId ?? Number.NaN };
}

async function isAnswering(port: number): Promise<boolean> {
  return fetch(`http://127.0.0.1:${port}/json/version`).then(
    () => true,
    () => false,
  );
}

/**
 * A port below those that systems hand out by themselves, or another program may get it before
 * Chromium has started.
 */
export async function freePort(): Promise<number> {
  for (;;) {
    const port = randomInt(10_000, 32_000);
    const server = createServer().listen(port, '127.0.0.1');
    try {
      await once(server, 'listening');
    } catch {
      continue; // taken
    }
    server.close();
    await once(server, 'close');
    return port;
  }
}
