import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import {
  deleteUserDataFile,
  readUserDataRecord,
  readUserDataText,
  writeUserDataRecord,
  writeUserDataText,
} from './userDataFiles.ts';

const folder = vi.hoisted(() => ({ path: '' }));
vi.mock('./hostLog.ts');
vi.mock('electron', () => ({ app: { getPath: () => folder.path } }));
const parentFolder = mkdtempSync(join(tmpdir(), 'selvio-user-data-'));
folder.path = join(parentFolder, 'made at the first writing');
afterAll(() => rmSync(parentFolder, { recursive: true }));

test('a file is written whole or stays as it was', () => {
  expect(readUserDataRecord('settings.json')).toEqual({ kind: 'ABSENT', record: {} });
  expect(writeUserDataRecord('settings.json', { value: 0 })).toBe(true);
  // Left by a process that was killed while it wrote.
  writeFileSync(join(folder.path, 'settings.json.new'), '{"hal');
  expect(writeUserDataRecord('settings.json', { value: 1 })).toBe(true);
  expect(filesNamed('settings')).toEqual(['settings.json']);

  // The neighbour can't be written, so nothing may happen to the file.
  mkdirSync(join(folder.path, 'settings.json.new'));
  expect(writeUserDataRecord('settings.json', { value: 2 })).toBe(false);
  expect(readUserDataRecord('settings.json')).toEqual({ kind: 'READ', record: { value: 1 } });
});

test('a damaged file counts as absent, and one that can not be read does not', () => {
  writeUserDataText('damaged.json', '{"value": 1');
  expect(readUserDataRecord('damaged.json').kind).toBe('ABSENT');
  mkdirSync(join(folder.path, 'folder.txt'));
  expect(readUserDataText('folder.txt').kind).toBe('UNREADABLE');
});

test('a deleted file leaves no half-written neighbour', () => {
  writeUserDataText('secret.enc', 'secret');
  writeFileSync(join(folder.path, 'secret.enc.new'), 'sec');
  expect(deleteUserDataFile('secret.enc')).toBe(true);
  expect(filesNamed('secret')).toEqual([]);
});

function filesNamed(start: string): readonly string[] {
  return readdirSync(folder.path).filter((name) => name.startsWith(start));
}
