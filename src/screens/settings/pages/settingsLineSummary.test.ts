import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { sampleSelectedPlatform, sampleSellerSettings } from '../sampleSellerSettings.ts';
import { isSettingsRereadNeededForReportedLogins } from './reportedLoginReread.ts';
import { settingsLineSummaryOf } from './settingsLineSummary.ts';
import { SettingsPage } from './settingsPages.ts';

const now = new Date('2026-03-07T12:00:00Z');

const shop = (accountState: PlatformAccountState): Partial<SellerSettings> => ({
  selectedPlatforms: [sampleSelectedPlatform('MERCARI', 'メルカリ', 1)],
  platformAccounts: [
    {
      platformAccountId: 1,
      platformCode: 'MERCARI',
      accountState,
      externalAccountId: null,
      displayName: null,
    },
  ],
});
const otherPc = { deviceId: 'other', deviceName: '店の PC', lastContactedAt: now };

test.each<[SettingsPage, Partial<SellerSettings>, string]>([
  [SettingsPage.PLATFORMS, {}, 'attention 利用するフリマが選ばれていません'],
  [
    SettingsPage.PLATFORMS,
    shop(PlatformAccountState.AWAITING_LOGIN),
    'attention メルカリにログインが必要です',
  ],
  [SettingsPage.PLATFORMS, shop(PlatformAccountState.IN_USE), 'plain 1 つのフリマを利用中'],
  [SettingsPage.MAIN_PC, {}, 'attention まだ決まっていません'],
  [
    SettingsPage.MAIN_PC,
    { platformOperatingDevice: { ...otherPc, isStopped: true } },
    'attention 店の PC・止まっています',
  ],
  [
    SettingsPage.MAIN_PC,
    { platformOperatingDevice: { ...otherPc, deviceId: 'this', isStopped: false } },
    'plain この PC・動いています',
  ],
  [SettingsPage.LISTING_DEFAULTS, {}, 'plain 未設定・未設定・未設定'],
  [SettingsPage.PRICE, {}, 'plain フリマ別価格を使わない・丸め 10 円'],
  [SettingsPage.TAX, {}, 'plain 個人・課税事業者ではない'],
])('the line of the page %s', (page, different, shownSummary) => {
  const { text, tone } = settingsLineSummaryOf(page, {
    settings: sampleSellerSettings(different),
    thisDeviceId: 'this',
    now,
    reportedLoginByPlatformCode: new Map(),
    loginWaitingAccountIds: new Set(),
  });
  expect(`${tone} ${text}`).toBe(shownSummary);
});

test('only a login that the settings lack has them read again', () => {
  const isNeeded = (accountState: PlatformAccountState, loginStatus: LoginStatus) =>
    isSettingsRereadNeededForReportedLogins(
      sampleSellerSettings(shop(accountState)),
      new Map([['MERCARI', { accountQuestion: null, reloginRequest: null, loginStatus }]]),
    );
  expect(isNeeded(PlatformAccountState.AWAITING_LOGIN, LoginStatus.LOGGED_IN)).toBe(true);
  expect(isNeeded(PlatformAccountState.AWAITING_LOGIN, LoginStatus.LOGGED_OUT)).toBe(false);
  expect(isNeeded(PlatformAccountState.IN_USE, LoginStatus.LOGGED_IN)).toBe(false);
});
