import { expect, test } from 'vitest';
import { marketplaceOriginsOf } from '#shared/marketplaceOrigins.ts';
import { decideLoginWindowStep, isSignedInAddress } from './loginWindowPolicy.ts';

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

test.each([
  ['https://fril.jp/users/sign_in', null, 'ASK_EXECUTOR'],
  ['https://fril.jp/', 'CONFIRMED', 'CLOSE'],
  ['https://fril.jp/', 'LOGGED_OUT', 'KEEP_OPEN'],
  ['https://fril.jp/', 'UNDETERMINED', 'KEEP_OPEN'],
  ['https://login.example.com/', null, 'KEEP_OPEN'],
])('a login window at %s with the verdict %s: %s', (address, loginCheckVerdict, step) => {
  expect(decideLoginWindowStep({ platformKey: 'RAKUMA', address, loginCheckVerdict })).toBe(step);
});
