import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Gives the port, which is a free one where none is asked for. */
export async function listen(server: Server, ipAddress = '127.0.0.1', port = 0): Promise<number> {
  // Whoever sits in the same busy program may hear too late that a kept connection has ended.
  server.keepAliveTimeout = 0;
  server.listen(port, ipAddress);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port; // it listens on a port, not on a pipe
}

/** Hangs up on whoever is still connected. */
export async function closeServer(server: Server): Promise<void> {
  if (!server.listening) return;
  const closed = once(server, 'close');
  server.close();
  server.closeAllConnections();
  await closed;
}
