import { expect, test } from 'vitest';
import { marketplaceOriginsOf } from './marketplaceOrigins.ts';
import { isSignedInAddress } from './signedInAddress.ts';

test.each([
  ['YAHOO', 'https://paypayfleamarket.yahoo.co.jp/my', true],
  ['YAHOO', 'https://login.yahoo.co.jp/?.done=https://paypayfleamarket.yahoo.co.jp/', false],
  ['YAHOO_AUCTION', 'https://auctions.yahoo.co.jp/', true],
  ['YAHOO_AUCTION', 'https://paypayfleamarket.yahoo.co.jp/', false],
  ['RAKUMA', 'https://fril.jp/mypage', true],
  ['RAKUMA', 'https://fril.jp.example.com/mypage', false],
  ['MERCARI_SHOPS', 'https://Mercari-Shops.com/Seller/shops/1', true],
  ['MERCARI_SHOPS', 'https://mercari-shops.com/signin/seller', false],
  ['MERCARI', 'https://jp.mercari.com/mypage', false],
  ['RAKUMA', 'about:blank', false],
  ['RAKUMA', 'no address', false],
])('%s at %s is signed in: %s', (platformKey, address, isSignedIn) => {
  expect(isSignedInAddress(platformKey, address)).toBe(isSignedIn);
});

test('hosts on one address are told apart by their port', () => {
  const origins = marketplaceOriginsOf(
    JSON.stringify({
      yahooFurimaWeb: 'http://127.0.0.14:8001',
      yahooAuction: 'http://127.0.0.14:8002',
    }),
  );
  expect(isSignedInAddress('YAHOO', 'http://127.0.0.14:8001/', origins)).toBe(true);
  expect(isSignedInAddress('YAHOO', 'http://127.0.0.14:8002/', origins)).toBe(false);
});
