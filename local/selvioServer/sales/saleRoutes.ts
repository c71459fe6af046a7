import type { Route } from '../route.ts';
import { saleIntakeRoutes } from './saleIntakeRoutes.ts';
import { salesListRoutes } from './salesListRoutes.ts';

export const saleRoutes: readonly Route[] = [...saleIntakeRoutes, ...salesListRoutes];
