import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import {
  SnapshotListingState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { LinkCandidatesSection } from './LinkCandidatesSection.tsx';
import { LinkOrderBody } from './LinkOrderBody.tsx';
import { SAMPLE_PRODUCT_TO_LINK, sampleIdLinkingPorts } from './sampleIdLinkingPorts.ts';

const PORTS = sampleIdLinkingPorts();
const nothing = () => {};

const NO_CANDIDATES: IdLinkingPorts = {
  ...PORTS,
  serverPort: {
    ...PORTS.serverPort,
    readLinkCandidates: async () => ({
      kind: ServerAnswerKind.DONE,
      doneBody: { searchKind: SnapshotSearchKind.EVERYTHING, linkCandidates: [] },
    }),
  },
};

export const samples = declareScreenSamples('id-linking', 'ID 紐付け', [
  sampleScene(StandardSampleScene.EMPTY, '候補なし', () => sectionWith(NO_CANDIDATES)),
  sampleScene(StandardSampleScene.TYPICAL, '候補', () => sectionWith(PORTS)),
  sampleScene(StandardSampleScene.EDGE, '種類を選んで紐付ける', () => (
    <OperationWindow isOpen onClose={nothing} title="既存の商品に紐付ける">
      <LinkOrderBody
        order={{
          productId: SAMPLE_PRODUCT_TO_LINK.productId,
          listing: {
            platformAccountId: 5,
            platformCode: 'MERCARI_SHOPS',
            externalItemId: 'shop-1',
            title: 'デニム ジャケット',
            listingState: SnapshotListingState.OPEN,
          },
        }}
        platforms={[{ platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' }]}
        traits={[{ platformCode: 'MERCARI_SHOPS', hasVariants: true, hasQuantity: true }]}
        starting={{
          ports: PORTS,
          screenOperation: ScreenOperation.LINK_LISTING_BY_ID_LINKING,
          onStarted: nothing,
          onClose: nothing,
        }}
      />
    </OperationWindow>
  )),
]);

function sectionWith(idLinkingPorts: IdLinkingPorts) {
  return (
    <LinkCandidatesSection
      ports={{ idLinkingPorts }}
      product={SAMPLE_PRODUCT_TO_LINK}
      onChanged={async () => {}}
    />
  );
}
