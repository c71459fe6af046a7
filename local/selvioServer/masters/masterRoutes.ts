import { createHash } from 'node:crypto';
import type { Route } from '#local/selvioServer/route.ts';
import { notAccepted } from '#local/selvioServer/routeAnswer.ts';
import { declarationRoutes } from './declarationRoutes.ts';

export const masterRoutes: readonly Route[] = [
  ...declarationRoutes,
  {
    key: 'GET api-auth/masters/{name}/',
    answer: ({ headers, seller, slots, state }) => {
      if (!seller) throw notAccepted(401, 'E-AUTH-003');
      const master = state.masters[slots.name ?? ''];
      if (master === undefined) throw notAccepted(404, 'E-MASTER-001');
      const etag = `"${createHash('sha256').update(JSON.stringify(master)).digest('hex')}"`;
      return headers['if-none-match'] === etag
        ? { httpStatus: 304, body: null, headers: { etag } }
        : { httpStatus: 200, body: master, headers: { etag } };
    },
  },
];
