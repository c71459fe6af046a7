import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { ReportedPlatformLogin } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  PlatformAccountState,
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  addablePlatformsOf,
  platformLineGroupsOf,
  platformLineMarkLookOfLine,
  platformLineSummaryOf,
} from '#screens/settings/platforms/platformLines.ts';
import { describePlatformCards, feeRateTextOf } from './platformCards.ts';

const DECLARED = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'ヤフオク' },
];

const selected = (
  platformCode: string,
  displayOrder: number,
  platformState = PlatformState.LAUNCHED,
): SelectedPlatformInSettings => ({
  platformCode,
  platformName: `${platformCode} の名前`,
  displayOrder,
  platformState,
  hasExpiry: false,
  sellerPlatformPreference: {
    defaultListingFields: {},
    defaultShippingPayer: ShippingPayerSetting.INHERIT,
    defaultShippingDuration: ShippingDurationSetting.INHERIT,
    defaultShippingOriginPrefecture: 'INHERIT',
    defaultAutoRelist: AutoRelistChoice.ENABLED,
    feeRateForEstimate: '0.1',
    initialPriceAdjustment: null,
  },
});

const account = (
  platformAccountId: number,
  platformCode: string,
  displayName: string | null,
): PlatformAccount => ({
  platformAccountId,
  platformCode,
  accountState: PlatformAccountState.IN_USE,
  externalAccountId: null,
  displayName,
});

const reported = (loginStatus: LoginStatus): ReportedPlatformLogin => ({
  accountQuestion: null,
  reloginRequest: null,
  loginStatus,
});

test('the list of marketplaces', () => {
  const cards = describePlatformCards(
    [
      selected('HALTED', 2, PlatformState.HALTED),
      selected('CHECKED', 1),
      selected('LOGGED_OUT', 1),
      selected('MERCARI', 0),
    ],
    [
      account(1, 'RAKUMA', null),
      account(2, 'MERCARI', '本店'),
      account(3, 'MERCARI', '支店'),
      account(4, 'CHECKED', '店'),
      account(5, 'LOGGED_OUT', '店'),
      account(6, 'FORMER', '店'),
    ],
    DECLARED,
    new Map([
      ['CHECKED', reported(LoginStatus.UNDETERMINED)],
      ['LOGGED_OUT', reported(LoginStatus.LOGGED_OUT)],
    ]),
  );
  const groups = platformLineGroupsOf(cards, addablePlatformsOf(DECLARED, ['MERCARI']));
  const shownLines = groups.map(({ platformLines }) =>
    platformLines.map((line) => [
      line.platformName,
      line.isAddable,
      line.platformCard && platformLineSummaryOf(line.platformCard),
      Object.values(platformLineMarkLookOfLine(line)).join(' '),
    ]),
  );
  const plain = (text: string) => ({ text, tone: 'plain' });
  const attention = (text: string) => ({ text, tone: 'attention' });
  expect(shownLines).toStrictEqual([
    [
      ['MERCARI の名前', false, plain('本店・支店'), 'solid none colored'],
      ['CHECKED の名前', false, plain('ログインを確かめています'), 'solid none gray'],
      ['LOGGED_OUT の名前', false, attention('ログインが必要です'), 'solid login colored'],
      ['HALTED の名前', false, attention('停止中'), 'solid login colored'],
    ],
    [
      ['ラクマ', true, plain('ログイン待ち'), 'none none faint'],
      ['ヤフオク', true, null, 'none none faint'],
      ['フリマ', false, plain('店'), 'none none faint'],
    ],
  ]);
});

test.each([
  [null, '未設定'],
  ['0.1', '10%'],
  ['0.125', '12.5%'],
  ['-0.0505', '5.05%'],
  ['0', '0%'],
  ['1', '100%'],
  ['1割', 'このバージョンでは表示できない値'],
])('a fee rate of %s reads %s', (feeRate, text) => {
  expect(feeRateTextOf(feeRate)).toBe(text);
});
