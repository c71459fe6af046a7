import type { Route } from '../route.ts';
import { categoryInferenceRoutes } from './categoryInferenceRoutes.ts';
import { confirmationRoutes } from './confirmationRoutes.ts';
import { listingTaskSendingRoutes } from './listingTaskSendingRoutes.ts';
import { mainPcRoutes } from './mainPcRoutes.ts';
import { metricRoutes } from './metricRoutes.ts';
import { pageSyncRoutes } from './pageSyncRoutes.ts';
import { reconcileRoutes } from './reconcileRoutes.ts';

export const executorRoutes: readonly Route[] = [
  ...categoryInferenceRoutes,
  ...confirmationRoutes,
  ...listingTaskSendingRoutes,
  ...mainPcRoutes,
  ...metricRoutes,
  ...pageSyncRoutes,
  ...reconcileRoutes,
];
