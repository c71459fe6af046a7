import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import { platformAccountMarksOf } from './platformAccountMarksPolicy.ts';

type Input = Parameters<typeof platformAccountMarksOf>[0];

const RAKUMA = {
  platformCode: 'RAKUMA',
  platformName: 'ラクマ',
  displayOrder: 1,
  platformState: PlatformState.LAUNCHED,
};
const account = (
  platformAccountId: number,
  more: Partial<PlatformAccount> = {},
): PlatformAccount => ({
  platformAccountId,
  platformCode: 'RAKUMA',
  accountState: PlatformAccountState.IN_USE,
  externalAccountId: `r${platformAccountId}`,
  displayName: null,
  ...more,
});
const marksWith = (input: Partial<Input>) =>
  platformAccountMarksOf({
    selectedPlatforms: [RAKUMA],
    platformAccounts: [account(1)],
    sellerAttentions: [],
    isOperatingDeviceElsewhere: false,
    reportedLoginByPlatformCode: new Map(),
    ...input,
  });

const awaitingLogin = [account(1, { accountState: PlatformAccountState.AWAITING_LOGIN })];
const loginAttention = { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId: 1 };
const loginWith = (loginStatus: LoginStatus) => ({
  accountQuestion: null,
  reloginRequest: null,
  loginStatus,
});
const refusedWriting = {
  ...loginWith(LoginStatus.LOGGED_OUT),
  writingRefusalErrorNumber: 'E-LOGIN-1',
};

test.each<[string, Partial<Input>, string, boolean]>([
  ['a logged-in account', {}, 'ログイン済み', false],
  [
    'named accounts',
    {
      platformAccounts: [
        account(1, { displayName: '花子' }),
        account(2, { displayName: '古着屋' }),
      ],
    },
    '花子・古着屋',
    false,
  ],
  ['an account without login', { platformAccounts: awaitingLogin }, 'ログインが必要です', true],
  ['a login that ran out', { sellerAttentions: [loginAttention] }, 'ログインが必要です', true],
  [
    'a login that belongs to another PC',
    { platformAccounts: awaitingLogin, isOperatingDeviceElsewhere: true },
    'ログインが必要です',
    false,
  ],
  ['no account at all', { platformAccounts: [] }, 'ログインが必要です', false],
  [
    'a login that is being checked',
    {
      reportedLoginByPlatformCode: new Map([['RAKUMA', loginWith(LoginStatus.UNDETERMINED)]]),
    },
    'ログインを確かめています',
    true,
  ],
  [
    'a login that a fresh one does not mend',
    { reportedLoginByPlatformCode: new Map([['RAKUMA', refusedWriting]]) },
    'ログインが必要です',
    false,
  ],
])('%s', (_, input, stateText, opensLoginWindow) => {
  expect(marksWith(input)).toMatchObject([{ stateText, opensLoginWindow }]);
});

test('the marks stand in the order of the seller, without marketplaces to come', () => {
  const selectedPlatforms = [
    { ...RAKUMA, displayOrder: 3 },
    { ...RAKUMA, platformCode: 'EBAY', platformState: PlatformState.NOT_LAUNCHED },
    { ...RAKUMA, platformCode: 'MERCARI', displayOrder: 2 },
  ];
  expect(marksWith({ selectedPlatforms }).map(({ destination }) => destination)).toEqual([
    '/screens/settings/platforms#platform-MERCARI',
    '/screens/settings/platforms#platform-RAKUMA',
  ]);
});
