import type { Route } from '../route.ts';
import { confirmationRoutes } from './confirmationRoutes.ts';

export const executorRoutes: readonly Route[] = [...confirmationRoutes];
