import { createHash } from 'node:crypto';
import type { Route } from '#local/selvioServer/route.ts';
import { notAccepted } from '#local/selvioServer/routeAnswer.ts';
import { declarationRoutes } from './declarationRoutes.ts';

/** What a marketplace needs before anything can be listed there; a state may hold others in their place. */
const USUAL_MASTERS: Readonly<Record<string, unknown>> = {
  rakuma_categories: [
    { id: 10, name: 'インテリア・住まい・小物', parentId: null },
    { id: 1, name: 'キッチン・食器', parentId: 10 },
  ],
  rakuma_sizes: [
    { id: 1, name: 'サイズ', size_types: [{ id: 1, sizes: [{ id: 1, name: 'サイズなし' }] }] },
  ],
};

export const masterRoutes: readonly Route[] = [
  ...declarationRoutes,
  {
    key: 'GET api-auth/masters/{name}/',
    answer: ({ headers, seller, slots, state }) => {
      if (!seller) throw notAccepted(401, 'E-AUTH-003');
      const name = slots.name ?? '';
      const master = state.masters[name] ?? USUAL_MASTERS[name];
      if (master === undefined) throw notAccepted(404, 'E-MASTER-001');
      const etag = `"${createHash('sha256').update(JSON.stringify(master)).digest('hex')}"`;
      return headers['if-none-match'] === etag
        ? { httpStatus: 304, body: null, headers: { etag } }
        : { httpStatus: 200, body: master, headers: { etag } };
    },
  },
];
