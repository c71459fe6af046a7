import { isLoggedInToSelvio } from '#screens/session/selvioLogin/selvioLogin.ts';
import {
  isUpdateRequiredStatus,
  readUpdateRequiredInfo,
  updateRequiredStore,
} from '#screens/session/updateRequiredStore.ts';
import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { readStoredTokens, type SelvioTokenPair, storeTokens } from './storedTokens.ts';

type AccessTokenRefresh =
  | { readonly status: 'success'; readonly accessToken: string }
  /** The seller has to log in again. */
  | { readonly status: 'expired' }
  | { readonly status: 'transient' };

const REST_AFTER_FAILURE_MILLISECONDS = 1000;

let runningRefresh: Promise<AccessTokenRefresh> | null = null;

/** Renews the stored token pair, once for all who ask meanwhile. Never fails. */
export function refreshAccessToken(): Promise<AccessTokenRefresh> {
  runningRefresh ??= refreshInTurn().finally(() => {
    runningRefresh = null;
  });
  return runningRefresh;
}

/** The two windows take turns, since the server may take a refresh token only once. */
async function refreshInTurn(): Promise<AccessTokenRefresh> {
  const before = readStoredTokens();
  return navigator.locks.request('selvio-token-refresh', () => {
    const stored = readStoredTokens();
    return stored.accessToken === before.accessToken
      ? refreshStoredTokens(stored)
      : refreshElsewhereOf(stored);
  });
}

async function refreshStoredTokens({ refreshToken }: SelvioTokenPair): Promise<AccessTokenRefresh> {
  if (!isLoggedInToSelvio(refreshToken)) return { status: 'expired' };
  const answer = await askHostTwice(refreshToken);
  // The other window may have used the token up; what it stored gets here later than the server's no.
  if (!answer.ok && answer.httpStatus === 401) await rest();
  const stored = readStoredTokens();
  // A logout or another login meanwhile holds over this answer, and so does the other window's pair.
  if (stored.refreshToken !== refreshToken) return refreshElsewhereOf(stored);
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

function refreshElsewhereOf({ accessToken, refreshToken }: SelvioTokenPair): AccessTokenRefresh {
  if (!isLoggedInToSelvio(refreshToken)) return { status: 'expired' };
  return accessToken === '' ? { status: 'transient' } : { status: 'success', accessToken };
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
