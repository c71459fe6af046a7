import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { openRoute, type Route } from '#local/selvioServer/route.ts';
import { notAccepted } from '#local/selvioServer/routeAnswer.ts';
import { sellerPart } from '#local/selvioServer/sellerState.ts';
import { loginOfToken, newAccessToken, newRefreshToken } from '#local/selvioServer/sellerTokens.ts';

export const tokenPair = { access: z.string(), refresh: z.string() };

const renewalsOf = sellerPart(
  'renewals',
  z.object({
    /** By the refresh token that was used up. */
    pairs: z.record(z.string(), z.object(tokenPair)).default({}),
  }),
);

export const sessionRoutes: readonly Route[] = [
  openRoute(
    'GET api/server-contract/',
    { answer: { contract_version: z.string().optional() } },
    ({ switches: { contractVersion } }) =>
      contractVersion === null ? {} : { contract_version: contractVersion },
  ),

  openRoute(
    'POST api/token/',
    { body: { username: z.string(), password: z.string() }, answer: tokenPair },
    ({ body, state, switches }) => {
      const seller = state.sellers.find(({ username }) => username === body.username);
      if (seller?.password !== body.password) throw notAccepted(401, 'E-AUTH-001');
      return newTokenPair(seller.userId, switches.accessTokenLifeSeconds);
    },
  ),

  openRoute(
    'POST api/token/refresh/',
    { body: { refresh: z.string() }, answer: tokenPair },
    ({ body: { refresh }, state, switches }) => {
      const login = loginOfToken('refresh', refresh);
      const seller = state.sellers.find(({ userId }) => userId === login?.userId);
      if (!login || !seller) throw notAccepted(401, 'E-AUTH-002');
      const { pairs } = renewalsOf(seller);
      const earlierPair = pairs[refresh];
      // Until the new token is used, its answer may have got lost, or gone to the other window.
      if (earlierPair && pairs[earlierPair.refresh]) throw notAccepted(401, 'E-AUTH-002');
      // The access token of a lost answer may have run out since.
      const pair = {
        ...newTokenPair(seller.userId, switches.accessTokenLifeSeconds, login.loginId),
        ...(earlierPair && { refresh: earlierPair.refresh }),
      };
      pairs[refresh] = pair;
      return pair;
    },
  ),
];

export function newTokenPair(
  userId: number,
  accessTokenLifeSeconds: number,
  loginId: string = randomUUID(),
) {
  return {
    access: newAccessToken(userId, accessTokenLifeSeconds, loginId),
    refresh: newRefreshToken(userId, loginId),
  };
}
