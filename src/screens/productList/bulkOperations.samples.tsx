import { createContext, type ReactNode, useContext } from 'react';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  emptyBulkSelectionFor,
  togglePageCheck,
} from '#screens/productList/state/bulkSelection.ts';
import {
  BulkOperationWindow,
  type BulkWindowInputs,
} from './bulkOperations/window/BulkOperationWindow.tsx';
import { CommentSendingWindow } from './bulkOperations/window/CommentSendingWindow.tsx';
import { ProductListScreenPage } from './ProductListScreenPage.tsx';
import type { BulkOperationPorts } from './reading/bulkOperationPorts.ts';
import type { ProductListContext } from './reading/productListExtension.ts';
import { sampleBulkPorts, samplePlanOf } from './sampleBulkPorts.ts';
import { done, sampleProduct, sampleProductListPorts } from './sampleProductList.ts';

const PRODUCTS = Array.from({ length: 30 }, (_, index) => sampleProduct(index + 1));

const OpenedWindow = createContext<(inputs: Omit<BulkWindowInputs, 'ports'>) => ReactNode>(
  () => null,
);

/** The list with a window over it. */
function Opened({
  ports,
  children,
}: {
  readonly ports: BulkOperationPorts;
  readonly children: (inputs: BulkWindowInputs) => ReactNode;
}) {
  return (
    <OpenedWindow value={(inputs) => children({ ...inputs, ports })}>
      <ProductListScreenPage
        ports={sampleProductListPorts(PRODUCTS)}
        extensions={[{ extensionName: 'opened', Windows }]}
      />
    </OpenedWindow>
  );
}

function Windows({ context }: { readonly context: ProductListContext }) {
  const selection = togglePageCheck(
    emptyBulkSelectionFor(context.productListQuery),
    PRODUCTS.map(({ productId }) => productId),
  );
  return useContext(OpenedWindow)({
    context,
    selection,
    onClose: () => {},
    onStarted: () => {},
    onUncertain: () => {},
  });
}

export const samples = declareScreenSamples('bulk-operations', '一括操作', [
  sampleScene(StandardSampleScene.EMPTY, '始める前の価格変更', () => (
    <Opened ports={sampleBulkPorts()}>
      {(inputs) => <BulkOperationWindow choice={BulkOperationChoice.SET_PRICE} {...inputs} />}
    </Opened>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '30 件の取り下げ', () => (
    <Opened ports={sampleBulkPorts()}>
      {(inputs) => <BulkOperationWindow choice={BulkOperationChoice.WITHDRAW} {...inputs} />}
    </Opened>
  )),
  sampleScene(StandardSampleScene.EDGE, 'ほとんどが対象外の出品', () => (
    <Opened
      ports={sampleBulkPorts({
        previewBulkOperation: (targets) =>
          done(
            samplePlanOf(targets, (productId) => ({
              targetName: 'とても長い名前の商品'.repeat(productId % 9),
              ...(productId > 2 && {
                declinedReason:
                  productId === 3
                    ? BulkTargetDeclineReason.NO_PLATFORM_TO_SELL
                    : BulkTargetDeclineReason.PRODUCT_ON_SALE,
                errorNumber: productId === 3 ? 'E-BULK-202' : 'E-BULK-208',
              }),
            })),
          ),
      })}
    >
      {(inputs) => <BulkOperationWindow choice={BulkOperationChoice.START_LISTING} {...inputs} />}
    </Opened>
  )),
  sampleScene('comment', 'コメント送信', () => (
    <Opened ports={sampleBulkPorts()}>{(inputs) => <CommentSendingWindow {...inputs} />}</Opened>
  )),
]);
