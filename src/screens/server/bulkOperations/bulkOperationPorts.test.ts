import { afterEach, beforeEach, expect, test } from 'vitest';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { StockChangeMethod } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  ProductListSortField,
  ProductListTab,
} from '#screens/catalogue/productList/productListConditions.ts';
import {
  BulkTargetSelectionKind,
  StartableBulkOperationKind,
} from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type { ScreenServerPortParts } from '../screenServerPort.ts';
import { SelvioBulkHistoryScreenServer } from './bulkHistoryScreenServer.ts';
import { SelvioBulkOperationDetailScreenServer } from './bulkOperationDetailScreenServer.ts';
import {
  abortBulkOperation,
  previewBulkOperation,
  startBulkOperation,
} from './bulkOperationStarting.ts';
import { previewCommentSending, startCommentSending } from './commentSendingStarting.ts';
import { previewRelisting, startRelisting } from './relistingStarting.ts';

let server: SelvioServer;
let parts: ScreenServerPortParts;

beforeEach(async () => {
  server = await startSelvioServer();
  parts = portPartsOf(server);
  server.change((state) => putProduct(state, { name: 'コート', listedOn: ['MERCARI'] }));
});

afterEach(() => server.close());

const { SEND_COMMENT, START_BULK_SET_STOCK } = ScreenOperation;

const productListQuery: ProductListQuery = {
  conditions: {
    tab: ProductListTab.ALL,
    platformConditions: {},
    search: null,
    priceFilter: null,
    tagId: null,
    stockCondition: null,
  },
  sort: { sortField: ProductListSortField.NAME, isDescending: false },
};
const all = {
  productListQuery,
  targetProducts: { kind: BulkTargetSelectionKind.ALL_MATCHING },
} as const;

const order = {
  ...all,
  operationParameters: {
    kind: StartableBulkOperationKind.SET_STOCK,
    stockChange: { method: StockChangeMethod.INCREASE_BY, quantity: 4 },
    pageEndingConfirmed: true,
  },
} as const;

test('a product that has no name yet is named by that, before the change and after it', async () => {
  server.change((state) => {
    for (const product of sellerOf(state).products) product.name = '';
  });
  const targetName = '（商品名なし）';
  expect(await previewBulkOperation(parts, order, START_BULK_SET_STOCK)).toMatchObject({
    doneBody: { items: [{ targetName }] },
  });
  const started = await startBulkOperation(parts, order, 'order-1', START_BULK_SET_STOCK);
  if (started.kind !== 'DONE') throw new Error(started.kind);
  const id = String(started.doneBody.bulkOperationId);
  const detail = new SelvioBulkOperationDetailScreenServer(parts);
  expect(await detail.readBulkOperationItems(id, 0, 20, false)).toMatchObject({
    doneBody: { items: [{ targetName }] },
  });
});

test('a change of many products is previewed, started once and found in the history', async () => {
  expect(await previewBulkOperation(parts, order, START_BULK_SET_STOCK)).toMatchObject({
    doneBody: { applicableItemCount: 1, items: [{ targetName: 'コート', declinedReason: null }] },
  });
  for (const isAlreadyStarted of [false, true]) {
    expect(await startBulkOperation(parts, order, 'order-1', START_BULK_SET_STOCK)).toMatchObject({
      doneBody: { isAlreadyStarted },
    });
  }
  const coat = () => sellerOf(server.state).products[0];
  expect(coat()?.variations[0]?.stock).toBe(5);

  const history = new SelvioBulkHistoryScreenServer(parts);
  const read = await history.readBulkOperationHistory(0, 20);
  if (read.kind !== 'DONE') throw new Error(read.kind);
  const [operation] = read.doneBody.bulkOperations;
  expect(operation).toMatchObject({ operationKind: 'SET_STOCK', totalItemCount: 1 });
  const id = operation?.bulkOperationId ?? '';
  const { CONTINUE_SENDING } = BulkOperationResumeAnswer;
  expect(
    await history.answerResumeQuestion(id, CONTINUE_SENDING, null, START_BULK_SET_STOCK),
  ).toMatchObject({ refusalReason: 'NOT_AWAITING_RESUME_ANSWER' });

  const detail = new SelvioBulkOperationDetailScreenServer(parts);
  const items = await detail.readBulkOperationItems(id, 0, 20, false);
  if (items.kind !== 'DONE') throw new Error(items.kind);
  expect(items.doneBody).toMatchObject({ totalCount: 1, failedItemCount: 0 });
  const failedProductIds = [coat()?.productId ?? 0];
  const resend = { ...items.doneBody, failedProductIds, creatingRequestId: 'order-2' };
  expect(await detail.previewFailedItemsResend(resend, START_BULK_SET_STOCK)).toMatchObject({
    doneBody: { itemsPlan: { applicableItemCount: 1 } },
  });
  expect(await detail.resendFailedItems(resend, START_BULK_SET_STOCK)).toMatchObject({
    doneBody: { isAlreadyStarted: false },
  });
  expect(coat()?.variations[0]?.stock).toBe(9);
  expect(await abortBulkOperation(parts, Number(id))).toMatchObject({ kind: 'DONE' });
});

test('who stops a bulk operation that another device has just let go on stops it all the same', async () => {
  await startBulkOperation(parts, order, 'order-1', START_BULK_SET_STOCK);
  const operations = () => bulkOperationsOf(sellerOf(server.state)).operations;
  server.change((state) => {
    const [item] = bulkOperationsOf(sellerOf(state)).operations[0]?.items ?? [];
    if (item) item.outcome = 'PENDING';
  });
  const history = new SelvioBulkHistoryScreenServer(parts);
  const id = String(operations()[0]?.bulkOperationId);
  const { ABORT } = BulkOperationResumeAnswer;
  expect(await history.answerResumeQuestion(id, ABORT, null, START_BULK_SET_STOCK)).toMatchObject({
    kind: 'DONE',
  });
  expect(operations()).toMatchObject([{ wasAborted: true, items: [{ outcome: 'ABORTED' }] }]);
});

test('listings are made anew, and get a comment only once the seller has confirmed it', async () => {
  const comment = { ...all, commentBody: '値下げしました' };
  expect(await previewCommentSending(parts, comment, 'comment-1', SEND_COMMENT)).toMatchObject({
    doneBody: { blockingRefusal: null, commentSendingPlan: { targetPageCount: 1 } },
  });
  expect(await startCommentSending(parts, comment, 'comment-1', SEND_COMMENT)).toMatchObject({
    doneBody: { isAlreadyStarted: false, commentSendingPlan: { targetPageCount: 1 } },
  });
  const relisting = { ...all, platformCodes: ['MERCARI'] };
  expect(await previewRelisting(parts, relisting)).toMatchObject({
    doneBody: { relistedPageCount: 1, items: [{ relistTargets: [{ isRelisted: true }] }] },
  });
  expect(await startRelisting(parts, relisting, 'relisting-1')).toMatchObject({
    doneBody: { isAlreadyStarted: false },
  });
});
