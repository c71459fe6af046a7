import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createReleaseUpdater } from './releaseUpdater.ts';

const electron = vi.hoisted(() => ({
  app: { getVersion: () => '1.0.0', quit: () => {} },
  autoUpdater: null as unknown,
}));
electron.autoUpdater = new EventEmitter();
vi.mock('electron', () => electron);
vi.mock('../hostLog.ts');

const folder = mkdtempSync(join(tmpdir(), 'selvio-updater-'));
afterAll(() => {
  vi.unstubAllGlobals();
  rmSync(folder, { recursive: true });
});

test('an installer that does not start keeps Selvio running, and the next try installs', async () => {
  const system = { platform: { value: 'win32' }, resourcesPath: { value: folder } };
  vi.stubGlobal('process', Object.create(process, system));
  // The library itself, with our Electron.
  const load = createRequire(import.meta.url);
  const place = load.resolve('electron');
  load.cache[place] = Object.assign(new Module(place), { loaded: true, exports: electron });
  const { autoUpdater: library } = load('electron-updater');

  const events: string[] = [];
  electron.app.quit = () => events.push('quit');
  const updater = await createReleaseUpdater({
    onEvent: ({ kind }) => events.push(kind),
    onInstallQuits: () => events.push('install'),
    onFailedInstallQuits: () => events.push('failed install'),
  });
  const installer = join(folder, 'installer.exe');
  writeFileSync(installer, 'no program');
  library.downloadedUpdateHelper = { file: installer, downloadedFileInfo: {} };
  library.emit('update-downloaded', { version: '2.0.0', downloadedFile: installer });

  expect(await updater.install({ isSilent: true })).toBe(false);
  await vi.waitFor(() => expect(events).toContain('quit'));
  expect(events).toEqual(['DOWNLOADED', 'FAILED', 'failed install', 'quit']);
  library.downloadedUpdateHelper.file = process.execPath; // starts, and ends at once
  expect(await updater.install({ isSilent: true })).toBe(true);
  expect(events.slice(4)).toEqual(['install', 'quit']);
});
