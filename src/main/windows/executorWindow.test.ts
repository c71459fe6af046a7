import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ApplicationWindowEvents } from './applicationPage.ts';
import { ExecutorWindow } from './executorWindow.ts';

type FakeWindow = { readonly destroy: () => void };
const opened = vi.hoisted((): FakeWindow[] => []);
vi.mock('./applicationPage.ts', () => ({
  openApplicationWindow: (_role: string, _settings: object, events: ApplicationWindowEvents) => {
    const window = { destroy: () => events.onWindowGone() };
    opened.push(window);
    return { window };
  },
}));

beforeEach(() => {
  vi.useFakeTimers();
  opened.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
});

function openExecutorWindow() {
  const executor = { isStopped: Promise.withResolvers<void>() };
  const executorWindow = new ExecutorWindow({
    pageSettings: () => ({
      appVersion: null,
      deviceId: null,
      apiBaseUrl: null,
      marketplaceOrigins: null,
    }),
    stopRelay: { stopExecutor: () => executor.isStopped.promise },
    mayOpen: () => true,
    onPageGone: () => {},
    onLinkToNewWindow: () => {},
    onSessionEnd: () => {},
  });
  executorWindow.open();
  executorWindow.open();
  expect(opened).toHaveLength(1);
  return { executor, executorWindow };
}

test('a window that died is opened again after ten seconds, and not while Selvio ends', async () => {
  const { executor, executorWindow } = openExecutorWindow();
  opened[0]?.destroy();
  vi.advanceTimersByTime(9_999);
  expect(opened).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(opened).toHaveLength(2);

  opened[1]?.destroy();
  const pausing = executorWindow.pause();
  vi.advanceTimersByTime(10_000);
  executor.isStopped.resolve();
  await pausing;
  executorWindow.open();
  expect(opened).toHaveLength(2);
  executorWindow.resume();
  expect(opened).toHaveLength(3);
});

test('a closed window stays closed until the next login', async () => {
  const { executor, executorWindow } = openExecutorWindow();
  const closing = executorWindow.stopAndClose();
  executor.isStopped.resolve();
  await closing;
  vi.advanceTimersByTime(60_000);
  expect(opened).toHaveLength(1);
  executorWindow.open();
  expect(opened).toHaveLength(2);
});

test('a login while the executor still stops gets a new window after that', async () => {
  const { executor, executorWindow } = openExecutorWindow();
  const closing = executorWindow.stopAndClose();
  executorWindow.open();
  expect(opened).toHaveLength(1);
  executor.isStopped.resolve();
  await closing;
  expect(opened).toHaveLength(2);
});
