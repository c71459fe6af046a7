import {
  SnapshotRefreshNotReadReason,
  SnapshotRefreshSkippedReason,
  SnapshotRefreshStatusKind,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { SAMPLE_PHOTOS, UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SnapshotListingState } from '#screens/server/imports/listingSnapshots.ts';
import { ImportScreenPage } from './ImportScreenPage.tsx';
import { ImportListTab } from './importList/importListTabs.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import {
  NOT_REACHED,
  sampleImportPorts,
  sampleListing,
  sampleRefreshPort,
  similarListing,
  similarProduct,
} from './sampleImportScreen.ts';

const LISTINGS = [
  sampleListing(1, 'MERCARI', {
    similarExistingProducts: [similarProduct(7, 'デニムジャケット M')],
  }),
  sampleListing(2, 'MERCARI', {
    title: 'フィルムカメラ 動作確認済み',
    price: 12_800,
    firstImageUrl: SAMPLE_PHOTOS.camera,
    similarListingSnapshots: [similarListing(3)],
  }),
  sampleListing(3, 'RAKUMA', {
    title: 'フィルムカメラ 動作確認済み',
    price: 12_800,
    firstImageUrl: SAMPLE_PHOTOS.camera,
    similarListingSnapshots: [similarListing(2)],
  }),
  sampleListing(4, 'MERCARI_SHOPS', {
    title: 'マグカップ 2 個セット',
    price: 2200,
    firstImageUrl: SAMPLE_PHOTOS.mug,
  }),
  sampleListing(5, 'RAKUMA', {
    title: 'スニーカー 26.5cm',
    price: 4300,
    firstImageUrl: SAMPLE_PHOTOS.shoes,
    listingState: SnapshotListingState.PAUSED,
  }),
  sampleListing(6, 'RAKUMA', { title: '白シャツ L', isImported: true }),
];

const LONG_LISTINGS = [
  sampleListing(1, 'MERCARI', {
    title: 'とても長い名前の商品'.repeat(13),
    price: 9_999_999,
    firstImageUrl: UNREADABLE_SAMPLE_PHOTO,
    similarExistingProducts: [similarProduct(7, '長い名前', true)],
  }),
  sampleListing(2, 'RAKUMA', { title: 'x'.repeat(130), firstImageUrl: null }),
  sampleListing(3, 'MERCARI_SHOPS'),
];

const HALF_READ: ImportScreenPorts = {
  ...sampleImportPorts(LONG_LISTINGS, { readPlatformTraits: async () => NOT_REACHED }),
  snapshotRefreshPort: sampleRefreshPort(
    new Map([
      [1, { kind: SnapshotRefreshStatusKind.READING }],
      [
        2,
        {
          kind: SnapshotRefreshStatusKind.NOT_READ,
          notReadReason: SnapshotRefreshNotReadReason.PAGE_NOT_READ,
          errorNumber: 'E-MERCARI-101',
          platformMessage: null,
        },
      ],
      [
        3,
        {
          kind: SnapshotRefreshStatusKind.SKIPPED,
          skippedReason: SnapshotRefreshSkippedReason.JOB_LEFT_QUEUE,
          errorNumber: 'E-IMPORT-904',
        },
      ],
    ]),
  ),
};

export const samples = declareScreenSamples('import-screen', '取り込み', [
  sampleScene(StandardSampleScene.EMPTY, 'すべて取り込み済み', () => (
    <ImportScreenPage ports={sampleImportPorts()} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '取り込む前', () => (
    <ImportScreenPage ports={sampleImportPorts(LISTINGS)} />
  )),
  sampleScene(StandardSampleScene.EDGE, '読めていない一覧と長い名前', () => (
    <ImportScreenPage
      ports={HALF_READ}
      initialView={{ tab: ImportListTab.BEFORE_IMPORT, isSelecting: true }}
    />
  )),
]);
