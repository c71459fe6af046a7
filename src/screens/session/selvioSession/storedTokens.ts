import {
  SELLER_ID_STORAGE_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { judgeClockBy } from './accessTokenExpiry.ts';
import { sellerIdOfToken } from './jwtReading.ts';

export type SelvioTokenPair = { readonly accessToken: string; readonly refreshToken: string };

/** Copies of server masters lie under names that begin so. */
export const MASTER_STORAGE_NAME_PREFIX = 'master:';

/** Both windows share one pair. A text is empty where nothing is stored. */
export function readStoredTokens(): SelvioTokenPair {
  return {
    accessToken: localStorage.getItem(SelvioTokenStorageName.ACCESS) ?? '',
    refreshToken: localStorage.getItem(SelvioTokenStorageName.REFRESH) ?? '',
  };
}

/** For a pair that has just arrived from the server. Throws when the storage takes no more. */
export function storeTokens({ accessToken, refreshToken }: SelvioTokenPair): void {
  judgeClockBy(accessToken);
  const sellerId = sellerIdOfToken(accessToken);
  if (sellerId !== null) storeText(SELLER_ID_STORAGE_NAME, sellerId);
  // In this order, since a new refresh token alone still keeps the login.
  storeText(SelvioTokenStorageName.REFRESH, refreshToken);
  storeText(SelvioTokenStorageName.ACCESS, accessToken);
  windowBridge().writeStorageDown?.();
}

function storeText(storageName: string, text: string): void {
  try {
    localStorage.setItem(storageName, text);
  } catch {
    // The storage is full. Masters can be read again, a login can't.
    for (const name of Object.keys(localStorage)) {
      if (name.startsWith(MASTER_STORAGE_NAME_PREFIX)) localStorage.removeItem(name);
    }
    localStorage.setItem(storageName, text);
  }
}
