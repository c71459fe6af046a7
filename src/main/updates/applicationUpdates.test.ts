import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAfter } from '../hostTimer.ts';
import { ApplicationUpdates } from './applicationUpdates.ts';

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
    hasQuitBegun: false,
    hiddenSince: null as number | null,
  };
  const updater = { check: vi.fn(), install: vi.fn() };
  const markStartWithoutMainWindow = vi.fn();
  const updates = new ApplicationUpdates({
    canUpdate: true,
    platform: 'win32',
    now: Date.now,
    runAfter,
    readWork: () => work,
    onState: () => {},
    markStartWithoutMainWindow,
  });
  updates.start(updater);
  return { updates, updater, work, markStartWithoutMainWindow };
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

test('a restart is refused while it would cut something off, and when it fails', () => {
  const { updates, updater, work } = startUpdates();
  expect(updates.restart()).toBe(false);
  updates.receive(DOWNLOADED);
  work.isBulkOperationInProgress = true;
  expect(updates.restart()).toBe(false);
  work.isBulkOperationInProgress = false;
  work.hasQuitBegun = true;
  expect(updates.restart()).toBe(false);
  work.hasQuitBegun = false;
  expect(updates.restart()).toBe(true);
  expect(updater.install).toHaveBeenCalledExactlyOnceWith({ isSilent: false });

  updater.install.mockImplementation(() => updates.receive({ kind: 'FAILED', failure: null }));
  expect(updates.restart()).toBe(false);
});

test('a ready update is installed once nobody has looked at Selvio for ten minutes', () => {
  const { updates, updater, work, markStartWithoutMainWindow } = startUpdates();
  updates.watchHiddenWindow();
  updates.receive(DOWNLOADED);
  vi.advanceTimersByTime(20 * MINUTE);
  work.hiddenSince = Date.now();
  work.isPhotoPostingInProgress = true;
  vi.advanceTimersByTime(20 * MINUTE);
  work.isPhotoPostingInProgress = false;
  work.hiddenSince = Date.now();
  vi.advanceTimersByTime(9 * MINUTE);
  expect(updater.install).not.toHaveBeenCalled();
  vi.advanceTimersByTime(MINUTE);
  expect(updater.install).toHaveBeenCalledExactlyOnceWith({ isSilent: true });
  expect(markStartWithoutMainWindow).toHaveBeenCalledBefore(updater.install);
});

test('a development start does not update itself', () => {
  const updates = new ApplicationUpdates({
    canUpdate: false,
    platform: 'win32',
    now: Date.now,
    runAfter,
    readWork: () => ({
      isBulkOperationInProgress: false,
      isPhotoPostingInProgress: false,
      hasQuitBegun: false,
      hiddenSince: 0,
    }),
    onState: () => {},
    markStartWithoutMainWindow: () => {},
  });
  expect(updates.require()).toMatchObject({ phase: 'unsupported', mandatory: true });
  expect(updates.restart()).toBe(false);
});
