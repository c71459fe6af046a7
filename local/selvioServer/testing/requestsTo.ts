import { DEMO_SELLER } from '../sellerState.ts';
import { newAccessToken } from '../sellerTokens.ts';
import type { SelvioServer } from '../selvioServer.ts';

type Answer = {
  readonly httpStatus: number;
  // biome-ignore lint/suspicious/noExplicitAny: a test says by what it expects which body it means
  readonly body: any;
};

/** Asks the server as a logged-in seller, without a client in between. */
export function requestsTo(
  { address }: SelvioServer,
  { userId }: { userId: number } = DEMO_SELLER,
) {
  const headers = { authorization: `Bearer ${newAccessToken(userId, 60)}` };
  const send = async (path: string, request: RequestInit): Promise<Answer> => {
    const response = await fetch(`${address}/${path}`, { ...request, headers });
    return { httpStatus: response.status, body: await response.json() };
  };
  return {
    get: (path: string) => send(path, {}),
    post: (path: string, body: object = {}) =>
      send(path, { method: 'POST', body: body instanceof FormData ? body : JSON.stringify(body) }),
  };
}
