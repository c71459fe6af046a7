import { useState } from 'react';
import { decodeJwtPayload, sellerIdOfToken } from './jwtReading.ts';
import { readStoredTokens } from './storedTokens.ts';

type CurrentUser = { readonly authed: boolean; readonly userId: string | null };

/** Who was logged in when the component was first drawn. */
export function useCurrentUser(): CurrentUser {
  const [currentUser] = useState(() => currentUserOf(readStoredTokens().accessToken));
  return currentUser;
}

function currentUserOf(accessToken: string): CurrentUser {
  return {
    authed: decodeJwtPayload(accessToken) !== null,
    userId: sellerIdOfToken(accessToken),
  };
}
