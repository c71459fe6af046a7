import { useEffect, useState } from 'react';
import { decodeJwtPayload } from '#renderer/windowUtilities/jwtReading.ts';
import { readStoredTokens } from './storedTokens.ts';

export type CurrentUser = {
  /** Null until the login is read. */
  readonly authed: boolean | null;
  readonly userId: string | null;
};

export function useCurrentUser(): CurrentUser {
  const [currentUser, setCurrentUser] = useState<CurrentUser>({ authed: null, userId: null });
  useEffect(() => setCurrentUser(currentUserOf(readStoredTokens().accessToken)), []);
  return currentUser;
}

function currentUserOf(accessToken: string): CurrentUser {
  const payload = decodeJwtPayload(accessToken);
  const userId = payload?.user_id;
  return {
    authed: payload !== null,
    userId: typeof userId === 'number' || typeof userId === 'string' ? String(userId) : null,
  };
}
