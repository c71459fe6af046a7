import * as z from 'zod/mini';
import type { PurchaseGreetingSendingOutcome } from '#executor/jobs/purchaseGreeting/purchaseGreetingPolicy.ts';
import type {
  ClaimedPurchaseGreeting,
  PurchaseGreetingTaskServer,
} from '#executor/jobs/purchaseGreeting/purchaseGreetingSending.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { fieldOf, ITSELF, record } from '#shared/serverClient/serverRecords.ts';
import { atMostOne, leaseOf } from './leasedTask.ts';
import { TaskServerPort } from './taskServerPort.ts';

/** The lease of a greeting can't be renewed. */
export class SelvioPurchaseGreetingTaskServer
  extends TaskServerPort
  implements PurchaseGreetingTaskServer
{
  claimPurchaseGreetingTask(platformAccountId: string) {
    return this.claimLeased({
      operationId: 'claim_purchase_greeting_task',
      post: 'api/purchase-greeting-tasks/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_purchase_greeting_task', atMostOne(purchaseGreetingTask)),
    });
  }

  reportPurchaseGreetingResult(
    { claimedTask }: ClaimedPurchaseGreeting,
    outcome: PurchaseGreetingSendingOutcome,
  ) {
    return this.report({
      operationId: 'register_purchase_greeting_result',
      post: (taskId) => `api/purchase-greeting-tasks/${taskId}/register-result/`,
      claimedTask,
      fields: { sending_outcome: outcome },
    });
  }
}

const purchaseGreetingTask = record(
  {
    claimedTask: leaseOf(TaskKind.PURCHASE_GREETING_TASK, 'purchase_greeting_task_id'),
    /** The server hands out no blank one. */
    purchaseGreeting: z.string().check(z.refine((text) => text.trim() !== '')),
    tradeToMessage: record({
      externalItemId: z.string(),
      urlId: z.string(),
      externalVariantId: z.string(),
      externalSaleId: z.nullable(z.string()),
    }),
  },
  { claimedTask: ITSELF, tradeToMessage: ITSELF },
);
