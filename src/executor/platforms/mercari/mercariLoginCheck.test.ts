import { expect, test } from 'vitest';
import { MercariAccessTokenPresence } from '#executor/platformSessions/mercariPage/mercariAccessTokenPresenceReading.ts';
import { MercariLoginCheck } from './mercariLoginCheck.ts';
import { sessionAnswering } from './testing/sessionAnswering.ts';

const { ABSENT, PRESENT, UNREADABLE } = MercariAccessTokenPresence;
const PROFILE = { body: { data: { id: 55, name: '店' } } };
const LOGGED_OUT = { httpStatus: 401, body: { code: 16 } };

test.each([
  [PRESENT, PROFILE, false, { kind: 'CONFIRMED', sessionAccount: { externalAccountId: '55' } }, 1],
  [
    UNREADABLE,
    LOGGED_OUT,
    false,
    { triage: { errorNumber: 'E-PLATFORM-106' }, httpStatus: 401 },
    1,
  ],
  [ABSENT, PROFILE, false, { kind: 'CREDENTIALS_MISSING' }, 0],
  [PRESENT, PROFILE, true, { kind: 'CANCELLED_FOR_LOGIN_OPERATION' }, 0],
])('token %s, profile %j, yielding %s', async (presence, profile, isYielding, outcome, count) => {
  const { requests, session } = sessionAnswering({ 'users/get_profile': profile });
  const loginCheck = new MercariLoginCheck(session, {
    tokenPresence: { readAccessTokenPresence: async () => presence },
  });
  const userLoginOperations = {
    isLoggedOutByUser: () => false,
    isLoginWindowOpen: () => isYielding,
    isCheckYieldingToLoginWindow: () => isYielding,
  };
  expect(await loginCheck.checkLogin('MERCARI', userLoginOperations)).toMatchObject(outcome);
  expect(requests).toHaveLength(count);
  await expect(loginCheck.refreshToken('MERCARI')).rejects.toThrow('E-ADAPTER-104');
  await expect(loginCheck.refreshToken('MERCARI_SHOPS')).rejects.toThrow('E-ADAPTER-106');
});
