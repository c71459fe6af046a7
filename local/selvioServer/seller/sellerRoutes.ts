import type { Route } from '../route.ts';
import { selectedPlatformRoutes } from './selectedPlatformRoutes.ts';
import { sessionRoutes } from './sessionRoutes.ts';

export const sellerRoutes: readonly Route[] = [...selectedPlatformRoutes, ...sessionRoutes];
