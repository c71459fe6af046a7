/** Where both windows keep the token pair of the Selvio login. */
export enum SelvioTokenStorageName {
  ACCESS = 'access_token',
  REFRESH = 'refresh_token',
}

/** Whom this PC works for. An expired login leaves it, a logout removes it. */
export const SELLER_ID_STORAGE_NAME = 'selvio.sellerId';

/** The event that a window raises on itself when its Selvio login ends. */
export const SELVIO_LOGIN_ENDED_EVENT_NAME = 'tool-auth-expired';

export function isLoggedInToSelvio(storedRefreshToken: string | null): boolean {
  return storedRefreshToken !== null && storedRefreshToken !== '';
}

/** Whether a change that another window made to the shared storage ended the login. */
export function isSelvioLoginEndedBy(change: {
  /** Null when the whole storage was cleared. */
  readonly storageName: string | null;
  readonly storedValue: string | null;
}): boolean {
  return (
    change.storageName === null ||
    (change.storageName === SelvioTokenStorageName.REFRESH &&
      !isLoggedInToSelvio(change.storedValue))
  );
}
