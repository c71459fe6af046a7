import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { SellRefusalReason } from '#screens/catalogue/bands/excludedPlatforms.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { BulkHistoryScreenPage } from './BulkHistoryScreenPage.tsx';
import {
  NOT_REACHED,
  sampleBulkHistoryPorts,
  sampleBulkOperationOf,
  sampleItemCountsOf,
} from './sampleBulkHistory.ts';

const RUNNING = { finishedAt: null, totalItemCount: 2000, decidedItemCount: 640 };

const TYPICAL = [
  sampleBulkOperationOf(1, RUNNING),
  sampleBulkOperationOf(60, {
    operationKind: BulkOperationKind.START_LISTING,
    totalItemCount: 20,
    decidedItemCount: 20,
    itemCountByState: sampleItemCountsOf({ SUCCEEDED: 16, FAILED: 3, DECLINED: 1 }),
    declinedReasonCounts: [{ reason: 'OUT_OF_STOCK', itemCount: 1 }],
  }),
  sampleBulkOperationOf(600, { operationKind: BulkOperationKind.SET_TAGS_AND_MEMO }),
];

const EDGE = [
  sampleBulkOperationOf(1, { ...RUNNING, isAwaitingResumeAnswer: true }),
  sampleBulkOperationOf(5, {
    operationKind: null,
    wasAborted: true,
    totalItemCount: 2000,
    decidedItemCount: 2000,
    itemCountByState: sampleItemCountsOf({
      SUCCEEDED: 1200,
      FAILED: 300,
      DECLINED: 100,
      DISMISSED: 100,
      UNCERTAIN: 100,
      WARNING_HELD: 100,
      ABORTED: 100,
    }),
    declinedReasonCounts: ['PRODUCT_ON_SALE', 'OUT_OF_STOCK', 'NEW_REASON'].map((reason) => ({
      reason,
      itemCount: 33,
    })),
    excludedPlatformCounts: ['ラクマ', 'Yahoo!オークション'].map((platformName) => ({
      platformCode: platformName,
      platformName,
      sellRefusalReason: SellRefusalReason.PLATFORM_NOT_SELECTED,
      itemCount: 120,
    })),
  }),
  ...Array.from({ length: 43 }, (_, index) => sampleBulkOperationOf(10 + index)),
];

export const samples = declareScreenSamples('bulk-history-screen', '一括の履歴', [
  sampleScene(StandardSampleScene.EMPTY, 'まだ一括操作が無い', () => (
    <BulkHistoryScreenPage ports={sampleBulkHistoryPorts([])} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '進んでいる一括と終わった一括', () => (
    <BulkHistoryScreenPage ports={sampleBulkHistoryPorts(TYPICAL)} />
  )),
  sampleScene(StandardSampleScene.EDGE, '止まった一括・知らない種類・次の頁', () => (
    <BulkHistoryScreenPage ports={sampleBulkHistoryPorts(EDGE)} />
  )),
  sampleScene('not-reached', 'サーバに届かない', () => (
    <BulkHistoryScreenPage
      ports={sampleBulkHistoryPorts([], { readBulkOperationHistory: async () => NOT_REACHED })}
    />
  )),
]);
