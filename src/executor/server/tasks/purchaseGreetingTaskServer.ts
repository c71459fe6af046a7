import type { PurchaseGreetingSendingOutcome } from '#executor/jobs/purchaseGreeting/purchaseGreetingPolicy.ts';
import type {
  ClaimedPurchaseGreeting,
  PurchaseGreetingTaskServer,
} from '#executor/jobs/purchaseGreeting/purchaseGreetingSending.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { BodyObject } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { atMostOneObjectOf, type ClaimReading, claimedTaskOf } from './claimedTaskReading.ts';
import { TaskServerPort } from './taskServerPort.ts';

const CLAIM_OPERATION_ID = 'claim_purchase_greeting_task';

/** The lease of a greeting can't be renewed. */
export class SelvioPurchaseGreetingTaskServer
  extends TaskServerPort
  implements PurchaseGreetingTaskServer
{
  claimPurchaseGreetingTask(platformAccountId: string) {
    return this.claim({
      operationId: CLAIM_OPERATION_ID,
      post: 'api/purchase-greeting-tasks/claim/',
      platformAccountId,
      readClaimed: (body, claim) =>
        atMostOneObjectOf(claim.reading, body, 'claimed_purchase_greeting_task').map((task) =>
          claimedPurchaseGreetingOf(task, claim),
        ),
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

function claimedPurchaseGreetingOf(task: BodyObject, claim: ClaimReading): ClaimedPurchaseGreeting {
  const { httpStatus, reading } = claim;
  const purchaseGreeting = reading.textOf(task, 'purchase_greeting');
  if (purchaseGreeting.trim() === '') {
    throw new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
      operationId: CLAIM_OPERATION_ID,
      httpStatus,
      mismatch: `purchase_greeting が空か空白だけ（${JSON.stringify(purchaseGreeting)}。サーバはあいさつが空の送信を渡さない）`,
    });
  }
  return {
    claimedTask: claimedTaskOf(TaskKind.PURCHASE_GREETING_TASK, task, claim),
    tradeToMessage: {
      externalItemId: reading.textOf(task, 'external_item_id'),
      urlId: reading.textOf(task, 'url_id'),
      externalVariantId: reading.textOf(task, 'external_variant_id'),
      externalSaleId: reading.nullableTextOf(task, 'external_sale_id'),
    },
    purchaseGreeting,
  };
}
