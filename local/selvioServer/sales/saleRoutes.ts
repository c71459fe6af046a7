import type { Route } from '../route.ts';

export const saleRoutes: readonly Route[] = [];
