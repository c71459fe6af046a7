import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAfter } from '../hostTimer.ts';
import type { QuitConfirmation } from '../residency/quitPolicy.ts';
import { ApplicationUpdates } from './applicationUpdates.ts';

vi.mock('../hostLog.ts');

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function startUpdates() {
  const work = {
    isBulkOperationInProgress: false,
    isPhotoPostingInProgress: false,
    isQuitting: false,
    hiddenSince: null as number | null,
  };
  const updater = { check: vi.fn(), install: vi.fn(async () => true) };
  const typedValues = { isSaved: true };
  const askSeller = vi.fn(async (_confirmation: QuitConfirmation) => false);
  const executor = { stop: vi.fn(async () => {}), resume: vi.fn() };
  const updates = new ApplicationUpdates({
    canUpdate: true,
    platform: 'win32',
    now: Date.now,
    runAfter,
    readWork: () => work,
    onState: () => {},
    saveTypedValues: async () => typedValues.isSaved,
    askSeller,
    stopExecutor: executor.stop,
    resumeExecutor: executor.resume,
  });
  updates.start(updater);
  return { updates, updater, executor, work, typedValues, askSeller };
}

const DOWNLOADED = { kind: 'DOWNLOADED', version: '2.0.0', releaseNotes: null } as const;

test('a required update is looked for ever more rarely, at least every ten minutes', () => {
  const { updates, updater } = startUpdates();
  updates.receive({ kind: 'NO_NEWER_RELEASE' });
  expect(updates.state.phase).toBe('idle');
  expect(updates.require().mandatory).toBe(true);
  expect(updater.check).toHaveBeenCalledTimes(2);

  for (const [index, minutes] of [1, 2, 5, 10, 10].entries()) {
    updates.receive(
      index === 1 ? { kind: 'FAILED', failure: new Error('x') } : { kind: 'NO_NEWER_RELEASE' },
    );
    vi.advanceTimersByTime(minutes * MINUTE - 1);
    expect(updater.check).toHaveBeenCalledTimes(index + 2);
    vi.advanceTimersByTime(1);
    expect(updater.check).toHaveBeenCalledTimes(index + 3);
  }
  expect(updates.state.phase).toBe('waiting-release');
  // The page was loaded anew, and asks again.
  updates.require();
  expect(updater.check).toHaveBeenCalledTimes(8);
});

test('without need the next look comes after half an hour', () => {
  const { updates, updater } = startUpdates();
  updates.receive({ kind: 'FAILED', failure: new Error('net::ERR_INTERNET_DISCONNECTED') });
  expect(updates.state).toMatchObject({
    phase: 'error',
    error: 'インターネットに接続できませんでした。',
    failures: 1,
  });
  vi.advanceTimersByTime(30 * MINUTE);
  expect(updater.check).toHaveBeenCalledTimes(2);
});

test('a restart is refused while it would cut something off, and when it fails', async () => {
  const { updates, updater, work, typedValues, askSeller } = startUpdates();
  expect(await updates.restart()).toBe(false);
  updates.receive(DOWNLOADED);
  work.isBulkOperationInProgress = true;
  expect(await updates.restart()).toBe(false);
  work.isBulkOperationInProgress = false;
  work.isQuitting = true;
  expect(await updates.restart()).toBe(false);
  work.isQuitting = false;
  typedValues.isSaved = false;
  expect(await updates.restart()).toBe(false);
  expect(updater.install).not.toHaveBeenCalled();
  typedValues.isSaved = true;
  work.isPhotoPostingInProgress = true;
  expect(await updates.restart()).toBe(false);
  expect(askSeller.mock.calls.map(([{ detail }]) => detail)).toEqual([
    '更新のために再起動すると、入力した内容は消えます。',
    '途中の写真の投稿が止まります。',
  ]);
  expect(updater.install).not.toHaveBeenCalled();
  askSeller.mockResolvedValue(true);
  expect(await Promise.all([updates.restart(), updates.restart()])).toEqual([true, true]);
  expect(updater.install).toHaveBeenCalledExactlyOnceWith({ isSilent: false });
});

