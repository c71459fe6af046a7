import { expect, onTestFinished, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { newAccessToken } from '#local/selvioServer/sellerTokens.ts';
import { readStoredTokens, storeTokens } from './storedTokens.ts';
import { millisecondsToNextRefreshOf, startDjangoTokenKeepAlive } from './tokenKeepAlive.ts';

const now = Math.floor(Date.now() / 1000) * 1000;

test.each([
  { login: 'of 1000 s', accessToken: newAccessToken(1, 1000), rest: 800_000 },
  { login: 'at its end', accessToken: newAccessToken(1, 1), rest: 15_000 },
  // A longer timer would run at once.
  { login: 'for ever', accessToken: newAccessToken(1, 1e10), rest: 2 ** 31 - 1 },
  { login: 'of unknown length', accessToken: 'unreadable', rest: 240_000 },
  { login: 'without access token', accessToken: '', rest: 10_000 },
])('a login $login is renewed after $rest ms', ({ accessToken, rest }) => {
  const planned = millisecondsToNextRefreshOf({ accessToken, refreshToken: 'refresh' }, now);
  expect(Math.abs(planned - rest)).toBeLessThanOrEqual(1000);
});

test('a login that the server renews no more ends without a request', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('localStorage', newMemoryStorage());
  vi.stubGlobal('dispatchEvent', () => undefined);
  vi.stubGlobal('selvioBridge', {
    selvioTokenRefresh: async () => ({ ok: false, httpStatus: 401, isNetworkFailure: false }),
  });
  storeTokens({ accessToken: 'unreadable', refreshToken: 'refused' });
  const stop = startDjangoTokenKeepAlive();
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  vi.advanceTimersByTime(240_000);
  const laterRefreshToken = () => {
    vi.advanceTimersByTime(1000);
    return readStoredTokens().refreshToken;
  };
  await expect.poll(laterRefreshToken).toBe('');
  // The next login is kept alive too.
  expect(vi.getTimerCount()).toBe(1);
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
