import type { Route } from '../route.ts';
import { announcementRoutes } from './announcementRoutes.ts';
import { failureRetryRoutes } from './failureRetryRoutes.ts';
import { notificationListRoutes } from './notificationListRoutes.ts';
import { platformChangeRoutes } from './platformChangeRoutes.ts';

export const notificationRoutes: readonly Route[] = [
  ...announcementRoutes,
  ...failureRetryRoutes,
  ...notificationListRoutes,
  ...platformChangeRoutes,
];
