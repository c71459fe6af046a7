import { expect, test } from 'vitest';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { accountLineWordsOf, platformsLoginSummaryTextOf } from './loginStandingTexts.ts';
import { platformLoginBandWordsOf } from './platformLoginBandWords.ts';
import { PlatformLoginStanding, type StandingOfPlatform } from './platformLoginStanding.ts';

const { ADDITION, TAKEOVER } = PlatformAccountQuestion;
const LOGIN_NEEDED = standingOf(PlatformLoginStanding.LOGIN_NEEDED);
const LOGGED_OUT = { ...LOGIN_NEEDED, isLoggedOutReported: true };
const REFUSED = { ...LOGGED_OUT, writingRefusalErrorNumber: 'E-PLATFORM-003' };
const CHECKED = standingOf(PlatformLoginStanding.LOGIN_BEING_CHECKED);
const OTHER_ACCOUNT = standingOf(PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT);

test.each([
  [[CHECKED], null],
  [[CHECKED, LOGIN_NEEDED], 'ラクマにログインが必要です'],
  [[OTHER_ACCOUNT], 'ラクマに別のアカウントでログイン中です'],
  [[unaddedOf(TAKEOVER)], 'ラクマのアカウントの引き継ぎが必要です'],
  [[LOGIN_NEEDED, CHECKED, LOGIN_NEEDED], '2 つのフリマにログインが必要です'],
  [[unaddedOf(TAKEOVER), unaddedOf(TAKEOVER)], '2 つのフリマでアカウントの追加が必要です'],
  [[LOGIN_NEEDED, unaddedOf(TAKEOVER)], '2 つのフリマで対応が必要です'],
])('sums up what the seller has to do (%#)', (standings, text) => {
  const lines = standings.map((standingOfPlatform) => ({
    platformName: 'ラクマ',
    standingOfPlatform,
  }));
  expect(platformsLoginSummaryTextOf(lines)).toBe(text);
});

const THIS_PC = { canOpenLogin: true, canLogOut: true, otherOperatingDeviceName: null };
const OTHER_PC = { ...THIS_PC, otherOperatingDeviceName: '店の PC' };

test.each([
  [
    unaddedOf(ADDITION),
    OTHER_PC,
    'ADD_ACCOUNT',
    'ラクマへのログインはできています。追加するまで、',
  ],
  [
    unaddedOf(TAKEOVER),
    OTHER_PC,
    'TAKE_OVER_ACCOUNT',
    'ラクマへのログインはできています。こちらで使うには',
  ],
  [
    { ...OTHER_ACCOUNT, reloginRequest: { inUseDisplayName: ' 本店　' } },
    THIS_PC,
    'LOG_OUT',
    '「本店」で再ログインしてください。このままでは、',
  ],
  [
    { ...OTHER_ACCOUNT, reloginRequest: { inUseDisplayName: '　' } },
    OTHER_PC,
    undefined,
    '使用中のアカウントで再ログインしてください。このままでは、',
  ],
  [
    REFUSED,
    THIS_PC,
    'LOG_OUT',
    '設定のラクマで［フリマからログアウト］を押してから、再ログインしてください。\n解決しない場合は、エラー番号（E-PLATFORM-003）を',
  ],
  [REFUSED, { ...THIS_PC, canLogOut: false }, 'LOG_IN', 'ログインするまで、'],
  [
    LOGGED_OUT,
    { ...OTHER_PC, canOpenLogin: false },
    'OPEN_MAIN_PC_SETTINGS',
    'メイン PC『店の PC』でログインしてください。この PC で',
  ],
  [LOGIN_NEEDED, { ...THIS_PC, canOpenLogin: false }, undefined, 'メイン PC の Selvio で、'],
])('a band offers what helps (%#)', (standing, context, operationKind, supplementStart) => {
  const words = platformLoginBandWordsOf('ラクマ', standing, context, () => null);
  expect(words?.operation?.kind).toBe(operationKind);
  expect(words?.supplement.startsWith(supplementStart), words?.supplement).toBe(true);
});

test('a marketplace without trouble has no band, and a guide of its own wins', () => {
  const bandOf = (standing: StandingOfPlatform) =>
    platformLoginBandWordsOf('ラクマ', standing, THIS_PC, (number, name) => `${name} ${number}`);
  expect(bandOf(CHECKED)).toBeNull();
  expect(bandOf(REFUSED)?.supplement).toBe('ラクマ E-PLATFORM-003');
});

test.each([
  [true, LOGGED_OUT, '本店', 'ログインが必要です', true],
  [true, LOGIN_NEEDED, '本店', 'ログイン済み', false],
  [true, unaddedOf(ADDITION), '本店', 'ログイン済み', false],
  [false, unaddedOf(ADDITION), '二号店', '追加されていません', false],
  [false, LOGGED_OUT, '本店', 'ログインが必要です', false],
  [true, null, '本店', null, false],
])('an account line (%#)', (isInUse, standing, accountText, stateText, isStateTextLeading) => {
  const line = { platformAccountId: 1, accountText: '本店', isInUse };
  expect(accountLineWordsOf(line, true, standing)).toEqual({
    accountText,
    stateText,
    isStateTextLeading,
  });
});

function standingOf(standing: PlatformLoginStanding): StandingOfPlatform {
  return { standing, unaddedAccount: null, reloginRequest: null, isLoggedOutReported: false };
}

function unaddedOf(question: PlatformAccountQuestion): StandingOfPlatform {
  return {
    ...standingOf(PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED),
    unaddedAccount: {
      externalAccountId: 'shop-2',
      displayName: '二号店',
      question,
      isAdditionDeclined: false,
    },
  };
}
