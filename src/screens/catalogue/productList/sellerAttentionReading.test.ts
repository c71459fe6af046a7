import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '../attentions/attentionKinds.ts';
import { ListingState } from '../product/listingStateEnums.ts';
import { withLogoutsSeenHere } from './sellerAttentionReading.ts';

const WAITING = { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId: 1 };
const ACCOUNT = { platformAccountId: 1, platformCode: 'RAKUMA', platformName: 'ラクマ' };
const { LOGGED_IN, LOGGED_OUT, UNDETERMINED } = LoginStatus;
const { ON_SALE, WITHDRAWN } = ListingState;

test.each([
  ['sells there', LOGGED_OUT, ON_SALE, [], [WAITING]],
  ['hears it from the server too', LOGGED_OUT, ON_SALE, [WAITING], [WAITING]],
  ['sells nothing there', LOGGED_OUT, WITHDRAWN, [], []],
  ['is perhaps still logged in', UNDETERMINED, ON_SALE, [], []],
  ['is logged in with another account', LOGGED_IN, ON_SALE, [], [WAITING]],
])('a lost login asks a seller who %s', (_, loginStatus, listingState, told, expected) => {
  const reloginRequest = loginStatus === LOGGED_IN ? { inUseDisplayName: '店' } : null;
  const login = { accountQuestion: null, reloginRequest, loginStatus };
  const products = [{ platformListingStates: [{ platformCode: 'RAKUMA', listingState }] }];
  expect(
    withLogoutsSeenHere(
      { products, sellerAttentions: told },
      [{ ...ACCOUNT, externalAccountId: 'r1' }],
      new Map([['RAKUMA', login]]),
    ),
  ).toEqual(expected);
});
