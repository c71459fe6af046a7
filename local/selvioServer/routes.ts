import { masterRoutes } from './masters/masterRoutes.ts';
import { photoRoutes } from './products/photoRoutes.ts';
import { productCreationRoutes } from './products/productCreationRoutes.ts';
import { productListRoutes } from './products/productListRoutes.ts';
import { productOrganizingRoutes } from './products/productOrganizingRoutes.ts';
import type { Route } from './route.ts';
import { sessionRoutes } from './seller/sessionRoutes.ts';

/** By key. A new resource adds its line here and nothing else outside its folder. */
export const ROUTES: Readonly<Record<string, Route>> = byKey([
  ...masterRoutes,
  ...photoRoutes,
  ...productCreationRoutes,
  ...productListRoutes,
  ...productOrganizingRoutes,
  ...sessionRoutes,
]);

function byKey(routes: readonly Route[]): Record<string, Route> {
  const found: Record<string, Route> = {};
  for (const route of routes) {
    if (found[route.key]) throw new Error(`Two routes answer ${route.key}.`);
    found[route.key] = route;
  }
  return found;
}
