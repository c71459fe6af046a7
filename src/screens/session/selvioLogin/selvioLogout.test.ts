import { expect, test, vi } from 'vitest';
import { isSelvioLoginEndedBy } from './selvioLogin.ts';
import { logOutOfSelvio, type SelvioLogoutPorts } from './selvioLogout.ts';

const steps: string[] = [];

const ports: SelvioLogoutPorts = {
  executorWindowForLogin: {
    stopExecutorWindowForLogout: async () => {
      steps.push('stop');
      return true;
    },
  },
  platformLogoutPort: {
    logOutOfPlatform: async (platformCode) => {
      steps.push(platformCode);
      if (platformCode === 'MERCARI') throw new Error('The host is busy.');
      return { kind: platformCode === 'RAKUMA' ? 'CLEARING_FAILED' : 'LOGGED_OUT' };
    },
  },
  declinedAccountForgetting: {
    forgetDeclinedAccounts: () => {
      steps.push('forget accounts');
      throw new Error('The storage is broken.');
    },
  },
  startedPhotoPostingForgetting: {
    forgetStartedPhotoPostings: async () => {
      steps.push('forget photos');
      throw new Error('The storage is broken.');
    },
  },
  saveTypedValues: async () => {
    steps.push('save');
    throw new Error('The line is down.');
  },
  selvioLoginEnding: {
    forgetRefreshToken: () => steps.push('forget login'),
    endSelvioLogin: () => steps.push('end'),
  },
};

test('whatever fails after the executor stopped, the login ends', async () => {
  steps.length = 0;
  vi.spyOn(console, 'error').mockReturnValue();
  const codes = ['MERCARI', 'RAKUMA', 'YAHOO_AUCTION'];
  expect(await logOutOfSelvio(ports, codes)).toEqual({
    isExecutorWindowStopped: true,
    unclearedPlatformCodes: ['MERCARI', 'RAKUMA'],
  });
  expect(steps).toEqual([
    'stop',
    'forget login',
    ...codes,
    'forget accounts',
    'forget photos',
    'save',
    'end',
  ]);
});

test.each([
  ['refuses', async () => false],
  ['fails', () => Promise.reject(new Error('The host is busy.'))],
])('nothing is cleared when the executor %s to stop', async (_, stopExecutorWindowForLogout) => {
  steps.length = 0;
  vi.spyOn(console, 'error').mockReturnValue();
  const executorWindowForLogin = { stopExecutorWindowForLogout };
  const result = await logOutOfSelvio({ ...ports, executorWindowForLogin }, ['RAKUMA']);
  expect(result).toEqual({ isExecutorWindowStopped: false, unclearedPlatformCodes: [] });
  expect(steps).toEqual([]);
});

test.each([
  [{ storageName: 'access_token', storedValue: null }, false],
  [{ storageName: 'refresh_token', storedValue: 'new' }, false],
  [{ storageName: 'refresh_token', storedValue: '' }, true],
  [{ storageName: null, storedValue: null }, true],
])('the change %j of another window ends the login: %s', (change, isEnded) => {
  expect(isSelvioLoginEndedBy(change)).toBe(isEnded);
});
