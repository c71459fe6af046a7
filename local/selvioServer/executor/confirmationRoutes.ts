import { dueImportRequestsOf } from '../imports/importRequests.ts';
import { dueListingTasksOf } from '../listings/dueListingTasks.ts';
import { dueBundleAcceptTasksOf } from '../messages/bundleRequests.ts';
import { dueCommentTasksOf } from '../messages/commentTasks.ts';
import { duePurchaseGreetingTasksOf } from '../messages/purchaseGreetingTasks.ts';
import type { Route } from '../route.ts';
import { dueSaleIntakesOf } from '../sales/saleIntakes.ts';
import type { SellerState } from '../sellerState.ts';

/** The accounts of the tasks that the executor may have, by the tasks' kind. */
export const DUE_TASKS = {
  LISTING_TASK: ({ products }: SellerState, now: Date) =>
    products.flatMap((one) => dueListingTasksOf(one, now)).map((due) => due.platformAccountId),
  SALE_INTAKE: dueSaleIntakesOf,
  IMPORT_REQUEST: dueImportRequestsOf,
  COMMENT_TASK: dueCommentTasksOf,
  BUNDLE_ACCEPT_TASK: dueBundleAcceptTasksOf,
  PURCHASE_GREETING_TASK: duePurchaseGreetingTasksOf,
};

export const confirmationRoutes: readonly Route[] = [];
