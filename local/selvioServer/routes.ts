import { accountingRoutes } from './accounting/accountingRoutes.ts';
import { bulkOperationRoutes } from './bulkOperations/bulkOperationRoutes.ts';
import { executorRoutes } from './executor/executorRoutes.ts';
import { importRoutes } from './imports/importRoutes.ts';
import { listingRoutes } from './listings/listingRoutes.ts';
import { masterRoutes } from './masters/masterRoutes.ts';
import { messageRoutes } from './messages/messageRoutes.ts';
import { notificationRoutes } from './notifications/notificationRoutes.ts';
import { productRoutes } from './products/productRoutes.ts';
import type { Route } from './route.ts';
import { saleRoutes } from './sales/saleRoutes.ts';
import { sellerRoutes } from './seller/sellerRoutes.ts';
import { stockRoutes } from './stock/stockRoutes.ts';

/** By key. Each folder joins its own. */
export const ROUTES: Readonly<Record<string, Route>> = byKey([
  ...accountingRoutes,
  ...bulkOperationRoutes,
  ...executorRoutes,
  ...importRoutes,
  ...listingRoutes,
  ...masterRoutes,
  ...messageRoutes,
  ...notificationRoutes,
  ...productRoutes,
  ...saleRoutes,
  ...sellerRoutes,
  ...stockRoutes,
]);

function byKey(routes: readonly Route[]): Record<string, Route> {
  const found: Record<string, Route> = {};
  for (const route of routes) {
    if (found[route.key]) throw new Error(`Two routes answer ${route.key}.`);
    found[route.key] = route;
  }
  return found;
}
