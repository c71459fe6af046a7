import type { Route } from '../route.ts';

export const stockRoutes: readonly Route[] = [];
