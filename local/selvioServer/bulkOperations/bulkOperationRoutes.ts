import type { Route } from '../route.ts';
import { bulkHistoryRoutes } from './bulkHistoryRoutes.ts';
import { bulkSendingRoutes } from './bulkSendingRoutes.ts';
import { bulkStartingRoutes } from './bulkStartingRoutes.ts';
import { commentSendingRoutes } from './commentSendingRoutes.ts';
import { relistingRoutes } from './relistingRoutes.ts';

export const bulkOperationRoutes: readonly Route[] = [
  ...bulkHistoryRoutes,
  ...bulkSendingRoutes,
  ...bulkStartingRoutes,
  ...commentSendingRoutes,
  ...relistingRoutes,
];
