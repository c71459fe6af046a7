import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  NOT_REACHED,
  sampleBulkOperationDetailPorts,
  sampleFailedItemOf,
  sampleItemOf,
} from '../sampleBulkHistory.ts';
import { BulkOperationDetailScreenPage } from './BulkOperationDetailScreenPage.tsx';

const LONG_NAME = 'とても長い名前の商品'.repeat(8);
const ALL_STATES = Object.values(BulkOperationItemState).map((state, index) =>
  sampleItemOf(index + 1, state),
);

const detail = (ports: ReturnType<typeof sampleBulkOperationDetailPorts>) => (
  <BulkOperationDetailScreenPage bulkOperationId="57" ports={ports} />
);

export const samples = declareScreenSamples('bulk-operation-detail-screen', '一括の明細', [
  sampleScene(StandardSampleScene.EMPTY, '明細が無い', () =>
    detail(sampleBulkOperationDetailPorts([])),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '3 件の失敗', () =>
    detail(
      sampleBulkOperationDetailPorts([
        ...[1, 2, 3].map((id) => sampleFailedItemOf(id)),
        ...ALL_STATES,
      ]),
    ),
  ),
  sampleScene(StandardSampleScene.EDGE, '長い名前・2 頁の失敗', () =>
    detail(
      sampleBulkOperationDetailPorts(
        Array.from({ length: 33 }, (_, index) =>
          sampleFailedItemOf(index + 1, { targetName: LONG_NAME }),
        ),
      ),
    ),
  ),
  sampleScene('all-states', '失敗の無い一括', () =>
    detail(
      sampleBulkOperationDetailPorts(
        ALL_STATES.filter(({ state }) => state !== BulkOperationItemState.FAILED),
      ),
    ),
  ),
  sampleScene('not-reached', 'サーバに届かない', () =>
    detail(sampleBulkOperationDetailPorts([], { readBulkOperationItems: async () => NOT_REACHED })),
  ),
]);
