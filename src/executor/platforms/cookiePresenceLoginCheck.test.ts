import { expect, test } from 'vitest';
import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { LoginCheckOutcomeKind } from '#executor/jobs/shared/loginStatePolicy.ts';
import { withCookiePresence } from './cookiePresenceLoginCheck.ts';

const { CREDENTIALS_MISSING, NO_ACCOUNT_IN_SESSION } = LoginCheckOutcomeKind;

test.each([
  [false, CREDENTIALS_MISSING],
  [true, NO_ACCOUNT_IN_SESSION],
])('with a cookie held: %s, a login check ends as %s', async (isHeld, kind) => {
  const loginCheck = withCookiePresence(
    {
      tokenRefreshMeans: TokenRefreshMeans.NONE,
      refreshToken: async () => ({ isSucceeded: true }),
      checkLogin: async () => ({ kind: NO_ACCOUNT_IN_SESSION }),
    },
    { platformSessionHoldsCookies: async () => isHeld },
    { platformKey: 'RAKUMA', address: 'https://rakuma.invalid/' },
  );
  const isNot = () => false;
  const operations = {
    isLoggedOutByUser: isNot,
    isLoginWindowOpen: isNot,
    isCheckYieldingToLoginWindow: isNot,
  };
  expect(await loginCheck.checkLogin('RAKUMA', operations)).toEqual({ kind });
});
