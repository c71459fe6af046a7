import { createServer } from 'node:http';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { closeServer, listen } from '#local/listeningServer.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { newAccessToken } from '#local/selvioServer/sellerTokens.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { updateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import { judgeClockBy } from './accessTokenExpiry.ts';
import { authFetch, authPost } from './authorizedFetch.ts';
import { fetchMaster } from './serverMasters.ts';
import { readStoredTokens, storeTokens } from './storedTokens.ts';
import { millisecondsToNextRefreshOf } from './tokenKeepAlive.ts';

const MASTER_PATH = 'api-auth/masters/sizes/';
const READ = `GET ${MASTER_PATH}`;
const REFRESH = 'POST api/token/refresh/';

const raisedEvents: string[] = [];
let server: SelvioServer;

beforeEach(async () => {
  judgeClockBy('a token that tells nothing against it');
  server = await startSelvioServer();
  server.change((state) => {
    state.masters.sizes = ['S'];
  });
  vi.stubGlobal('selvioBridge', serverBridgeOf(server.address));
  vi.stubGlobal('localStorage', newMemoryStorage());
  raisedEvents.length = 0;
  vi.stubGlobal('dispatchEvent', ({ type }: Event) => raisedEvents.push(type));
});

afterEach(async () => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  await server.close();
});

test.each([
  { token: 'that lasts', lifeSeconds: 60, requests: [READ] },
  { token: 'near its end', lifeSeconds: 20, requests: [REFRESH, READ] },
])('with an access token $token: $requests', async ({ lifeSeconds, requests }) => {
  await logIn(lifeSeconds);
  const response = await authFetch(MASTER_PATH);
  expect(await response.json()).toEqual(['S']);
  expect(server.receivedRequests.slice(1)).toEqual(requests);
});

test('a refused access token is renewed once', async () => {
  await logIn(60);
  storeTokens({ ...readStoredTokens(), accessToken: 'of another time' });
  expect((await authFetch(MASTER_PATH)).status).toBe(200);
  expect(server.receivedRequests.slice(1)).toEqual([READ, REFRESH, READ]);
  expect(raisedEvents).toEqual([]);
});

test('a login that cannot be renewed ends', async () => {
  const { setTimeout } = globalThis;
  vi.stubGlobal('setTimeout', (goOn: () => void, milliseconds: number, ...values: []) =>
    setTimeout(goOn, milliseconds === 1000 ? 0 : milliseconds, ...values),
  );
  storeTokens({ accessToken: 'unknown', refreshToken: 'unknown' });
  expect((await authFetch(MASTER_PATH)).status).toBe(401);
  expect(raisedEvents).toEqual(['tool-auth-expired']);
  expect(readStoredTokens()).toEqual({ accessToken: '', refreshToken: '' });
});

test('a clock that runs ahead costs one renewal', async () => {
  // By this PC's clock every token has run out on its way.
  const newToken = () => newAccessToken(DEMO_SELLER.userId, -3600);
  const selvioTokenRefresh = vi.fn(async () => ({
    ok: true,
    accessToken: newToken(),
    refreshToken: 'new',
  }));
  vi.stubGlobal('selvioBridge', { ...serverBridgeOf(server.address), selvioTokenRefresh });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(['S']));
  localStorage.setItem('access_token', newToken());
  localStorage.setItem('refresh_token', 'refresh');
  for (let request = 0; request < 10; request += 1) await authFetch(MASTER_PATH);
  expect(selvioTokenRefresh).toHaveBeenCalledOnce();
  expect(millisecondsToNextRefreshOf(readStoredTokens(), Date.now())).toBe(240_000);
});

test('a message that is led elsewhere is not told as sent', async () => {
  const elsewhere = createServer((request, response) => {
    if (request.method === 'POST') response.writeHead(302, { location: '/' });
    response.end('{}');
  });
  onTestFinished(() => closeServer(elsewhere));
  const serverBaseUrl = `http://127.0.0.1:${await listen(elsewhere)}`;
  vi.stubGlobal('selvioBridge', { serverBaseUrl });
  expect((await authPost('api/contact/inquiries/', { message: 'Help' })).status).toBe(503);
});

test('a token that no header can hold is no failure of whoever asks', async () => {
  storeTokens({ accessToken: 'トークン', refreshToken: 'refresh' });
  expect((await authFetch(MASTER_PATH)).status).toBe(503);
});

test('a server that never answers does not hold up whoever asks', async () => {
  await logIn(60);
  server.switches.beforeAnswer = () => new Promise(() => undefined);
  const [timeLimit, cancellation] = [new AbortController(), new AbortController()];
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(timeLimit.signal);
  const responses = [
    authFetch(MASTER_PATH),
    authFetch(MASTER_PATH, { signal: cancellation.signal }),
  ];
  timeLimit.abort();
  cancellation.abort();
  for (const response of responses) expect((await response).status).toBe(503);
});

test('a version that the server refuses is reported, and the answer stays to be read', async () => {
  const answerBody = { min_version: '2.0.0' };
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json(answerBody, { status: 426 }));
  const response = await authFetch(MASTER_PATH);
  expect(await response.json()).toEqual(answerBody);
  await expect.poll(updateRequiredStore.getSnapshot).toMatchObject({ minVersion: '2.0.0' });
});

test('a master is read again only when it changed, and its copy serves without the server', async () => {
  await logIn(60);
  const sendings = vi.spyOn(globalThis, 'fetch');
  expect(await fetchMaster('sizes')).toEqual(['S']);
  expect(await fetchMaster('sizes')).toEqual(['S']);
  server.change((state) => {
    state.masters.sizes = ['S', 'M'];
  });
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);
  const responses = await Promise.all(sendings.mock.results.map(({ value }) => value));
  expect(responses.map(({ status }) => status)).toEqual([200, 304, 200]);

  server.switches.answersNonsense = true;
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);
  await server.close();
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);
  await expect(fetchMaster('colours')).rejects.toThrow('master fetch failed');
});

async function logIn(accessTokenLifeSeconds: number): Promise<void> {
  server.switches.accessTokenLifeSeconds = accessTokenLifeSeconds;
  const login = await serverBridgeOf(server.address).selvioLogin?.(DEMO_SELLER);
  if (!login?.ok) return;
  // As a login of some time ago has left them.
  localStorage.setItem('access_token', login.accessToken);
  localStorage.setItem('refresh_token', login.refreshToken);
}
