import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { PlatformExchange } from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { MercariDpopSigning } from './mercariDpopSigning.ts';
import { MercariLoginPageSnapshotReading } from './mercariLoginPageSnapshotReading.ts';
import type { MercariPageBrowser } from './mercariPageEvaluation.ts';
import { sendMercariPageRequest } from './mercariPageRequestSending.ts';

// This page plays Mercari's: the scripts run in it as they do there.
const browser = {
  mercariChromeEval: async (expression: string): Promise<unknown> =>
    // biome-ignore lint/security/noGlobalEval: Chrome evaluates the expression as well
    globalThis.eval(expression),
};
const snapshotReading = new MercariLoginPageSnapshotReading({
  browser,
  wait: { waitMilliseconds: async () => {} },
});

const REQUEST = {
  ...SAMPLE_REQUEST,
  platformCode: 'MERCARI',
  url: 'https://api.mercari.jp/items/get?id=m1#top',
};

beforeEach(clearPage);
afterEach(async () => {
  vi.unstubAllGlobals();
  await clearPage();
});

test('a request carries the login of the page, and a proof that its key signed', async () => {
  localStorage.setItem('authTokenData', '{"accessToken":"token"}');
  const { publicKey } = await keepKeyPair();
  const fetch = stubFetch([200]);

  expect(await send()).toMatchObject({ isReceived: true, response: { httpStatus: 200 } });
  const [{ authorization, dpop = '' } = {}] = headersOf(fetch);
  expect(authorization).toBe('token');

  const [header = '', claims = '', signature = ''] = dpop.split('.');
  const { x, y } = await crypto.subtle.exportKey('jwk', publicKey);
  expect(jsonOf(header)).toEqual({
    typ: 'dpop+jwt',
    alg: 'ES256',
    jwk: { kty: 'EC', crv: 'P-256', x, y },
  });
  expect(jsonOf(claims)).toEqual({
    jti: 'proof-1',
    iat: Math.floor(Date.UTC(2030, 0) / 1000),
    htm: 'GET',
    htu: 'https://api.mercari.jp/items/get',
  });
  const isSigned = await crypto.subtle.verify(
    { name: 'ECDSA', hash: 'SHA-256' },
    publicKey,
    bytesOf(signature),
    new TextEncoder().encode(`${header}.${claims}`),
  );
  expect(isSigned).toBe(true);
  expect(await new MercariDpopSigning(browser).readPublicJwk()).toEqual({
    xCoordinate: x,
    yCoordinate: y,
  });
});

test('after a 401 the request goes out once more, when the page has renewed its token', async () => {
  await keepKeyPair();
  localStorage.setItem('authTokenData', '{"accessToken":"old"}');
  const fetch = stubFetch([401, 401, 200]);
  expect(await send()).toMatchObject({ response: { httpStatus: 401 } });
  expect(fetch).toHaveBeenCalledTimes(1);

  const renew = (): void => localStorage.setItem('authTokenData', '{"accessToken":"new"}');
  expect(await send(browser, renew)).toMatchObject({ response: { httpStatus: 200 } });
  expect(headersOf(fetch).map(({ authorization }) => authorization)).toEqual(['old', 'old', 'new']);
  expect(headersOf(fetch)[2]?.dpop).not.toBe(headersOf(fetch)[1]?.dpop);
});

test('a key is searched for once, and again when it lies elsewhere', async () => {
  const openCursor = vi.spyOn(IDBObjectStore.prototype, 'openCursor');
  onTestFinished(() => openCursor.mockRestore());
  const signing = new MercariDpopSigning(browser);
  const keyOfProof = async () => {
    const claims = { proofId: '', issuedAt: new Date(), method: 'GET', url: REQUEST.url };
    const [header = ''] = (await signing.signProof(claims))?.split('.') ?? [];
    return jsonOf(header);
  };
  await keepKeyPair('b');
  const first = await keyOfProof();
  expect(await keyOfProof()).toEqual(first);
  expect(openCursor.mock.calls).toEqual([[undefined], ['b']]);
  await keepKeyPair('b');
  expect(await keyOfProof()).not.toEqual(first);
  await clearPage();
  expect(
    await signing.signProof({ proofId: '', issuedAt: new Date(), method: 'GET', url: REQUEST.url }),
  ).toBeNull();
  await keepKeyPair('a');
  expect(await keyOfProof()).toMatchObject({ alg: 'ES256' });
});

