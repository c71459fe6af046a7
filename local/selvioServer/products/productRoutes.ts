import type { Route } from '../route.ts';
import { photoRoutes } from './photoRoutes.ts';
import { productCreationRoutes } from './productCreationRoutes.ts';
import { productDetailRoutes } from './productDetailRoutes.ts';
import { productImageRoutes } from './productImageRoutes.ts';
import { productListRoutes } from './productListRoutes.ts';
import { productOrganizingRoutes } from './productOrganizingRoutes.ts';

export const productRoutes: readonly Route[] = [
  ...photoRoutes,
  ...productCreationRoutes,
  ...productDetailRoutes,
  ...productImageRoutes,
  ...productListRoutes,
  ...productOrganizingRoutes,
];
