import { z } from 'zod';
import { requireMainPc } from '../executor/mainPc.ts';
import { findPage } from '../listings/listingLookup.ts';
import { notify } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { findTrade, namesOfTrade } from '../sales/tradeLookup.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';
import { claimTask, endClaim } from '../taskClaim.ts';
import {
  dueGreetingsOf,
  forgetPurchaseGreeting,
  isTooLate,
  type PurchaseGreetingTask,
  purchaseGreetingTasksOf,
} from './purchaseGreetingTasks.ts';

export const purchaseGreetingTaskRoutes: readonly Route[] = [
  route(
    'POST api/purchase-greeting-tasks/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_purchase_greeting_task: z
          .strictObject({
            purchase_greeting_task_id: z.int(),
            claim_id: z.string(),
            lease_duration_seconds: z.int(),
            platform_account_id: z.int(),
            external_item_id: z.string(),
            url_id: z.string(),
            external_variant_id: z.string(),
            external_sale_id: z.string().nullable(),
            purchase_greeting: z.string().regex(/\S/),
          })
          .nullable(),
      },
    },
    ({ body, ...surroundings }) => {
      const { now, seller, state } = surroundings;
      requireMainPc(seller, body.device_id);
      const due = dueGreetingsOf(seller, now).filter(
        (one) => one.platformAccountId === body.platform_account_id,
      );
      for (const late of due.filter((one) => isTooLate(seller, one, now))) {
        forgetPurchaseGreeting(seller, late.saleId);
        tellOfUnsentGreeting(surroundings, late, [
          '購入から日がたっているかもしれないため、送っていません。',
        ]);
      }
      const task = due.find((one) => !isTooLate(seller, one, now));
      if (!task) return { claimed_purchase_greeting_task: null };
      const trade = findTrade(seller, task.saleId)?.trade;
      const page = trade?.listingPageId ? findPage(seller, trade.listingPageId)?.page : null;
      if (!trade || !page) {
        // The product was deleted for good, and nobody knows the trade any more.
        forgetPurchaseGreeting(seller, task.saleId);
        return { claimed_purchase_greeting_task: null };
      }
      return {
        claimed_purchase_greeting_task: {
          purchase_greeting_task_id: task.purchaseGreetingTaskId,
          ...claimTask(task, String(newId(state)), body.device_id, now),
          platform_account_id: task.platformAccountId,
          ...namesOfTrade(page, trade),
          purchase_greeting: task.purchaseGreeting,
        },
      };
    },
  ),

  route(
    'POST api/purchase-greeting-tasks/{purchase_greeting_task_id}/register-result/',
    { body: { claim_id: z.string(), sending_outcome: z.enum(['SENT', 'NOT_SENT']) } },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const task = purchaseGreetingTasksOf(seller).tasks.find(
        (one) => one.purchaseGreetingTaskId === slots.purchase_greeting_task_id,
      );
      if (!task) throw skipped();
      endClaim(task, body.claim_id);
      forgetPurchaseGreeting(seller, task.saleId);
      if (body.sending_outcome === 'NOT_SENT') tellOfUnsentGreeting(surroundings, task);
      return {};
    },
  ),
];

function tellOfUnsentGreeting(
  surroundings: Parameters<typeof notify>[0],
  { platformAccountId, productId, saleId }: PurchaseGreetingTask,
  reasons: readonly string[] = [],
): void {
  notify(surroundings, {
    kind: 'PURCHASE_GREETING_NOT_SENT',
    title: '購入のあいさつを送信できませんでした',
    bodyTexts: [...reasons, '取引が続いているときは、フリマの取引の画面からお送りください。'],
    platformCode: platformAccountOf(surroundings.seller, platformAccountId).platformCode,
    platformAccountId,
    productId,
    saleId,
  });
}
