import { afterEach, expect, test, vi } from 'vitest';
import type { ApplicationWindowEvents } from './applicationPage.ts';
import { MainWindow } from './mainWindow.ts';

const endPage = vi.hoisted((): (() => void)[] => []);
vi.mock('electron', () => ({ app: { focus: () => {} } }));
vi.mock('../userDataFiles.ts', () => ({ readUserDataRecord: () => ({ record: {} }) }));
vi.mock('../windowChannels.ts', () => ({}));
vi.mock('./applicationPage.ts', () => ({
  openApplicationWindow: (_role: string, _settings: object, events: ApplicationWindowEvents) => {
    endPage.push(events.onWindowGone);
    return { window: { on: () => {} }, loading: new Promise(() => {}) };
  },
}));

afterEach(() => {
  vi.useRealTimers();
});

test('a page that dies as it starts is there again after a minute: it tells what has sold', () => {
  vi.useFakeTimers();
  const quitting = { isAllowed: false };
  const mainWindow = new MainWindow({
    pageSettings: () => ({
      appVersion: null,
      deviceId: null,
      apiBaseUrl: null,
      marketplaceOrigins: null,
    }),
    isQuitAllowed: () => quitting.isAllowed,
    onHiddenBySeller: () => {},
    onPageGone: () => {},
    onLinkToNewWindow: () => {},
    onSessionEnd: () => {},
  });
  mainWindow.load();
  endPage.at(-1)?.();
  vi.advanceTimersByTime(59_999);
  expect(endPage).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(endPage).toHaveLength(2);

  vi.advanceTimersByTime(10_000);
  // Somebody sets the clock back.
  vi.setSystemTime(0);
  endPage.at(-1)?.();
  expect(endPage).toHaveLength(3);

  endPage.at(-1)?.();
  quitting.isAllowed = true;
  vi.advanceTimersByTime(60_000);
  expect(endPage).toHaveLength(3);
});
