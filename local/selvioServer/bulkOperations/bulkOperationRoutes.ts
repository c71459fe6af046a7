import type { Route } from '../route.ts';
import { bulkSendingRoutes } from './bulkSendingRoutes.ts';

export const bulkOperationRoutes: readonly Route[] = [...bulkSendingRoutes];
