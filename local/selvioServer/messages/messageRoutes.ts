import type { Route } from '../route.ts';
import { bundleAcceptTaskRoutes } from './bundleAcceptTaskRoutes.ts';
import { bundleRequestRoutes } from './bundleRequestRoutes.ts';
import { commentTaskRoutes } from './commentTaskRoutes.ts';
import { inboxReadRoutes } from './inboxReadRoutes.ts';
import { purchaseGreetingTaskRoutes } from './purchaseGreetingTaskRoutes.ts';

export const messageRoutes: readonly Route[] = [
  ...bundleAcceptTaskRoutes,
  ...bundleRequestRoutes,
  ...commentTaskRoutes,
  ...inboxReadRoutes,
  ...purchaseGreetingTaskRoutes,
];
