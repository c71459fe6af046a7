import { z } from 'zod';
import { openRoute, type Route, route } from '#local/selvioServer/route.ts';
import { notAccepted } from '#local/selvioServer/routeAnswer.ts';
import { sellerPart } from '#local/selvioServer/sellerState.ts';
import {
  newAccessToken,
  newRefreshToken,
  userIdOfToken,
} from '#local/selvioServer/sellerTokens.ts';

/** For an answer that got lost on its way, or went to the other window. */
const SAME_RENEWAL_MILLISECONDS = 60_000;

const tokenPair = { access: z.string(), refresh: z.string() };

const renewalsOf = sellerPart(
  'renewals',
  z.object({
    /** By the refresh token that was used up. */
    pairs: z
      .record(z.string(), z.object({ ...tokenPair, renewedAt: z.iso.datetime() }))
      .default({}),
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
    ({ body: { refresh }, now, state, switches }) => {
      const tokenUserId = userIdOfToken('refresh', refresh);
      const seller = state.sellers.find(({ userId }) => userId === tokenUserId);
      if (!seller) throw notAccepted(401, 'E-AUTH-002');
      const { pairs } = renewalsOf(seller);
      const renewal = pairs[refresh];
      if (!renewal) {
        const pair = newTokenPair(seller.userId, switches.accessTokenLifeSeconds);
        pairs[refresh] = { ...pair, renewedAt: now.toISOString() };
        return pair;
      }
      if (now.getTime() - Date.parse(renewal.renewedAt) >= SAME_RENEWAL_MILLISECONDS) {
        throw notAccepted(401, 'E-AUTH-002');
      }
      return { access: renewal.access, refresh: renewal.refresh };
    },
  ),

  route('GET api/contact/defaults/', { answer: { email: z.string() } }, ({ seller }) => ({
    email: seller.username,
  })),
];

function newTokenPair(userId: number, accessTokenLifeSeconds: number) {
  return {
    access: newAccessToken(userId, accessTokenLifeSeconds),
    refresh: newRefreshToken(userId),
  };
}
