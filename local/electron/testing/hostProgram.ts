// A host process that runs what a test sends it.
import * as electron from '../index.ts';

export type Run = { readonly runId: number; readonly code: string; readonly given: unknown };
export type Ran = {
  readonly runId: number;
  readonly value?: unknown;
  readonly failureText?: string;
};

electron.protocol.registerSchemesAsPrivileged([
  { scheme: 'shop', privileges: { standard: true, secure: true } },
]);
const isFirst = electron.app.requestSingleInstanceLock({ from: process.pid });
electron.app.on('window-all-closed', () => {});
electron.app.whenReady().then(() => {
  electron.protocol.handle('shop', ({ url }) => {
    const headers = { 'content-type': 'text/html', 'content-security-policy': "script-src 'self'" };
    return new URL(url).pathname === '/script.js'
      ? new Response('window.seenAtStart = typeof shopBridge;', {
          headers: { 'content-type': 'text/javascript' },
        })
      : new Response('<title>Shop</title><script src="/script.js"></script>', { headers });
  });
  process.send?.({ isFirst });
});
if (!isFirst) electron.app.quit();

process.on('message', async (message: Run) => {
  if (!('runId' in message)) return;
  const { runId, code, given } = message;
  try {
    const run = new Function(`return (${code})`)();
    process.send?.({ runId, value: await run(electron, given) } satisfies Ran);
  } catch (failure) {
    process.send?.({ runId, failureText: String(failure) } satisfies Ran);
  }
});
