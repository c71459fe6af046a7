import type { Route } from '../route.ts';

export const bulkOperationRoutes: readonly Route[] = [];
