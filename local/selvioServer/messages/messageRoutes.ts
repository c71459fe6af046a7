import type { Route } from '../route.ts';
import { inboxReadRoutes } from './inboxReadRoutes.ts';

export const messageRoutes: readonly Route[] = [...inboxReadRoutes];
