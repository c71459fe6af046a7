import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind, PlatformAccountQuestion } from '../attentions/attentionKinds.ts';
import type { ReportedPlatformLogin } from '../platformLogins/reportedPlatformLogins.ts';
import {
  attentionLineForLoginAbility,
  attentionLineIdentityOf,
  attentionLinesOf,
  sellerAttentionBandOf,
} from './attentionLines.ts';

const ACCOUNTS = [
  {
    platformAccountId: 1,
    platformCode: 'MERCARI',
    externalAccountId: 'm1',
    platformName: 'メルカリ',
  },
  {
    platformAccountId: 2,
    platformCode: 'RAKUMA',
    externalAccountId: null,
    platformName: 'ラクマ',
  },
];
const FAILED_ON_MERCARI = { kind: AttentionKind.LISTING_FAILED, platformAccountId: 1 };
const WAITING_FOR_LOGIN = { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId: 1 };

test('attentions that say the same are one line, which each of them finds', () => {
  const attentions = [
    FAILED_ON_MERCARI,
    { ...FAILED_ON_MERCARI, platformAccountId: 2 },
    FAILED_ON_MERCARI,
    { ...FAILED_ON_MERCARI, platformAccountId: null },
    { kind: null, platformAccountId: null },
  ];
  const lines = attentionLinesOf(attentions, ACCOUNTS);
  expect(lines.map((line) => [line.text, line.attentionCount, line.actionLabel])).toEqual([
    ['メルカリに出品できませんでした', 2, 'フリマの欄へ'],
    ['ラクマに出品できませんでした', 1, 'フリマの欄へ'],
    ['フリマに出品できませんでした', 1, null],
    ['対応が要ることがあります', 1, '通知を開く'],
  ]);
  expect(attentionLineIdentityOf(FAILED_ON_MERCARI, ACCOUNTS)).toBe(lines[0]?.lineIdentity);
  expect(sellerAttentionBandOf(attentions, ACCOUNTS, new Map())).toEqual({
    lines: lines.slice(0, 3),
    hiddenLineCount: 1,
  });
});

const ACCOUNT_QUESTION = {
  externalAccountId: 'm2',
  displayName: '店',
  question: PlatformAccountQuestion.TAKEOVER,
  isAdditionDeclined: false,
};

test.each<[string, Partial<ReportedPlatformLogin> | null, object | undefined]>([
  [
    'no report',
    null,
    {
      text: 'メルカリにログインしてください',
      destination: { kind: 'LOGIN_WINDOW', platformCode: 'MERCARI' },
    },
  ],
  ['a login since then', { loginStatus: LoginStatus.LOGGED_IN }, undefined],
  [
    'a refused write, which a login alone doesn’t mend',
    { loginStatus: LoginStatus.LOGGED_OUT, writingRefusalErrorNumber: 'E-PLATFORM-001' },
    { actionLabel: '設定を開く' },
  ],
  [
    'another seller’s account',
    { loginStatus: LoginStatus.LOGGED_IN, accountQuestion: ACCOUNT_QUESTION },
    { text: 'メルカリのアカウントを引き継いでください', actionLabel: '設定を開く' },
  ],
])('waiting for a login, with %s', (_, login, expected) => {
  const report = { accountQuestion: null, reloginRequest: null, loginStatus: null, ...login };
  const reportedLogins = new Map(login ? [['MERCARI', report]] : []);
  const [line] = attentionLinesOf([WAITING_FOR_LOGIN], ACCOUNTS, reportedLogins);
  if (expected) expect(line).toMatchObject(expected);
  else expect(line).toBeUndefined();
});

test('without a login window the settings help', () => {
  const [line] = attentionLinesOf([WAITING_FOR_LOGIN], ACCOUNTS);
  expect(line && attentionLineForLoginAbility(line, false)).toEqual({
    ...line,
    destination: { kind: 'SETTINGS_SCREEN', platformCode: 'MERCARI' },
    actionLabel: '設定を開く',
  });
});
