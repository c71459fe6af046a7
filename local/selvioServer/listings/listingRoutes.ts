import type { Route } from '../route.ts';
import { listingSettingRoutes } from './listingSettingRoutes.ts';
import { listingSwitchRoutes } from './listingSwitchRoutes.ts';
import { listingTaskRoutes } from './listingTaskRoutes.ts';
import { pageLinkRoutes } from './pageLinkRoutes.ts';
import { pageQuestionRoutes } from './pageQuestionRoutes.ts';

export const listingRoutes: readonly Route[] = [
  ...listingSettingRoutes,
  ...listingSwitchRoutes,
  ...listingTaskRoutes,
  ...pageLinkRoutes,
  ...pageQuestionRoutes,
];
