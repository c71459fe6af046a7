import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import { PERHAPS_DONE_TASKS_STORAGE_NAME, PerhapsDoneTasks } from './perhapsDoneTasks.ts';

const comment = { taskKind: TaskKind.COMMENT_TASK, taskId: '7' };
const greeting = { taskKind: TaskKind.PURCHASE_GREETING_TASK, taskId: '7' };
const claimedAt = new Date('2026-04-01T00:00:00Z');
const sentAt = new Date('2026-04-01T00:00:05Z');
const resentAt = new Date('2026-04-01T00:05:00Z');

test('a sent task is known after a restart, under its first claim, until its report is taken', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const tasks = new PerhapsDoneTasks(deviceStorage);
  await Promise.all([
    tasks.keepPerhapsDoneTask(comment, { claimedAt, sentAt }),
    tasks.keepPerhapsDoneTask(greeting, { claimedAt, sentAt }),
  ]);
  await tasks.keepPerhapsDoneTask(comment, { claimedAt: resentAt, sentAt: resentAt });

  const restarted = new PerhapsDoneTasks(deviceStorage);
  expect(await restarted.readPerhapsDoneTask(comment)).toEqual({
    isRead: true,
    perhapsDoneTask: { claimedAt, lastSentAt: resentAt },
  });
  await restarted.removePerhapsDoneTask(comment);
  expect(await restarted.readPerhapsDoneTask(comment)).toEqual({
    isRead: true,
    perhapsDoneTask: null,
  });
  expect((await restarted.readPerhapsDoneTask(greeting)).isRead).toBe(true);
});

test('a note of a task that only a newer version knows holds up no other', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const times = { claimedAtEpochMilliseconds: 1, lastSentAtEpochMilliseconds: 1 };
  const newer = { taskKind: 'REVIEW_TASK', taskId: '7', ...times };
  await deviceStorage.writeStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME, [newer]);
  const tasks = new PerhapsDoneTasks(deviceStorage);
  expect((await tasks.keepPerhapsDoneTask(comment, { claimedAt, sentAt })).isKept).toBe(true);
  expect(await deviceStorage.readStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME)).toMatchObject([
    newer,
    comment,
  ]);
});

test('notes out of shape are neither read nor overwritten', async () => {
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  await deviceStorage.writeStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME, [{ taskId: 7 }]);
  const tasks = new PerhapsDoneTasks(deviceStorage);
  expect(await tasks.readPerhapsDoneTask(comment)).toEqual({ isRead: false });
  expect((await tasks.keepPerhapsDoneTask(comment, { claimedAt, sentAt })).isKept).toBe(false);
  expect(await deviceStorage.readStoredValue(PERHAPS_DONE_TASKS_STORAGE_NAME)).toEqual([
    { taskId: 7 },
  ]);
});
