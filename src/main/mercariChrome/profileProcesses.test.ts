import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { windowlessChromiumProgramPath } from '../../../scripts/chromiumProgram.ts';
import { endOrphanedChrome, listProfileProcesses } from './profileProcesses.ts';

const userData = vi.hoisted(() => ({ folder: '' }));
vi.mock('electron', () => ({ app: { getPath: () => userData.folder } }));
vi.mock('../hostLog.ts');

let program: ChildProcess;

beforeEach(() => {
  userData.folder = mkdtempSync(join(tmpdir(), 'selvio-orphan-'));
});

afterEach(async () => {
  if (program.exitCode === null && program.signalCode === null) {
    program.kill('SIGKILL');
    await once(program, 'exit');
  }
  await rm(userData.folder, { recursive: true, maxRetries: 5 });
});

function recordLaunch(profileFolder: string): string {
  const recordPath = join(userData.folder, 'mercari-chrome-launch-record.json');
  writeFileSync(recordPath, JSON.stringify({ processId: program.pid, profileFolder }));
  return recordPath;
}

test('the Chrome that a killed Selvio left behind is ended', async () => {
  const profileFolder = join(userData.folder, 'profile');
  program = spawn(windowlessChromiumProgramPath(), [
    '--headless',
    '--no-sandbox',
    '--remote-debugging-port=0',
    `--user-data-dir=${profileFolder}`,
  ]);
  const end = once(program, 'exit');
  await expect.poll(() => existsSync(join(profileFolder, 'Default'))).toBe(true);
  const recordPath = recordLaunch(profileFolder);
  await endOrphanedChrome();
  await end;
  expect(await listProfileProcesses(profileFolder)).toEqual([]);
  expect(existsSync(recordPath)).toBe(false);
});

test('a Chrome that is ending by itself is left to it', async () => {
  const profileFolder = join(userData.folder, 'profile');
  const endSoon = 'setTimeout(() => {}, 500)';
  program = spawn(process.execPath, ['-e', endSoon, '--', `--user-data-dir=${profileFolder}`]);
  const end = once(program, 'exit');
  recordLaunch(profileFolder);
  await endOrphanedChrome();
  expect(await end).toEqual([0, null]);
});

test('another program that has the recorded id by now is left alone', async () => {
  program = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  const recordPath = recordLaunch(join(userData.folder, 'profile'));
  await endOrphanedChrome();
  expect(program.exitCode ?? program.signalCode).toBeNull();
  expect(existsSync(recordPath)).toBe(false);
});
