import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DeviceStorageWriteOutcome } from './deviceStorageWriteOutcome.ts';
import { LocalStorageDeviceStorage } from './localStorageDeviceStorage.ts';

const { NOT_WRITTEN, WRITTEN } = DeviceStorageWriteOutcome;

test('keeps values, and what was stored when a write fails', async () => {
  const localStorage = newMemoryStorage(100);
  const storage = new LocalStorageDeviceStorage(localStorage);
  expect(await storage.readStoredValue('outbox.v1')).toBeUndefined();
  expect(await storage.writeStoredValue('outbox.v1', { reports: [1] })).toBe(WRITTEN);
  expect(localStorage.getItem('selvio.endstate.outbox.v1')).toBe('{"reports":[1]}');

  const cyclic: { self?: unknown } = {};
  cyclic.self = cyclic;
  for (const value of ['x'.repeat(100), cyclic, undefined]) {
    expect(await storage.writeStoredValue('outbox.v1', value)).toBe(NOT_WRITTEN);
  }
  expect(await storage.readStoredValue('outbox.v1')).toEqual({ reports: [1] });

  const onFullDisk = new LocalStorageDeviceStorage(localStorage, undefined, async () => false);
  expect(await onFullDisk.writeStoredValue('outbox.v1', { reports: [1, 2] })).toBe(NOT_WRITTEN);
  expect(await storage.readStoredValue('outbox.v1')).toEqual({ reports: [1] });
  expect(await onFullDisk.writeStoredValue('outbox.v1', { reports: [] })).toBe(WRITTEN);

  localStorage.setItem('selvio.endstate.outbox.v1', '{"rep');
  expect(await storage.readStoredValue('outbox.v1')).toEqual({ unparsableStoredText: '{"rep' });
  await storage.removeStoredValue('outbox.v1');
  expect(await storage.readStoredValue('outbox.v1')).toBeUndefined();
});

test('of two writes the later one stays, though the first waits for the disk', async () => {
  const disk = Promise.withResolvers<boolean>();
  const storage = new LocalStorageDeviceStorage(newMemoryStorage(), '', () => disk.promise);
  const writes = [storage.writeStoredValue('a', [1, 2]), storage.writeStoredValue('a', [])];
  disk.resolve(true);
  expect(await Promise.all(writes)).toEqual([WRITTEN, WRITTEN]);
  expect(await storage.readStoredValue('a')).toEqual([]);
});
