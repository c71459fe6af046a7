import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { dirname, join } from 'node:path';
import { localPaths } from './localPaths.ts';

const FILE = join(localPaths.userData ?? '', 'debugging-port');

/** The port of the running Selvio, through which its windows can be looked at; null without one. */
export async function findDebuggingPort(): Promise<number | null> {
  try {
    const port = Number(await readFile(FILE, 'utf8'));
    await fetch(`http://127.0.0.1:${port}/json/version`);
    return port;
  } catch {
    return null;
  }
}

/** For a Selvio that is about to start. One that runs already keeps its port. */
export async function takeDebuggingPort(): Promise<number> {
  const runningPort = await findDebuggingPort();
  if (runningPort !== null) return runningPort;
  const port = await freePort();
  await mkdir(dirname(FILE), { recursive: true });
  await writeFile(FILE, String(port));
  return port;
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
