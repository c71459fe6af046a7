import { mkdtempDisposable, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

it('a second start keeps the port of the first, whose Chromium is still on its way', async () => {
  await using folder = await mkdtempDisposable(join(tmpdir(), 'selvio-'));
  vi.stubEnv('SELVIO_USER_DATA', folder.path);
  const { takeDebuggingPort } = await import('./debuggingPort.ts');
  const takeAfterStartOf = async (processId: number) => {
    await writeFile(join(folder.path, 'debugging-port'), `1 ${processId}`);
    return takeDebuggingPort();
  };
  expect(await takeAfterStartOf(process.ppid)).toEqual({ port: 1, isRunningAlready: true });
  // Of an earlier start that had the same id.
  expect(await takeAfterStartOf(process.pid)).toMatchObject({ isRunningAlready: false });
});
