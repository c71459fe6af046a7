import { createHash } from 'node:crypto';
import { done, notAccepted, type RouteTable } from '#local/selvioServer/routeTable.ts';
import { isTokenValid, newAccessToken, newRefreshToken } from '#local/selvioServer/sellerTokens.ts';

/** The login, the version of the interface, and what the windows read at their start. */
export const sessionRoutes: RouteTable = {
  'GET api/server-contract/': ({ switches }) =>
    done(switches.contractVersion === null ? {} : { contract_version: switches.contractVersion }),

  'POST api/token/': ({ body, state, switches }) => {
    const { password, userId, username } = state.seller;
    if (body.username !== username || body.password !== password) {
      return notAccepted(401, 'E-AUTH-001');
    }
    return done({
      access: newAccessToken(userId, switches.accessTokenLifeSeconds),
      refresh: newRefreshToken(userId),
    });
  },

  'POST api/token/refresh/': ({ body, state, switches }) => {
    const token = typeof body.refresh === 'string' ? body.refresh : '';
    if (!isTokenValid('refresh', token) || state.usedRefreshTokens.has(token)) {
      return notAccepted(401, 'E-AUTH-002');
    }
    const { userId } = state.seller;
    const access = newAccessToken(userId, switches.accessTokenLifeSeconds);
    if (!switches.refreshTokenServesOnce) return done({ access });
    state.usedRefreshTokens.add(token);
    return done({ access, refresh: newRefreshToken(userId) });
  },

  'GET api/contact/defaults/': ({ state }) => done({ email: state.seller.username }),

  'GET api-auth/masters/{name}/': ({ headers, slots, state }) => {
    const master = state.masters[slots.name ?? ''];
    if (master === undefined) return notAccepted(404, 'E-MASTER-001');
    const etag = `"${createHash('sha256').update(JSON.stringify(master)).digest('hex')}"`;
    return headers['if-none-match'] === etag
      ? { httpStatus: 304, body: null, headers: { etag } }
      : done(master, { etag });
  },
};
