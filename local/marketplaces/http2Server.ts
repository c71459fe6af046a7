import { createHash, X509Certificate } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { Server } from 'node:http';
import { createSecureServer } from 'node:http2';
import type { Socket } from 'node:net';
import { join } from 'node:path';

/** Good for this machine's own names and nothing else, so its key is no secret. */
export const CERTIFICATE_FILE = join(import.meta.dirname, 'thisMachine.crt.pem');

/** Chromium speaks HTTP/2 only with a certificate. Other programs may come with HTTP/1. */
export function createHttp2Server(): Server {
  const sockets = new Set<Socket>();
  const server = createSecureServer({
    allowHTTP1: true,
    cert: readFileSync(CERTIFICATE_FILE),
    key: readFileSync(join(import.meta.dirname, 'thisMachine.key.pem')),
  });
  server.on('connection', (socket: Socket) => {
    sockets.add(socket);
    socket.once('close', () => sockets.delete(socket));
  });
  const closeAllConnections = () => {
    for (const socket of sockets) socket.destroy();
  };
  return Object.assign(server, { closeAllConnections }) as unknown as Server; // its requests and answers have the same members
}

/** Has a Chromium believe the certificate. */
export function certificateSwitch(): string {
  const { publicKey } = new X509Certificate(readFileSync(CERTIFICATE_FILE));
  const keyHash = createHash('sha256').update(publicKey.export({ type: 'spki', format: 'der' }));
  return `--ignore-certificate-errors-spki-list=${keyHash.digest('base64')}`;
}
