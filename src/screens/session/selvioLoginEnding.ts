import {
  SELVIO_LOGIN_ENDED_EVENT_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';

/** Forgets the Selvio login and tells this window. The other one hears of it through the storage. */
export function endSelvioLoginInWindow(): void {
  localStorage.removeItem(SelvioTokenStorageName.ACCESS);
  localStorage.removeItem(SelvioTokenStorageName.REFRESH);
  globalThis.dispatchEvent(new Event(SELVIO_LOGIN_ENDED_EVENT_NAME));
}

export const WINDOW_SELVIO_LOGIN_ENDING = { endSelvioLogin: endSelvioLoginInWindow } as const;
