import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { newAccessToken, newRefreshToken } from '#local/selvioServer/sellerTokens.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { decodeJwtPayload } from './jwtReading.ts';
import { readStoredTokens, storeTokens } from './storedTokens.ts';

const PATH = 'api/contact/defaults/';
const [FIRST_SELLER, NEXT_SELLER] = [1, 2];

const raisedEvents: string[] = [];
let server: SelvioServer;

beforeAll(async () => {
  // Every access token is refused, so that a request goes all the way to the end of its login.
  server = await startSelvioServer();
  server.switches.accessTokenLifeSeconds = 0;
});

afterAll(() => server.close());

beforeEach(() => {
  vi.stubGlobal('selvioBridge', serverBridgeOf(server.address));
  vi.stubGlobal('localStorage', newMemoryStorage());
  raisedEvents.length = 0;
  vi.stubGlobal('dispatchEvent', ({ type }: Event) => raisedEvents.push(type));
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([1, 2, 3])(
  'a request stays with its seller when the next one logs in before answer %i',
  async (answer) => {
    storeTokens(tokensOf(FIRST_SELLER));
    localStorage.setItem('access_token', newAccessToken(FIRST_SELLER, 0));
    const nextTokens = tokensOf(NEXT_SELLER);
    let answerCount = 0;
    server.switches.beforeAnswer = (name) => {
      if (name === 'GET api/server-contract/') return;
      answerCount += 1;
      if (answerCount === answer) storeTokens(nextTokens);
    };
    const { httpStatus, senders } = await sendRequest();
    expect(httpStatus).toBe(401);
    expect(senders).not.toContain(NEXT_SELLER);
    expect(answerCount).toBe(answer);
    expect(readStoredTokens()).toEqual(nextTokens);
    expect(raisedEvents).toEqual([]);
  },
);

test('what still runs in a page does not go on in the name of the next seller', async () => {
  server.switches.beforeAnswer = () => undefined;
  storeTokens(tokensOf(FIRST_SELLER));
  expect(await sendRequest()).toEqual({ httpStatus: 200, senders: [FIRST_SELLER] });
  const nextTokens = tokensOf(NEXT_SELLER);
  storeTokens(nextTokens);
  expect(await sendRequest()).toEqual({ httpStatus: 401, senders: [] });
  expect(readStoredTokens()).toEqual(nextTokens);
});

async function sendRequest() {
  const sendings = vi.spyOn(globalThis, 'fetch').mockClear();
  const creation = createWindowSelvioServerClient(endSelvioLoginInWindow);
  if (!creation.isCreated) throw new Error(creation.reason);
  const exchange = await creation.serverClient.send('GET', PATH, null);
  const senders = sendings.mock.calls.flatMap(([, request]) => {
    const token = new Headers(request?.headers).get('Authorization')?.replace('Bearer ', '');
    return token ? [decodeJwtPayload(token)?.user_id] : [];
  });
  return { httpStatus: exchange.isReached && exchange.httpStatus, senders };
}

function tokensOf(userId: number) {
  return { accessToken: newAccessToken(userId, 60), refreshToken: newRefreshToken(userId) };
}
