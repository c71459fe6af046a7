import { mkdtempDisposable } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

it('a second start keeps the port of the first, whose Chromium is still on its way', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'selvio-'));
  vi.stubEnv('SELVIO_USER_DATA', folder.path);
  const { takeDebuggingPort } = await import('./debuggingPort.ts');
  const { port } = await takeDebuggingPort();
  expect(await takeDebuggingPort()).toEqual({ port, isRunningAlready: true });
});
