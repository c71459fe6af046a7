import type { Route } from '../route.ts';
import { allocationRoutes } from './allocationRoutes.ts';
import { stockChangeRoutes } from './stockChangeRoutes.ts';
import { variationRoutes } from './variationRoutes.ts';

export const stockRoutes: readonly Route[] = [
  ...allocationRoutes,
  ...stockChangeRoutes,
  ...variationRoutes,
];
