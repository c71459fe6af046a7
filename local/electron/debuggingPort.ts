import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:net';

/**
 * A port below those that systems hand out by themselves, or another program may get it before
 * Chromium has started.
 */
export async function freePort(): Promise<number> {
  for (;;) {
    // 10080 is one that browsers and fetch refuse to speak to.
    const port = randomInt(10_081, 32_000);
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
