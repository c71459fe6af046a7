import { afterAll, beforeAll, expect, test } from 'vitest';
import { isSignedInAddress } from '#device/loginWindowPolicy.ts';
import type { MarketplaceOrigins } from '#device/marketplaceOrigins.ts';
import { DEMO_ACCOUNT } from './marketplaceState.ts';
import { type Marketplaces, startMarketplaces } from './marketplaces.ts';

let marketplaces: Marketplaces;
let origins: MarketplaceOrigins;

beforeAll(async () => {
  marketplaces = await startMarketplaces();
  origins = marketplaces.origins;
});
afterAll(() => marketplaces.close());

const LOGIN_FORM = new URLSearchParams({
  mailAddress: DEMO_ACCOUNT.mailAddress,
  password: DEMO_ACCOUNT.password,
});

test.each([
  ['RAKUMA', 'rakumaWeb', '/users/sign_in', 'GET /mypage'],
  ['MERCARI_SHOPS', 'mercariShops', '/signin/seller', 'POST /graphql'],
  ['YAHOO', 'yahooLogin', '/config/login', 'GET /api/user/v1/users/self'],
  ['YAHOO_AUCTION', 'yahooLogin', '/config/login', 'GET /api/myauction/v1/myauction/items/selling'],
] as const)('%s knows its seller after the login only', async (platformKey, host, path, route) => {
  const siteOrigin = {
    RAKUMA: origins.rakumaWeb,
    MERCARI_SHOPS: origins.mercariShops,
    YAHOO: origins.yahooFurimaWeb,
    YAHOO_AUCTION: origins.yahooAuction,
  }[platformKey];
  const [method = '', accountPath = ''] = route.split(' ');
  const readAccount = async (cookie: string) => {
    const answer = await fetch(siteOrigin + accountPath, {
      method,
      headers: { cookie },
      body: method === 'POST' ? JSON.stringify({ operationName: 'OwnShops' }) : null,
      redirect: 'manual',
    });
    return `${answer.status} ${await answer.text()}`;
  };

  const refused = await readAccount('');
  const login = await fetch(
    `${origins[host]}${path}?.done=${encodeURIComponent(`${siteOrigin}/`)}`,
    { method: 'POST', body: LOGIN_FORM, redirect: 'manual' },
  );
  const landedAt = new URL(login.headers.get('location') ?? '', origins[host]).href;
  expect(isSignedInAddress(platformKey, landedAt, origins)).toBe(true);

  const accepted = await readAccount(login.headers.get('set-cookie')?.split(';', 1)[0] ?? '');
  expect(accepted).toMatch(/^200 /);
  expect(accepted).not.toBe(refused);
});

test('a host fails as it is told to, on one route or on all', async () => {
  const { state } = marketplaces;
  const readStatuses = async () =>
    Promise.all(
      ['/', '/mypage'].map(async (path) => {
        const answer = await fetch(origins.rakumaWeb + path, { redirect: 'manual' });
        return answer.status;
      }),
    );
  state.setTrouble('rakumaWeb', { kind: 'REFUSED', answer: { httpStatus: 503 } }, 'GET /mypage');
  expect(await readStatuses()).toEqual([200, 503]);
  state.setTrouble('rakumaWeb', null, 'GET /mypage');
  state.setTrouble('rakumaWeb', { kind: 'RATE_LIMITED' });
  expect(await readStatuses()).toEqual([429, 429]);
  state.setTrouble('rakumaWeb', null);
  expect(await readStatuses()).toEqual([200, 302]);
});
