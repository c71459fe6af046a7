import { expect, test } from 'vitest';
import {
  loginNotConfirmedInVisibleChromeNoticeOf,
  nonStackingLoginFailureNoticeIdOf,
  noticeOfPlatformLoginOpening,
  staleLoginNotClearedNoticeOf,
} from '#screens/catalogue/platformLogins/platformLoginNotices.ts';
import {
  PlatformLoginOpeningKind,
  PlatformLogoutKind,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import {
  loggedOutPlatformOf,
  logoutConfirmationOf,
  noticeOfPlatformLogout,
} from '#screens/settings/platforms/platformLogout.ts';

test('a failure carries what the marketplace or this PC said about it', () => {
  const failureGuide = 'Chrome を閉じてください。';
  expect(
    noticeOfPlatformLoginOpening({ kind: PlatformLoginOpeningKind.OPENING_FAILED, failureGuide }),
  ).toStrictEqual({
    text: 'ログインの画面を開けませんでした。再度お試しください。Chrome を閉じてください。',
    errorNumber: 'E-SCREEN-655',
  });
  expect(
    noticeOfPlatformLogout({ kind: PlatformLogoutKind.CLEARING_FAILED, failureGuide }),
  ).toStrictEqual({
    doneText: null,
    failureNotice: { text: failureGuide, errorNumber: 'E-SCREEN-657' },
  });
});

test('only the watch of the visible Chrome replaces its own notice', () => {
  const notConfirmed = loginNotConfirmedInVisibleChromeNoticeOf('メルカリ');
  expect(notConfirmed.text).toMatch(/^メルカリのログインを/);
  expect(nonStackingLoginFailureNoticeIdOf(notConfirmed)).toBe('login-failure-notice:E-SCREEN-662');
  expect(nonStackingLoginFailureNoticeIdOf(staleLoginNotClearedNoticeOf('メルカリ'))).toBeNull();
});

test('the logout names the selected marketplaces that share the login', () => {
  const card = {
    platformCode: 'YAHOO_FURIMA',
    platformName: 'ヤフーフリマ',
    isSelected: true,
    stateText: null,
    accountLines: [{ platformAccountId: 1, accountText: '店', isInUse: true }],
    loginStanding: null,
  };
  const logoutPort = {
    logOutOfPlatform: async () => ({ kind: PlatformLogoutKind.LOGGED_OUT }) as const,
    platformCodesLoggedOutTogether: () => ['YAHOO_AUCTION'],
  };
  const descriptionLinesOf = (selectedPlatformNames: ReadonlyMap<string, string>) =>
    logoutConfirmationOf(
      loggedOutPlatformOf(logoutPort, card, selectedPlatformNames),
    ).description.split('\n');
  expect(descriptionLinesOf(new Map([['YAHOO_AUCTION', 'ヤフオク']]))).toStrictEqual([
    expect.stringContaining('ログインの情報を消します'),
    'ヤフオクも同じログインを使っているので、一緒にログアウトします。',
    expect.stringContaining('「このアカウントを解除する」'),
  ]);
  expect(descriptionLinesOf(new Map())).toHaveLength(2);
});
