import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  BundleAcceptReleaseReason,
  BundleAcceptResultKind,
} from '#executor/jobs/bundleAccept/bundleAcceptPolicy.ts';
import {
  CommentTaskReleaseReason,
  CommentTaskReportKind,
} from '#executor/jobs/commentTask/commentTaskPolicy.ts';
import { PurchaseGreetingSendingOutcome } from '#executor/jobs/purchaseGreeting/purchaseGreetingPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { SelvioBundleAcceptTaskServer } from '#executor/server/tasks/bundleAcceptTaskServer.ts';
import { SelvioCommentTaskServer } from '#executor/server/tasks/commentTaskServer.ts';
import { SelvioPurchaseGreetingTaskServer } from '#executor/server/tasks/purchaseGreetingTaskServer.ts';
import { mainPcOf } from '../executor/mainPc.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { portPartsOf } from '../testing/portPartsOf.ts';
import { bundleRequestRecord, bundleRequestsOf } from './bundleRequests.ts';
import { sendComment } from './commentTasks.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

/** The one task that the executor gets. */
async function claimed<Task>(
  claim: Promise<
    | { readonly kind: TaskClaimAnswerKind.CLAIMED; readonly claimedTasks: readonly Task[] }
    | { readonly kind: Exclude<TaskClaimAnswerKind, TaskClaimAnswerKind.CLAIMED> }
  >,
): Promise<Task> {
  const answer = await claim;
  const [task] = answer.kind === TaskClaimAnswerKind.CLAIMED ? answer.claimedTasks : [];
  if (!task) throw new Error(`No task was claimed: ${answer.kind}`);
  return task;
}

test('the executor gets comments, wishes and greetings to send, and reports what became of them', async () => {
  const accountId = server.change((state) => {
    const seller = sellerOf(state);
    const lastContactedAt = new Date().toISOString();
    mainPcOf(seller).device = { deviceId: 'pc-1', deviceName: 'Desk', lastContactedAt };
    sellerSettingsOf(seller).purchaseGreeting = 'ありがとうございます';
    const product = putProduct(state, { name: 'コート', listedOn: ['MERCARI'] });
    const [setting] = product.listingSettings;
    const [page] = setting?.pages ?? [];
    if (!setting || !page) throw new Error('The product is not on sale.');
    const { platformAccountId } = setting;
    const { externalItemId } = page;
    sendComment({ seller, state }, { page, setting }, '値下げしました');
    bundleRequestsOf(seller).requests.push(
      bundleRequestRecord.parse({
        bundleRequestId: newId(state),
        platformAccountId,
        externalBundleRequestId: 'b-1',
        suggestedPrice: 900,
        requestedExternalItemIds: [externalItemId],
        state: 'WAITING',
      }),
    );
    const sold = putProduct(state, { name: 'マフラー', listedOn: ['MERCARI'] });
    detectSale(
      { now: new Date(), seller, state },
      {
        platformAccountId,
        externalItemId: sold.listingSettings[0]?.pages[0]?.externalItemId ?? '',
        urlId: null,
        detectedVia: 'RECONCILE',
      },
    );
    return String(platformAccountId);
  });
  const clock = { now: () => new Date() };
  const parts = { ...portPartsOf(server), clock, deviceId: 'pc-1' };
  const lastFailure = { errorNumber: 'E-MERCARI-001', platformMessage: null };
  const taken = { isDelivered: true, isSkipped: false };

  const comments = new SelvioCommentTaskServer(parts);
  const comment = await claimed(comments.claimCommentTask(accountId));
  expect(comment.commentToSend).toMatchObject({ body: '値下げしました', page: { urlId: null } });
  expect(await comments.renewLease(comment.claimedTask)).toMatchObject({ isDelivered: true });
  expect(
    await comments.reportCommentTaskResult(comment, {
      kind: CommentTaskReportKind.FAILED_BEFORE_SENDING,
      releaseReason: CommentTaskReleaseReason.TRANSIENT_FAILURE,
      lastFailure,
    }),
  ).toMatchObject(taken);

  const wishes = new SelvioBundleAcceptTaskServer(parts);
  const wish = await claimed(wishes.claimBundleAcceptTask(accountId));
  expect(wish.bundleAcceptToSend).toMatchObject({ price: 900, shipping: { payer: 'SELLER' } });
  expect(await wishes.renewLease(wish.claimedTask)).toMatchObject({ isDelivered: true });
  expect(
    await wishes.reportBundleAcceptResult(wish.claimedTask, {
      kind: BundleAcceptResultKind.RELEASED,
      reason: BundleAcceptReleaseReason.TRANSIENT_FAILURE,
      lastFailure,
    }),
  ).toMatchObject(taken);

  const greetings = new SelvioPurchaseGreetingTaskServer(parts);
  const greeting = await claimed(greetings.claimPurchaseGreetingTask(accountId));
  expect(greeting.purchaseGreeting).toBe('ありがとうございます');
  const { SENT } = PurchaseGreetingSendingOutcome;
  expect(await greetings.reportPurchaseGreetingResult(greeting, SENT)).toMatchObject(taken);
});
