import { afterAll, beforeAll, expect, test } from 'vitest';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { isSignedInAddress } from '#shared/signedInAddress.ts';
import { DEMO_ACCOUNT } from './demoAccount.ts';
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
      headers: { cookie, origin: siteOrigin, 'content-type': 'application/json' },
      body:
        method === 'POST'
          ? JSON.stringify({
              operationName: 'OwnShops',
              variables: {},
              query: 'query OwnShops { ownShops { id } }',
            })
          : null,
      redirect: 'manual',
    });
    return `${answer.status} ${await answer.text()}`;
  };

  const refused = await readAccount('');
  const login = await logIn(
    `${origins[host]}${path}?.done=${encodeURIComponent(`${siteOrigin}/`)}`,
  );
  const landedAt = new URL(login.headers.get('location') ?? '', origins[host]).href;
  expect(isSignedInAddress(platformKey, landedAt, origins)).toBe(true);

  const accepted = await readAccount(cookieOf(login));
  expect(accepted).toMatch(/^200 /);
  expect(accepted).not.toBe(refused);
});

test('a host fails as it is told to, on one route or on all', async () => {
  const { state } = marketplaces;
  const readStatuses = async () => [await statusOf('/'), await statusOf('/mypage')];
  state.setTrouble('rakumaWeb', { kind: 'REFUSED', answer: { httpStatus: 503 } }, 'GET /mypage');
  expect(await readStatuses()).toEqual([200, 503]);
  state.setTrouble('rakumaWeb', null, 'GET /mypage');
  state.setTrouble('rakumaWeb', { kind: 'RATE_LIMITED' });
  expect(await readStatuses()).toEqual([429, 429]);
  state.setTrouble('rakumaWeb', null);
  expect(await readStatuses()).toEqual([200, 302]);
});

test('a second request before the answer to the first is one too many, on any host', async () => {
  const { state } = marketplaces;
  state.setTrouble('rakumaWeb', { kind: 'SILENT' }, 'GET /');
  const sender = new AbortController();
  const first = fetch(`${origins.rakumaWeb}/`, { signal: sender.signal }).catch(() => {});
  await expect.poll(() => state.receivedRequests.at(-1)).toBe('rakumaWeb GET /');
  expect(await statusOf('/mypage')).toBe(429);
  expect((await fetch(`${origins.rakumaInterface}/`)).status).toBe(429);
  expect((await fetch(`${origins.yahooFurimaWeb}/`)).status).toBe(200);
  expect((await fetch(`${origins.rakumaImage}/img/1/m/1.jpg`)).status).toBe(404);
  sender.abort();
  await first;
  await expect.poll(() => statusOf('/mypage')).toBe(302);
  state.setTrouble('rakumaWeb', null, 'GET /');
});

test('what changes something is taken with the token of the same login only', async () => {
  const { rakumaWeb, yahooFurimaWeb, yahooFurimaSecure } = origins;
  const rakuma = { cookie: cookieOf(await logIn(`${rakumaWeb}/users/sign_in`)) };
  const topPage = await (await fetch(`${rakumaWeb}/`, { headers: rakuma })).text();
  const yahoo = { cookie: cookieOf(await logIn(`${origins.yahooLogin}/config/login`)) };
  const crumb = await fetch(`${yahooFurimaSecure}/api/v1/crumb`, { headers: yahoo });

  const statusesOf = async (
    method: string,
    url: string,
    headers: object,
    token?: string | null,
  ) => {
    const statuses: number[] = [];
    for (const sent of ['another', token ?? '']) {
      const answer = await fetch(url, { method, headers: { ...headers, 'x-csrf-token': sent } });
      statuses.push(answer.status);
    }
    return statuses;
  };
  const rakumaToken = /"csrf-token" content="(.+?)"/.exec(topPage)?.[1];
  // No listing is there yet.
  expect(await statusesOf('POST', `${rakumaWeb}/item/x1`, rakuma, rakumaToken)).toEqual([422, 404]);
  const yahooItem = `${yahooFurimaWeb}/api/v1/items/x1`;
  const yahooToken = crumb.headers.get('x-csrf-token');
  expect(await statusesOf('DELETE', yahooItem, yahoo, yahooToken)).toEqual([403, 404]);
});

function logIn(url: string): Promise<Response> {
  const { origin } = new URL(url);
  return fetch(url, { method: 'POST', headers: { origin }, body: LOGIN_FORM, redirect: 'manual' });
}

function cookieOf(answer: Response): string {
  return answer.headers.get('set-cookie')?.split(';', 1)[0] ?? '';
}

async function statusOf(path: string): Promise<number> {
  const answer = await fetch(origins.rakumaWeb + path, { redirect: 'manual' });
  return answer.status;
}
