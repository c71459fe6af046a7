import { useState } from 'react';
import { decodeJwtPayload } from './jwtReading.ts';
import { readStoredTokens } from './storedTokens.ts';

type CurrentUser = { readonly authed: boolean; readonly userId: string | null };

/** Who was logged in when the component was first drawn. */
export function useCurrentUser(): CurrentUser {
  const [currentUser] = useState(() => currentUserOf(readStoredTokens().accessToken));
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
