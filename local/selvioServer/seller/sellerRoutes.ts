import type { Route } from '../route.ts';
import { sessionRoutes } from './sessionRoutes.ts';

export const sellerRoutes: readonly Route[] = [...sessionRoutes];
