import {
  SELLER_ID_STORAGE_NAME,
  SELVIO_LOGIN_ENDED_EVENT_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { readStoredTokens } from '#screens/session/selvioSession/storedTokens.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/**
 * Forgets the Selvio login and tells this window. The other one hears of it through the storage.
 * With the access token that the server refused, only the login of that token ends, and its seller goes
 * on here after the next login. Without one the seller leaves this PC.
 */
export function endSelvioLoginInWindow(refusedToken?: string): void {
  if (refusedToken === undefined) localStorage.removeItem(SELLER_ID_STORAGE_NAME);
  else if (refusedToken !== readStoredTokens().accessToken) return;
  localStorage.removeItem(SelvioTokenStorageName.ACCESS);
  localStorage.removeItem(SelvioTokenStorageName.REFRESH);
  // Until the removal is written down, a power cut would log the seller in again.
  windowBridge().writeStorageDown?.();
  globalThis.dispatchEvent(new Event(SELVIO_LOGIN_ENDED_EVENT_NAME));
}

/** The seller's own logout. */
export const WINDOW_SELVIO_LOGIN_ENDING = {
  forgetRefreshToken: () => {
    const { refreshToken } = readStoredTokens();
    localStorage.removeItem(SelvioTokenStorageName.REFRESH);
    windowBridge().writeStorageDown?.();
    return useUp(refreshToken);
  },
  endSelvioLogin: () => endSelvioLoginInWindow(),
} as const;

/**
 * Makes a removed refresh token useless: it stays in the storage's files for long, and would log in whoever
 * reads them. The server refuses it once the token that came for it was used as well.
 */
async function useUp(refreshToken: string): Promise<void> {
  const { selvioTokenRefresh } = windowBridge();
  if (!refreshToken) return;
  const answer = await selvioTokenRefresh?.({ refreshToken });
  if (answer?.ok) await selvioTokenRefresh?.({ refreshToken: answer.refreshToken });
}
