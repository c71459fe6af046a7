import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleImportPorts,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { type ImportStartOrder, ImportStartOrderKind } from '../starting/importStartOrder.ts';
import { ImportStartWindow } from './ImportStartWindow.tsx';

const CONTEXT = { ports: sampleImportPorts(), platforms: SAMPLE_PLATFORMS, traits: SAMPLE_TRAITS };
const nothing = () => {};

const PARTNERS = [sampleListing(2, 'RAKUMA'), sampleListing(3, 'MERCARI_SHOPS')];
const LISTING = sampleListing(1, 'MERCARI', {
  similarExistingProducts: [similarProduct(7, 'デニムジャケット'), similarProduct(8, 'デニム')],
  similarListingSnapshots: PARTNERS.map((one) => similarListing(one.listingSnapshotId)),
});

export const samples = declareScreenSamples('import-start', '取り込みを始める', [
  sampleScene(StandardSampleScene.EMPTY, '問いなし', () =>
    windowOf({
      kind: ImportStartOrderKind.IMPORT,
      listing: sampleListing(1),
      shownSnapshots: [],
    }),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '似ている商品がある', () =>
    windowOf({ kind: ImportStartOrderKind.IMPORT, listing: LISTING, shownSnapshots: PARTNERS }),
  ),
  sampleScene(StandardSampleScene.EDGE, 'まとめる', () =>
    windowOf({ kind: ImportStartOrderKind.BUNDLE, listings: [LISTING, ...PARTNERS] }),
  ),
]);

function windowOf(order: ImportStartOrder) {
  return (
    <ImportStartWindow
      context={CONTEXT}
      initialOrder={order}
      onClose={nothing}
      onStarted={nothing}
    />
  );
}
