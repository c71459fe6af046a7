import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { millisecondsToExpiryOf } from './accessTokenExpiry.ts';
import { refreshAccessToken } from './accessTokenRefresh.ts';
import { readStoredTokens, type SelvioTokenPair } from './storedTokens.ts';

/** Renews the login ahead of its end for as long as the window lives. Gives a function that stops it. */
export function startDjangoTokenKeepAlive(): () => void {
  let timer: ReturnType<typeof setTimeout>;
  let isStopped = false;

  const planNext = (): void => {
    const rest = millisecondsToNextRefreshOf(readStoredTokens(), Date.now());
    timer = setTimeout(async () => {
      const { accessToken, refreshToken } = readStoredTokens();
      // Nobody is logged in while there is no refresh token.
      if (refreshToken) {
        const refresh = await refreshAccessToken(accessToken);
        if (refresh.status === 'expired') endSelvioLoginInWindow(accessToken);
      }
      if (!isStopped) planNext();
    }, rest);
  };

  planNext();
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}

const LONGEST_TIMER_MILLISECONDS = 2 ** 31 - 1;

export function millisecondsToNextRefreshOf(
  { accessToken, refreshToken }: SelvioTokenPair,
  now: number,
): number {
  if (!refreshToken) return 30_000;
  if (!accessToken) return 10_000;
  const millisecondsToExpiry = millisecondsToExpiryOf(accessToken, now);
  if (millisecondsToExpiry === null) return 240_000;
  return Math.min(Math.max(millisecondsToExpiry * 0.8, 15_000), LONGEST_TIMER_MILLISECONDS);
}
