import { isLoggedInToSelvio } from '#screens/session/selvioLogin/selvioLogin.ts';
import {
  isUpdateRequiredStatus,
  readUpdateRequiredInfo,
  updateRequiredStore,
} from '#screens/session/updateRequiredStore.ts';
import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { expiresSoon } from './accessTokenExpiry.ts';
import { sellerIdOfToken } from './jwtReading.ts';
import { readStoredTokens, type SelvioTokenPair, storeTokens } from './storedTokens.ts';

type AccessTokenRefresh =
  | { readonly status: 'success'; readonly accessToken: string }
  /** The token's seller has to log in again. */
  | { readonly status: 'expired' }
  | { readonly status: 'transient' };

const REST_AFTER_FAILURE_MILLISECONDS = 1000;

const runningRefreshes = new Map<string, Promise<AccessTokenRefresh>>();

/**
 * Gives the access token that follows a refused one, for the same seller. The stored pair is renewed only
 * when nobody has done so yet, and once for all who ask meanwhile. Never fails.
 */
export function refreshAccessToken(refusedToken: string): Promise<AccessTokenRefresh> {
  const running = runningRefreshes.get(refusedToken);
  if (running) return running;
  const refresh = refreshInTurn(refusedToken).finally(() => runningRefreshes.delete(refusedToken));
  runningRefreshes.set(refusedToken, refresh);
  return refresh;
}

/** The two windows take turns, since the server may take a refresh token only once. */
async function refreshInTurn(refusedToken: string): Promise<AccessTokenRefresh> {
  return navigator.locks.request('selvio-token-refresh', () => {
    const stored = readStoredTokens();
    return storedRefreshOf(refusedToken, stored) ?? renewTokens(refusedToken, stored.refreshToken);
  });
}

/** What the stored pair answers by itself; null when it has to be renewed. */
function storedRefreshOf(
  refusedToken: string,
  { accessToken, refreshToken }: SelvioTokenPair,
): AccessTokenRefresh | null {
  if (!isLoggedInToSelvio(refreshToken)) return { status: 'expired' };
  if (accessToken === refusedToken) return null;
  // Whoever else has logged in meanwhile, this request is none of theirs.
  const sellerId = sellerIdOfToken(refusedToken);
  if (sellerId === null || sellerId !== sellerIdOfToken(accessToken)) return { status: 'expired' };
  return expiresSoon(accessToken) ? null : { status: 'success', accessToken };
}

async function renewTokens(
  refusedToken: string,
  refreshToken: string,
): Promise<AccessTokenRefresh> {
  const answer = await askHostTwice(refreshToken);
  // The other window may have used the token up; what it stored gets here later than the server's no.
  if (!answer.ok && answer.httpStatus === 401) await rest();
  const stored = readStoredTokens();
  // A logout or another login meanwhile holds over this answer, and so does the other window's pair.
  if (stored.refreshToken !== refreshToken) {
    return storedRefreshOf(refusedToken, stored) ?? { status: 'transient' };
  }
  if (answer.ok) {
    try {
      storeTokens(answer);
    } catch (failure) {
      console.error('[selvioSession] 新しいトークンを保存できなかった', failure);
    }
    return { status: 'success', accessToken: answer.accessToken };
  }
  if (isUpdateRequiredStatus(answer.httpStatus)) {
    updateRequiredStore.report(readUpdateRequiredInfo(answer.answerBody));
  }
  return { status: answer.httpStatus === 401 ? 'expired' : 'transient' };
}

async function askHostTwice(refreshToken: string): Promise<SelvioLoginAnswer> {
  const answer = await askHost(refreshToken);
  if (answer.ok || !answer.isNetworkFailure) return answer;
  await rest();
  return askHost(refreshToken);
}

function rest(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, REST_AFTER_FAILURE_MILLISECONDS));
}

async function askHost(refreshToken: string): Promise<SelvioLoginAnswer> {
  const unanswered = {
    ok: false,
    httpStatus: null,
    answerBody: null,
    isNetworkFailure: false,
  } as const;
  try {
    return (await windowBridge().selvioTokenRefresh?.({ refreshToken })) ?? unanswered;
  } catch (failure) {
    console.error('[selvioSession] トークンの更新を頼めなかった', failure);
    return unanswered;
  }
}
