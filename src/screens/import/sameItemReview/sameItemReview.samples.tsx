import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { type ListingSnapshot, TitleMatch } from '#screens/server/imports/listingSnapshots.ts';
import {
  sampleImportPorts,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { SampleReview } from './SampleReview.tsx';

const LONG_NAME =
  'コーデュロイ ワイドパンツ ベージュ 秋冬 ウエストゴム 一度だけ着用しました 送料込み 即日発送 プロフィール必読';

const PAIRS = Object.values(SAMPLE_PHOTOS).flatMap((firstImageUrl, index) => {
  const [left, right] = [2 * index + 1, 2 * index + 2];
  const title = index === 0 ? LONG_NAME : `商品 ${index + 1}`;
  return [
    sampleListing(left, 'MERCARI', {
      title,
      firstImageUrl,
      nearCertainSameItemListingSnapshotId: right,
      similarListingSnapshots: [similarListing(right)],
    }),
    sampleListing(right, 'RAKUMA', {
      title,
      firstImageUrl: index === 2 ? null : firstImageUrl,
      nearCertainSameItemListingSnapshotId: left,
      similarListingSnapshots: [similarListing(left)],
    }),
  ];
});

const QUESTIONED = [
  sampleListing(1, 'MERCARI', {
    title: LONG_NAME,
    similarExistingProducts: [
      {
        ...similarProduct(7, LONG_NAME, true),
        coverImageUrl: SAMPLE_PHOTOS.coat,
        price: 5200,
        stockQuantity: 0,
        listedPlatformCodes: ['RAKUMA', 'MERCARI_SHOPS'],
        titleMatch: TitleMatch.HEAD_SAME,
      },
    ],
    similarListingSnapshots: [similarListing(2), similarListing(3)],
  }),
  sampleListing(2, 'RAKUMA', { similarListingSnapshots: [similarListing(1)] }),
  sampleListing(3, 'MERCARI_SHOPS', { similarListingSnapshots: [similarListing(1)] }),
];

export const samples = declareScreenSamples('same-item-review', '同一商品の確認', [
  sampleScene(StandardSampleScene.EMPTY, '確かめることがない', () =>
    reviewOf([sampleListing(1), sampleListing(2, 'RAKUMA', { title: '白シャツ S' })]),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '出品の組', () => reviewOf(PAIRS)),
  sampleScene(StandardSampleScene.EDGE, '長い名前の 1 件ずつ', () => reviewOf(QUESTIONED)),
]);

function reviewOf(listings: readonly ListingSnapshot[]) {
  return <SampleReview ports={sampleImportPorts(listings)} listings={listings} />;
}
