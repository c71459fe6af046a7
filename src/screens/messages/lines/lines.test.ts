import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PlatformMessagesNotReadReason } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { sampleInbox } from '../sampleMessages.ts';
import { inboxFailureNoticesOf } from './inboxFailureNotices.ts';
import { readMoreNextStepOf, readMoreResultTextOf } from './inboxReadMore.ts';
import {
  appliedFilterConditionCountOf,
  filterPlatformsOf,
  filterWithPlatformChosen,
  NO_MESSAGES_FILTER,
} from './messagesFilter.ts';

const PLATFORMS = [
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
];

const { LOGIN_REQUIRED, PLATFORM_CALL_NOT_SUCCEEDED } = PlatformMessagesNotReadReason;

const inboxNotRead = (
  platformAccountId: number,
  platformCode: string,
  notReadReason: PlatformMessagesNotReadReason,
) => ({
  ...sampleInbox(platformAccountId, platformCode, null),
  inboxViewReading: {
    isRead: false as const,
    notReadReason,
    errorNumber: 'E-1',
    platformMessage: null,
  },
});
const reportedLogin = (loginStatus: LoginStatus) => ({
  accountQuestion: null,
  reloginRequest: null,
  loginStatus,
});

test.each([
  [LOGIN_REQUIRED, null, 'ラクマにログインしてください', null],
  [LOGIN_REQUIRED, LoginStatus.LOGGED_OUT, 'ラクマにログインしてください', 'RAKUMA'],
  [LOGIN_REQUIRED, LoginStatus.UNDETERMINED, 'ラクマのログインを確かめています', null],
  [
    PLATFORM_CALL_NOT_SUCCEEDED,
    LoginStatus.LOGGED_OUT,
    'ラクマのメッセージを読み込めませんでした',
    null,
  ],
])(
  'an inbox that was not read: %s, reported login %s',
  (notReadReason, loginStatus, text, code) => {
    const inboxes = [sampleInbox(1, 'MERCARI', {}), inboxNotRead(2, 'RAKUMA', notReadReason)];
    const reportedLogins = new Map(loginStatus ? [['RAKUMA', reportedLogin(loginStatus)]] : []);
    expect(inboxFailureNoticesOf(inboxes, PLATFORMS, reportedLogins)).toMatchObject([
      { platformAccountId: 2, text, errorNumber: 'E-1', loginPlatformCode: code },
    ]);
  },
);

test.each([
  [LoginStatus.UNDETERMINED, 'ラクマ・メルカリのログインを確かめています'],
  [LoginStatus.LOGGED_OUT, 'ラクマ・メルカリにログインしてください'],
])('one notice tells of several logins: %s', (loginStatus, text) => {
  const login = reportedLogin(loginStatus);
  const reportedLogins = new Map([
    ['RAKUMA', login],
    ['MERCARI', login],
  ]);
  const inboxes = [
    inboxNotRead(1, 'RAKUMA', LOGIN_REQUIRED),
    inboxNotRead(2, 'MERCARI', LOGIN_REQUIRED),
  ];
  expect(inboxFailureNoticesOf(inboxes, PLATFORMS, reportedLogins)).toMatchObject([
    { text, loginPlatformCode: null },
  ]);
});

test('a marketplace that has no inbox any more is no condition', () => {
  const filter = filterWithPlatformChosen(NO_MESSAGES_FILTER, 'RAKUMA', false);
  const countFor = (...inboxes: ReturnType<typeof sampleInbox>[]) =>
    appliedFilterConditionCountOf(filter, filterPlatformsOf(inboxes, PLATFORMS));
  expect(countFor(sampleInbox(1, 'MERCARI', {}), sampleInbox(2, 'RAKUMA', {}))).toBe(1);
  expect(countFor(sampleInbox(1, 'MERCARI', {}), sampleInbox(2, 'RAKUMA', null))).toBe(0);
});

const PASS = { readPageCount: 1, isEveryPageRead: true, newShownLineCount: 0, hasNextPages: true };

test.each([
  [{}, 'READ_NEXT_PAGES', /もっと前を読み込めます。$/],
  [{ newShownLineCount: 2 }, 'STOP', /^2 件の/],
  [{ hasNextPages: false }, 'STOP', /^これより前/],
  [{ readPageCount: 5 }, 'STOP', /もっと前を読み込めます。$/],
  [{ isEveryPageRead: false }, 'STOP', /もっと前を読み込めます。$/],
])('reading further goes on until something new shows: %o', (changes, nextStep, resultText) => {
  expect(readMoreNextStepOf({ ...PASS, ...changes })).toBe(nextStep);
  expect(readMoreResultTextOf({ ...PASS, ...changes })).toMatch(resultText);
});
