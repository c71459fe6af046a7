import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  AwaitingConfirmationKind,
  type AwaitingImportConfirmation,
} from '#screens/server/imports/importRecords.ts';
import { AwaitingConfirmationsSection } from './AwaitingConfirmationsSection.tsx';
import { done, sampleIdLinkingPorts } from './sampleIdLinkingPorts.ts';

const MISMATCH: AwaitingImportConfirmation = {
  importRequestId: 1,
  targetName: 'デニムジャケット M',
  platformCode: 'MERCARI_SHOPS',
  confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH,
  linkQuantityMismatches: [
    { variationId: 1, variationName: null, selvioStock: 3, platformQuantity: 5 },
  ],
};

const SOLD_OUT: AwaitingImportConfirmation = {
  importRequestId: 2,
  targetName: 'とても長い名前の商品'.repeat(8),
  platformCode: 'MERCARI_SHOPS',
  confirmationKind: AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS,
  zeroQuantityVariations: ['ネイビー M', null, 'とても長い種類の名前'.repeat(5)].map(
    (variationName, index) => ({ externalVariationId: String(index), variationName }),
  ),
};

export const samples = declareScreenSamples('import-confirmations', '確認を待つ取り込み', [
  sampleScene(StandardSampleScene.EMPTY, 'なし', () => sectionOf([])),
  sampleScene(StandardSampleScene.TYPICAL, '在庫と数量が違う', () =>
    sectionOf([MISMATCH, SOLD_OUT]),
  ),
  sampleScene(StandardSampleScene.EDGE, '数量 0 の種類', () => sectionOf([SOLD_OUT])),
]);

function sectionOf(confirmations: AwaitingImportConfirmation[]) {
  const { serverPort, ...ports } = sampleIdLinkingPorts();
  const readAwaitingImportConfirmations = () => done(confirmations);
  return (
    <div className="flex flex-col gap-3 p-4">
      <AwaitingConfirmationsSection
        ports={{ ...ports, serverPort: { ...serverPort, readAwaitingImportConfirmations } }}
        platforms={[{ platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' }]}
      />
    </div>
  );
}
