import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { newAccessToken } from '#local/selvioServer/sellerTokens.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

const NO_ANSWER = {
  ok: false,
  httpStatus: null,
  answerBody: null,
  isNetworkFailure: false,
} as const;

const { setTimeout } = globalThis;
let server: SelvioServer;
let bridge: WindowBridge;
let happenDuringRest: () => void;

beforeEach(async () => {
  happenDuringRest = () => undefined;
  vi.stubGlobal('setTimeout', (goOn: () => void, milliseconds: number, ...values: []) => {
    if (milliseconds !== 1000) return setTimeout(goOn, milliseconds, ...values);
    happenDuringRest();
    return setTimeout(goOn, 0);
  });
  server = await startSelvioServer();
  bridge = serverBridgeOf(server.address);
  vi.stubGlobal('selvioBridge', bridge);
  vi.stubGlobal('localStorage', newMemoryStorage());
  const login = await bridge.selvioLogin?.(DEMO_SELLER);
  if (login?.ok) storeTokens(login.accessToken, login.refreshToken);
});

afterEach(async () => {
  vi.unstubAllGlobals();
  await server.close();
});

test('of two windows that refresh at once, one asks the server and both go on', async () => {
  const [refreshInMainWindow, refreshInExecutorWindow] = [await openWindow(), await openWindow()];
  const refusedToken = readAccessToken();
  const refreshes = await Promise.all([
    refreshInMainWindow(refusedToken),
    refreshInExecutorWindow(refusedToken),
    refreshInMainWindow(refusedToken),
  ]);
  const success = { status: 'success', accessToken: readAccessToken() };
  expect(refreshes).toEqual([success, success, success]);
  expect(refreshRequestCount()).toBe(1);
});

test.each([
  { clock: 'right', lifeSeconds: 60 },
  // By this PC's time every token has run out on its way.
  { clock: 'an hour ahead', lifeSeconds: -3600 },
])('requests refused in a row share one renewal with a clock $clock', async ({ lifeSeconds }) => {
  server.switches.accessTokenLifeSeconds = lifeSeconds;
  const refresh = await openWindow();
  const refusedToken = readAccessToken();
  for (let request = 0; request < 20; request += 1) await refresh(refusedToken);
  expect(refreshRequestCount()).toBe(1);
});

test('a renewal whose answer is lost ends no login, however late the next one comes', async () => {
  const refresh = await openWindow();
  const refusedToken = readAccessToken();
  server.switches.isAnswerLost = () => true;
  server.switches.accessTokenLifeSeconds = 0;
  expect(await refresh(refusedToken)).toEqual({ status: 'transient' });
  // Meanwhile the access token of the lost answer has run out.
  server.switches.isAnswerLost = () => false;
  server.switches.accessTokenLifeSeconds = 60;
  expect((await refresh(refusedToken)).status).toBe('success');
  const headers = { Authorization: `Bearer ${readAccessToken()}` };
  expect((await fetch(`${server.address}/api/contact/defaults/`, { headers })).status).toBe(200);
  expect(refreshRequestCount()).toBe(3);
});

test('a token that the other window used up does not end the login', async () => {
  const refusedToken = readAccessToken();
  storeTokens(refusedToken, 'used up');
  // What one window stores gets to the other only after a moment.
  const accessToken = newAccessToken(DEMO_SELLER.userId, 60);
  happenDuringRest = () => storeTokens(accessToken, 'refresh of the other');
  const refresh = await openWindow();
  expect(await refresh(refusedToken)).toEqual({ status: 'success', accessToken });
  expect(localStorage.getItem('refresh_token')).toBe('refresh of the other');
});

test('an answer that comes after the logout logs nobody in again', async () => {
  server.switches.beforeAnswer = () => localStorage.clear();
  const refresh = await openWindow();
  expect(await refresh(readAccessToken())).toEqual({ status: 'expired' });
  expect(Object.keys(localStorage)).toEqual([]);
});

test('a full storage gives up its masters for the new pair', async () => {
  const refreshToken = localStorage.getItem('refresh_token') ?? '';
  vi.stubGlobal('localStorage', newMemoryStorage(1000));
  storeTokens('old', refreshToken);
  localStorage.setItem('outbox', '[]');
  localStorage.setItem('master:categories', '.'.repeat(650));
  const refresh = await openWindow();
  expect(await refresh('old')).toEqual({ status: 'success', accessToken: readAccessToken() });
  expect(readAccessToken()).not.toBe('old');
  expect(localStorage.getItem('refresh_token')).not.toBe(refreshToken);
  expect(localStorage.getItem('outbox')).toBe('[]');
});

test('a network failure is tried once more', async () => {
  const selvioTokenRefresh = vi
    .fn(bridge.selvioTokenRefresh)
    .mockResolvedValueOnce({ ...NO_ANSWER, isNetworkFailure: true });
  vi.stubGlobal('selvioBridge', { selvioTokenRefresh });
  const refresh = await openWindow();
  expect((await refresh(readAccessToken())).status).toBe('success');
  expect(selvioTokenRefresh).toHaveBeenCalledTimes(2);
});

test.each([
  { httpStatus: 401, status: 'expired' },
  { httpStatus: 503, status: 'transient' },
  { httpStatus: 426, status: 'transient' },
])('a refusal of $httpStatus gives "$status"', async ({ httpStatus, status }) => {
  const answer = { ...NO_ANSWER, httpStatus };
  vi.stubGlobal('selvioBridge', { selvioTokenRefresh: async () => answer });
  const refresh = await openWindow();
  const { updateRequiredStore } = await import('#screens/session/updateRequiredStore.ts');
  expect(await refresh(readAccessToken())).toEqual({ status });
  expect(updateRequiredStore.getSnapshot().required).toBe(httpStatus === 426);
});

/** Each window has the modules' state to itself, and shares the storage and the server. */
async function openWindow() {
  vi.resetModules();
  return (await import('./accessTokenRefresh.ts')).refreshAccessToken;
}

function readAccessToken(): string {
  return localStorage.getItem('access_token') ?? '';
}

function storeTokens(accessToken: string, refreshToken: string): void {
  localStorage.setItem('access_token', accessToken);
  localStorage.setItem('refresh_token', refreshToken);
}

function refreshRequestCount(): number {
  return server.receivedRequests.filter((name) => name === 'POST api/token/refresh/').length;
}
