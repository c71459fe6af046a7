import { expect, test } from 'vitest';
import { platformAppearanceOf } from './platformAppearance.ts';
import {
  declaredPlatformNamesOf,
  platformNameOf,
  platformsForNamingOf,
  platformsInSellerOrder,
} from './platformNames.ts';

const SELLER_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: '私のメルカリ', displayOrder: 2 },
  { platformCode: 'RAKUMA', platformName: 'ラクマ', displayOrder: 1 },
];
const DECLARED_PLATFORMS = ['EBAY', 'MERCARI', 'OTHER'].map((platformCode) => ({
  platformCode,
  platformName: `宣言の ${platformCode}`,
}));

test('the seller decides names and order; what only the server declares comes last', () => {
  const platforms = platformsInSellerOrder(
    platformsForNamingOf(SELLER_PLATFORMS, DECLARED_PLATFORMS),
  );
  expect(platforms.map((platform) => platform.platformName)).toEqual([
    'ラクマ',
    '私のメルカリ',
    '宣言の EBAY',
    '宣言の OTHER',
  ]);
});

test.each([
  ['MERCARI', '私のメルカリ'],
  ['EBAY', '宣言の EBAY'],
  ['UNKNOWN', 'フリマ'],
])('%s is called %s', (platformCode, name) => {
  expect(platformNameOf(platformCode, SELLER_PLATFORMS, DECLARED_PLATFORMS)).toBe(name);
});

test('an unreadable declaration is left out, and so is an unreadable detail', () => {
  const named = { platform_code: 'RAKUMA', platform_name: 'ラクマ' };
  const platform = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
  expect(
    declaredPlatformNamesOf({
      platforms: [
        null,
        'RAKUMA',
        { ...named, platform_name: '' },
        { ...named, can_send_trade_messages: false, max_public_comment_length: 1000 },
        ...[0, -1, 1.5, '100', 2 ** 53].map((max_public_comment_length) => ({
          ...named,
          can_send_trade_messages: 'true',
          max_public_comment_length,
        })),
      ],
    }),
  ).toEqual([
    { ...platform, canSendTradeMessages: false, maxPublicCommentLength: 1000 },
    ...Array(5).fill(platform),
  ]);
  expect([null, 'text', [], { platforms: {} }].flatMap(declaredPlatformNamesOf)).toEqual([]);
});

test.each([
  ['YAHOO_AUCTION', 'ヤフオク', 'YA'],
  ['OTHER', '𠮷田市場', '𠮷'],
  ['OTHER', '', ''],
  ['constructor', '市場', '市'],
])('%s %s has the badge %s', (platformCode, platformName, shortLabel) => {
  expect(platformAppearanceOf({ platformCode, platformName }).shortLabel).toBe(shortLabel);
});
