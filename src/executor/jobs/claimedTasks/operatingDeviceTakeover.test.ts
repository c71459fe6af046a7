import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import {
  OPERATING_DEVICE_TAKEOVER_STORAGE_NAME,
  OperatingDeviceTakeover,
} from './operatingDeviceTakeover.ts';
import { PERHAPS_DONE_TASKS_STORAGE_NAME, PerhapsDoneTasks } from './perhapsDoneTasks.ts';

const hours = (count: number): Date => new Date(Date.UTC(2026, 3, 1, count));
const clockAt = (count: number, serverNow: Date | null = hours(count)) => ({
  now: () => hours(count),
  knownServerNow: () => serverNow,
});

test('a takeover is remembered for a day, and only a real one', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const takeover = new OperatingDeviceTakeover(deviceStorage);
  await takeover.keepThatThisOperates(hours(0));
  expect(await takeover.readTakeoverTime(clockAt(1))).toBeNull();

  await takeover.keepThatAnotherOperates();
  await takeover.keepThatThisOperates(hours(2));
  await takeover.keepThatThisOperates(hours(3));
  const restarted = new OperatingDeviceTakeover(deviceStorage);
  expect(await restarted.readTakeoverTime(clockAt(26))).toEqual(hours(2));
  expect(await restarted.readTakeoverTime(clockAt(27))).toBeNull();
});

test('a takeover is remembered for as long by a clock that is wrong, or set meanwhile', async () => {
  const takeover = new OperatingDeviceTakeover(new LocalStorageDeviceStorage(newMemoryStorage()));
  await takeover.keepThatAnotherOperates();
  await takeover.keepThatThisOperates(hours(30));
  expect(await takeover.readTakeoverTime(clockAt(6, hours(31)))).toEqual(hours(5));
  expect(await takeover.readTakeoverTime(clockAt(90, null))).toEqual(hours(90));
  expect(await takeover.readTakeoverTime(clockAt(90, hours(32)))).toEqual(hours(88));
  await takeover.keepThatThisOperates(hours(55));
  expect(await takeover.readTakeoverTime(clockAt(31, null))).toBeNull();
});

test('an unreadable note counts as a takeover at the next start', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  await deviceStorage.writeStoredValue(OPERATING_DEVICE_TAKEOVER_STORAGE_NAME, 'broken');
  const takeover = new OperatingDeviceTakeover(deviceStorage);
  await takeover.keepThatThisOperates(hours(0));
  expect(await takeover.readTakeoverTime(clockAt(1))).toEqual(hours(0));
});

test('notes that nobody can read are given up as if they lay on another PC', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const takeover = new OperatingDeviceTakeover(deviceStorage);
  const { notes } = new PerhapsDoneTasks(deviceStorage);
  await takeover.replaceUnreadableNotes([notes]);
  expect(await takeover.readTakeoverTime(clockAt(1))).toBeNull();
  await deviceStorage.writeStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME, 'broken');
  await takeover.replaceUnreadableNotes([notes]);
  await takeover.keepThatThisOperates(hours(2));
  expect(await notes.read()).toEqual([]);
  expect(await takeover.readTakeoverTime(clockAt(3))).toEqual(hours(2));
});

test('a takeover that could not be stored counts all the same, from when it was', async () => {
  const takeover = new OperatingDeviceTakeover({
    readStoredValue: async () => ({ isAnotherOperating: true, tookOverAtEpochMilliseconds: null }),
    writeStoredValue: async () => DeviceStorageWriteOutcome.NOT_WRITTEN,
    removeStoredValue: async () => {},
  });
  await takeover.keepThatThisOperates(hours(2));
  expect(await takeover.readTakeoverTime(clockAt(3))).toEqual(hours(2));
});
