import { expect, test } from 'vitest';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  PlatformLoginStanding,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  unaddedAccountNoticeOf,
  unaddedAccountNoticeWordsOf,
} from './unaddedAccountNoticePolicy.ts';

const { ADDITION, TAKEOVER } = PlatformAccountQuestion;
const DECLARED_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
];
const announced = (platformCode: string, externalAccountId = 'a1') => ({
  platformCode,
  externalAccountId,
  displayName: '花子',
});
const standingOf = (standing: PlatformLoginStanding): StandingOfPlatform => ({
  standing,
  unaddedAccount: null,
  reloginRequest: null,
  isLoggedOutReported: false,
});
const unadded = (question = ADDITION, isAdditionDeclined = false): StandingOfPlatform => ({
  ...standingOf(PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED),
  unaddedAccount: { externalAccountId: 'a1', displayName: '花子', question, isAdditionDeclined },
});
type Input = Parameters<typeof unaddedAccountNoticeOf>[0];
const noticeWith = (
  standings: Readonly<Record<string, StandingOfPlatform>>,
  more: Partial<Input> = {},
) =>
  unaddedAccountNoticeOf({
    loginStandings: new Map(Object.entries(standings)),
    declaredPlatforms: DECLARED_PLATFORMS,
    announcedAccounts: [],
    isWindowOpen: false,
    isHeldBack: false,
    ...more,
  });

test.each<[string, boolean, StandingOfPlatform, Partial<Input>]>([
  ['an account is reported', true, unadded(), {}],
  ['the seller declined it', false, unadded(ADDITION, true), {}],
  ['it was told before', false, unadded(), { announcedAccounts: [announced('RAKUMA')] }],
  [
    'another account was told before',
    true,
    unadded(),
    { announcedAccounts: [announced('RAKUMA', 'a0')] },
  ],
  ['something else comes first', false, unadded(), { isHeldBack: true }],
  ['the window is open already', false, unadded(), { isWindowOpen: true }],
])('when %s, the window opens: %s', (_, shouldOpenWindow, standing, more) => {
  expect(noticeWith({ RAKUMA: standing }, more).shouldOpenWindow).toBe(shouldOpenWindow);
});

test.each([
  [unadded(), 'OFFERED', 'あとで'],
  [unadded(ADDITION, true), 'DECLINED', '閉じる'],
  [standingOf(PlatformLoginStanding.LOGGED_IN), 'ADDED', '閉じる'],
  [standingOf(PlatformLoginStanding.LOGIN_NEEDED), 'CHANGED', '閉じる'],
])('an announced account that stands %j is %s', (standing, lineState, closingLabel) => {
  const announcedAccounts = [announced('RAKUMA')];
  const { lines } = noticeWith({ RAKUMA: standing }, { announcedAccounts, isWindowOpen: true });
  expect(lines).toMatchObject([{ platformName: 'ラクマ', lineState }]);
  expect(unaddedAccountNoticeWordsOf(lines)).toMatchObject({ closingLabel });
});

test('the title names one account that is missing or counts several', () => {
  const titleOf = (
    standings: Readonly<Record<string, StandingOfPlatform>>,
    more?: Partial<Input>,
  ) => unaddedAccountNoticeWordsOf(noticeWith(standings, more).lines).title;
  expect(titleOf({ RAKUMA: unadded() })).toBe('ラクマのアカウントを追加してください');
  expect(titleOf({ RAKUMA: unadded(TAKEOVER) })).toBe('ラクマのアカウントを引き継いでください');
  expect(titleOf({ RAKUMA: unadded(), MERCARI: unadded(), UNKNOWN: unadded() })).toBe(
    '2 つのフリマのアカウントを追加してください',
  );
  const MERCARI = standingOf(PlatformLoginStanding.LOGGED_IN);
  const announcedAccounts = [announced('MERCARI')];
  expect(titleOf({ RAKUMA: unadded(), MERCARI }, { announcedAccounts })).toBe(
    'ラクマのアカウントを追加してください',
  );
});
