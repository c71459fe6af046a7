import { expect, test } from 'vitest';
import {
  cookieAddressOf,
  cookiesForAddressOf,
  cookiesToRemoveOf,
  decideCookieRequestTimeLimit,
  decideRedirectStep,
  isSendableHeader,
} from './cookieSessionPolicy.ts';

test('only a request with files gets more than the common time', () => {
  expect(decideCookieRequestTimeLimit({ hasFiles: true, timeoutMs: 60_000 })).toBe(60_000);
  expect(decideCookieRequestTimeLimit({ hasFiles: false, timeoutMs: 60_000 })).toBe(20_000);
  expect(decideCookieRequestTimeLimit({ hasFiles: false, timeoutMs: 5_000 })).toBe(5_000);
});

const request = {
  method: 'POST',
  url: 'https://fril.jp/item/new',
  headers: { accept: '*/*', 'Content-Type': 'text/plain', 'x-csrf-token': 'secret' },
  body: new Uint8Array([1]),
};
const redirect = {
  request,
  httpStatus: 302,
  location: '/mypage',
  shouldFollowRedirects: true,
  followedRedirects: 4,
};

test.each([302, 307])('a %i is followed as a GET: no write is repeated', (httpStatus) => {
  expect(decideRedirectStep({ ...redirect, httpStatus })).toEqual({
    method: 'GET',
    url: 'https://fril.jp/mypage',
    headers: { accept: '*/*', 'x-csrf-token': 'secret' },
    body: null,
  });
});

test('secrets of one site do not follow to another', () => {
  const step = decideRedirectStep({ ...redirect, location: 'https://example.com/' });
  expect(step?.headers).toEqual({ accept: '*/*' });
});

test.each([
  ['after five redirects', { followedRedirects: 5 }],
  ['when not asked to follow', { shouldFollowRedirects: false }],
  ['without a location', { location: undefined }],
  ['to a file', { location: 'file:///etc/passwd' }],
  ['for another status', { httpStatus: 304 }],
])('nothing is followed %s', (_case, change) => {
  expect(decideRedirectStep({ ...redirect, ...change })).toBeNull();
});

test.each([
  ['accept', 'text/html', true],
  ['x-title', 'caf\u00e9', true],
  ['x-title', 'a\r\nhost: example.com', false],
  ['x-title', 'a\0', false],
  ['x-title', 5, false],
  ['x title', 'a', false],
  ['Transfer-Encoding', 'chunked', false],
])('the header %s: %j may be sent: %s', (name, value, isSendable) => {
  expect(isSendableHeader(name, value)).toBe(isSendable);
});

test('clearing takes a domain with all below it, and nothing that only ends alike', () => {
  const cookies = ['.yahoo.co.jp', 'auctions.yahoo.co.jp', 'notyahoo.co.jp', 'fril.jp'].map(
    (domain) => ({ name: 'session', domain, path: '/my', secure: true }),
  );
  const removed = cookiesToRemoveOf(cookies, ['.yahoo.co.jp']);
  expect(removed.map(cookieAddressOf)).toEqual([
    'https://yahoo.co.jp/my',
    'https://auctions.yahoo.co.jp/my',
  ]);
  expect(cookiesToRemoveOf(cookies, [])).toEqual(cookies);
  const sent = cookiesForAddressOf(cookies, 'https://auctions.yahoo.co.jp/');
  expect(sent.map(cookieAddressOf)).toEqual(removed.map(cookieAddressOf));
});