test('an install waits until the executor has stopped, and one that fails brings it back', async () => {
  const { updates, updater, executor, work } = startUpdates();
  updates.receive(DOWNLOADED);
  const stopped = Promise.withResolvers<void>();
  executor.stop.mockReturnValueOnce(stopped.promise);
  const restart = updates.restart();
  await vi.waitFor(() => expect(executor.stop).toHaveBeenCalledOnce());
  expect(updater.install).not.toHaveBeenCalled();
  stopped.resolve();
  expect(await restart).toBe(true);
  expect(executor.resume).not.toHaveBeenCalled();

  updater.install.mockResolvedValueOnce(false);
  expect(await updates.restart()).toBe(false);
  executor.stop.mockImplementationOnce(async () => {
    work.isQuitting = true;
  });
  expect(await updates.restart()).toBe(false);
  expect(updater.install).toHaveBeenCalledTimes(2);
  expect(executor.resume).toHaveBeenCalledTimes(2);
});

test('what is typed while the executor stops, and can’t be saved, is not lost unasked', async () => {
  const { updates, updater, executor, typedValues, askSeller } = startUpdates();
  updates.receive(DOWNLOADED);
  executor.stop.mockImplementationOnce(async () => {
    typedValues.isSaved = false;
  });
  expect(await updates.restart()).toBe(false);
  expect(updater.install).not.toHaveBeenCalled();
  expect(executor.resume).toHaveBeenCalledOnce();
  askSeller.mockResolvedValue(true);
  expect(await updates.restart()).toBe(true);
  expect(askSeller).toHaveBeenCalledOnce();
});

test('a ready update is installed once nobody has looked at Selvio for ten minutes', async () => {
  const { updates, updater, work, typedValues, askSeller } = startUpdates();
  updates.watchHiddenWindow();
  updates.receive(DOWNLOADED);
  vi.advanceTimersByTime(20 * MINUTE);
  work.hiddenSince = Date.now();
  work.isPhotoPostingInProgress = true;
  vi.advanceTimersByTime(20 * MINUTE);
  work.isPhotoPostingInProgress = false;
  work.hiddenSince = Date.now();
  await vi.advanceTimersByTimeAsync(9 * MINUTE);
  typedValues.isSaved = false;
  askSeller.mockResolvedValue(true);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(updater.install).not.toHaveBeenCalled();
  typedValues.isSaved = true;
  await vi.advanceTimersByTimeAsync(MINUTE / 2);
  expect(updater.install).toHaveBeenCalledExactlyOnceWith({ isSilent: true });
});

test('a required update waits for no answer, whether asked before or after', async () => {
  const { updates, updater, typedValues, askSeller } = startUpdates();
  typedValues.isSaved = false;
  askSeller.mockReturnValue(new Promise(() => {}));
  updates.receive(DOWNLOADED);
  const restart = updates.restart();
  await vi.waitFor(() => expect(askSeller).toHaveBeenCalledOnce());
  updates.require();
  expect(await restart).toBe(true);
  expect(await updates.restart()).toBe(true);
  expect(askSeller).toHaveBeenCalledOnce();
  expect(updater.install).toHaveBeenCalledTimes(2);
});

test('a development start does not update itself', async () => {
  const updates = new ApplicationUpdates({
    canUpdate: false,
    platform: 'win32',
    now: Date.now,
    runAfter,
    readWork: () => ({
      isBulkOperationInProgress: false,
      isPhotoPostingInProgress: false,
      isQuitting: false,
      hiddenSince: 0,
    }),
    onState: () => {},
    saveTypedValues: async () => true,
    askSeller: async () => true,
    stopExecutor: async () => {},
    resumeExecutor: () => {},
  });
  expect(updates.require()).toMatchObject({ phase: 'unsupported', mandatory: true });
  expect(await updates.restart()).toBe(false);
});