test('a request that is given up with its page may have arrived', async () => {
  await keepKeyPair();
  localStorage.setItem('authTokenData', '{"accessToken":"token"}');
  vi.stubGlobal('fetch', () => Promise.reject(new Error('not reached')));
  expect(
    await send({
      mercariChromeEval: async (expression, limitMilliseconds) => {
        if (limitMilliseconds === undefined) return browser.mercariChromeEval(expression);
        throw new Error('The script timed out');
      },
    }),
  ).toEqual({ isReceived: false, notReceivedReason: 'TIMED_OUT' });
});

test('without a token or without a key nothing is sent', async () => {
  const fetch = stubFetch([]);
  const notRead = { isReceived: false, notReceivedReason: 'CREDENTIALS_NOT_READ' };
  expect(await send()).toEqual(notRead);
  localStorage.setItem('authTokenData', '{"accessToken":"token"}');
  expect(await send()).toEqual(notRead);
  expect(fetch).not.toHaveBeenCalled();
  expect(await new MercariDpopSigning(browser).readPublicJwk()).toBeNull();
});

test('the snapshot tells what the page keeps, and nothing of its values', async () => {
  expect(await snapshotReading.readLoginPageSnapshotKind()).toBe('F_N_T_N_K_0_AT_N');
  localStorage.setItem('signIn', 'true');
  localStorage.setItem('authTokenData', 'not JSON');
  await keepKeyPair();
  expect(await snapshotReading.readLoginPageSnapshotKind()).toBe('F_Y_T_Y_K_1_AT_N');
  localStorage.setItem('authTokenData', '{"accessToken":"token"}');
  expect(await snapshotReading.readLoginPageSnapshotKind()).toBe('F_Y_T_Y_K_1_AT_Y');
});

function send(
  mercariBrowser: MercariPageBrowser = browser,
  renewLogin = (): void => {},
): Promise<PlatformExchange> {
  let proofCount = 0;
  return sendMercariPageRequest(REQUEST, new Date(Date.now() + 30_000), {
    mercariBrowser,
    signing: new MercariDpopSigning(mercariBrowser),
    mercariPageReadiness: {
      preparePage: async ({ shouldRenewLogin } = {}) => {
        if (shouldRenewLogin) renewLogin();
        return { isUsable: true };
      },
    },
    wait: { waitMilliseconds: async () => {} },
    clock: { now: () => new Date(Date.UTC(2030, 0)) },
    proofClock: { now: () => new Date(Date.UTC(2030, 0)) },
    proofIds: {
      newProofId: () => {
        proofCount += 1;
        return `proof-${proofCount}`;
      },
    },
    newBoundary: () => '',
  });
}

function stubFetch(statuses: number[]) {
  const fetch = vi.fn(async (_url: string, _init: { readonly headers: [string, string][] }) => {
    return new Response('', { status: statuses.shift() ?? 500 });
  });
  vi.stubGlobal('fetch', fetch);
  return fetch;
}

function headersOf(fetch: ReturnType<typeof stubFetch>): Record<string, string | undefined>[] {
  return fetch.mock.calls.map(([, { headers }]) => Object.fromEntries(headers));
}

async function keepKeyPair(key = 'current'): Promise<CryptoKeyPair> {
  const keyPair = await crypto.subtle.generateKey({ name: 'ECDSA', namedCurve: 'P-256' }, false, [
    'sign',
    'verify',
  ]);
  const opening = indexedDB.open('login');
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys');
  await ended(opening);
  const keys = opening.result.transaction('keys', 'readwrite').objectStore('keys');
  await ended(keys.put({ device: { keyPair }, noise: new Uint8Array(9) }, key));
  opening.result.close();
  return keyPair;
}

async function clearPage(): Promise<void> {
  localStorage.clear();
  await ended(indexedDB.deleteDatabase('login'));
}

function ended(request: IDBRequest): Promise<unknown> {
  return new Promise((resolve, reject) => {
    request.onsuccess = resolve;
    request.onerror = reject;
  });
}

function bytesOf(base64Url: string): Uint8Array<ArrayBuffer> {
  const characters = atob(base64Url.replaceAll('-', '+').replaceAll('_', '/'));
  return Uint8Array.from(characters, (character) => character.charCodeAt(0));
}

function jsonOf(base64Url: string): unknown {
  return JSON.parse(new TextDecoder().decode(bytesOf(base64Url)));
}
