import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watchForOtherLogin } from './otherLoginWatch.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each<[string, (page: EventEmitter) => void, number]>([
  ['has logged in', (page) => page.emit('did-navigate', {}, '/mypage'), 0],
  ['closes the window', (page) => page.emit('destroyed'), 0],
  ['is asked for a code, and leaves', (page) => page.emit('did-navigate', {}, '/code'), 60],
  ['gets no answer', () => {}, 60],
  [
    'looks at a page with changing advertisements',
    (page) => setInterval(() => page.emit('did-stop-loading'), 20_000),
    60,
  ],
])('a seller who %s holds the marketplace up no longer', (_name, goOn, seconds) => {
  const page = new EventEmitter();
  const onLoginBegun = vi.fn();
  const onLoginEnded = vi.fn();
  watchForOtherLogin(page as never, {
    isSignedInAddress: (address) => address === '/mypage',
    onLoginBegun,
    onLoginEnded,
  });
  page.emit('did-navigate', {}, '/login');
  vi.advanceTimersByTime(600_000);
  page.emit('will-navigate');
  goOn(page);
  expect(onLoginBegun).toHaveBeenCalledOnce();
  expect(onLoginEnded).toHaveBeenCalledTimes(seconds === 0 ? 1 : 0);
  vi.advanceTimersByTime(seconds * 1000);
  expect(onLoginEnded).toHaveBeenCalledOnce();
});
