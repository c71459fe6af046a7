import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { readOrCreateDeviceId } from './deviceId.ts';
import { machineIdIn, readMachineId } from './machineId.ts';

const folder = vi.hoisted(() => ({ path: '' }));
vi.mock('../hostLog.ts');
vi.mock('electron', () => ({ app: { getPath: () => folder.path } }));
vi.mock('./machineId.ts', { spy: true });
folder.path = mkdtempSync(join(tmpdir(), 'selvio-device-id-'));
afterAll(() => rmSync(folder.path, { recursive: true }));
const file = join(folder.path, 'device-id.txt');
const before = 'b70f125c-0c24-495b-a5ed-8e60b3f99324';

const startOn = (machineId: string | null) => {
  vi.mocked(readMachineId).mockResolvedValueOnce(machineId);
  return readOrCreateDeviceId();
};

test('a PC keeps its id, and one to which all files were copied gets its own', async () => {
  writeFileSync(file, `${before}\n`);
  expect(await startOn('old')).toBe(before);
  expect(await startOn(null)).toBe(before);
  const copied = await startOn('new');
  expect(copied).not.toBe(before);
  expect(await startOn('new')).toBe(copied);
  expect(readFileSync(file, 'utf8')).toBe(copied);
});

test('an id that was kept with its machine in one file stays the PC’s, and is that PC’s alone', async () => {
  rmSync(join(folder.path, 'device-machine.txt'));
  writeFileSync(file, `${before}\nold`);
  expect(await startOn('old')).toBe(before);
  // The file holds the id alone again, as every version of Selvio reads it.
  expect(readFileSync(file, 'utf8')).toBe(before);
  expect(await startOn('new')).not.toBe(before);
});

test.each([
  ['8f2c1d3e4b5a69788796a5b4c3d2e1f0\n', '8f2c1d3e4b5a69788796a5b4c3d2e1f0'],
  [
    '+-o J314sAP  <class IOPlatformExpertDevice>\n  "IOPlatformUUID" = "0A1B2C3D-0000-1111-2222-333344445555"\n',
    '0A1B2C3D-0000-1111-2222-333344445555',
  ],
  [
    '\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Cryptography\r\n    MachineGuid    REG_SZ    0a1b2c3d-0000-1111-2222-333344445555\r\n',
    '0a1b2c3d-0000-1111-2222-333344445555',
  ],
  ['uninitialized\n', null],
])('the system tells a machine by %j', (systemText, machineId) => {
  expect(machineIdIn(systemText)).toBe(machineId);
});
