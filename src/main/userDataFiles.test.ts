import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import {
  readUserDataJson,
  readUserDataText,
  writeUserDataJson,
  writeUserDataText,
} from './userDataFiles.ts';

const folder = vi.hoisted(() => ({ path: '' }));
vi.mock('./hostLog.ts');
vi.mock('electron', () => ({ app: { getPath: () => folder.path } }));
const parentFolder = mkdtempSync(join(tmpdir(), 'selvio-user-data-'));
folder.path = join(parentFolder, 'made at the first writing');
afterAll(() => rmSync(parentFolder, { recursive: true }));

test('a file is written whole or stays as it was', () => {
  expect(readUserDataJson('settings.json')).toBeUndefined();
  expect(writeUserDataJson('settings.json', { value: 0 })).toBe(true);
  // Left by a process that was killed while it wrote.
  writeFileSync(join(folder.path, 'settings.json.new'), '{"hal');
  expect(writeUserDataJson('settings.json', { value: 1 })).toBe(true);
  expect(readdirSync(folder.path)).toEqual(['settings.json']);

  // The neighbour can't be written, so nothing may happen to the file.
  mkdirSync(join(folder.path, 'settings.json.new'));
  expect(writeUserDataJson('settings.json', { value: 2 })).toBe(false);
  expect(readUserDataJson('settings.json')).toEqual({ value: 1 });
});

test('a damaged file counts as absent', () => {
  writeUserDataText('damaged.json', '{"value": 1');
  expect(readUserDataJson('damaged.json')).toBeUndefined();
  mkdirSync(join(folder.path, 'folder.txt'));
  expect(readUserDataText('folder.txt')).toBeNull();
});
