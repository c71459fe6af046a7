import type { ReactNode } from 'react';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { ListingTaskState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import { ListingScreenPage } from './ListingScreenPage.tsx';
import {
  SAMPLE_PLATFORMS,
  samplePlatformProductOf,
  sampleTaskOf,
} from './platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';
import {
  NOT_REACHED,
  SAMPLE_SCREEN_PRODUCT,
  sampleListingScreenPortsOf,
} from './sampleProductScreen.ts';

const DECLARED_PLATFORMS = [
  ...SAMPLE_PLATFORMS,
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
];

function Screen({ ports }: { readonly ports: ListingScreenPorts }): ReactNode {
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={DECLARED_PLATFORMS}>
      {/* Takes back the sample page's margins: the screen has its own. */}
      <div className="-mx-4 -mb-4 flex min-h-dvh flex-col">
        <ListingScreenPage ports={ports} openedProductId={SAMPLE_SCREEN_PRODUCT.productId} />
      </div>
    </DeclaredPlatformNamesProvider>
  );
}

function portsWith(
  product: ProductDetail,
  others?: Parameters<typeof sampleListingScreenPortsOf>[1],
) {
  return sampleListingScreenPortsOf(
    async () => ({ kind: ServerAnswerKind.DONE, doneBody: product }),
    others,
  );
}

const NEW_DRAFT: ProductDetail = {
  ...SAMPLE_SCREEN_PRODUCT,
  ...samplePlatformProductOf({
    MERCARI: { listingSwitches: [{ platformPrice: null }] },
    RAKUMA: { listingSwitches: [{ platformPrice: null }] },
  }),
  name: '',
  basePrice: 0,
  images: [],
  listingState: null,
  reactionTotal: null,
  organization: { memo: '', isPinned: false, tagNames: [] },
};

const FAILED_LISTING: ProductDetail = {
  ...SAMPLE_SCREEN_PRODUCT,
  ...samplePlatformProductOf(
    {
      MERCARI: {
        listingSwitches: [
          {
            platformPrice: null,
            listingTask: sampleTaskOf(ListingTaskState.FAILED, {
              failureErrorNumber: 'E-ADAPTER-999',
            }),
          },
          { platformPrice: 5200 },
          { platformPrice: null },
        ],
      },
    },
    ['インディゴブルー・Mサイズ', '黒', '赤'],
  ),
  name: '未使用 デニムジャケット M 紺色 メンズ 春秋用 タグ付き 送料込み 即日発送 匿名配送',
  attentions: [
    {
      kind: AttentionKind.LISTING_FAILED,
      serverKindText: '',
      subjectKind: AttentionSubjectKind.LISTING_TASK,
      subjectId: 5,
      platformAccountId: 1,
      warningContentHash: null,
      isFailureRetryable: true,
    },
  ],
};

const OTHER_MAIN_PC = {
  thisDevice: { deviceId: '3f9a', deviceName: 'Windows（3f9a）' },
  server: {
    switchPlatformOperatingDevice: async () =>
      ({
        kind: ServerAnswerKind.REFUSED,
        refusalReason: 'OTHER_DEVICE_OPERATING',
        errorNumber: 'E-OPERATINGDEVICE-101',
      }) as const,
  },
};

export const samples = declareScreenSamples('product-screen', '商品の画面', [
  sampleScene(StandardSampleScene.EMPTY, '作ったばかりの下書き', () => (
    <Screen ports={portsWith(NEW_DRAFT)} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '販売中の商品', () => (
    <Screen ports={portsWith(SAMPLE_SCREEN_PRODUCT)} />
  )),
  sampleScene(StandardSampleScene.EDGE, '出品の失敗と、別のメイン PC', () => (
    <Screen ports={portsWith(FAILED_LISTING, OTHER_MAIN_PC)} />
  )),
  sampleScene('trashed', 'ゴミ箱の商品', () => (
    <Screen ports={portsWith({ ...SAMPLE_SCREEN_PRODUCT, state: ProductState.TRASHED })} />
  )),
  sampleScene('being-read', '読み込み中', () => (
    <Screen ports={sampleListingScreenPortsOf(() => new Promise(() => {}))} />
  )),
  sampleScene('not-reached', 'サーバにつながらない', () => (
    <Screen ports={sampleListingScreenPortsOf(async () => NOT_REACHED)} />
  )),
]);
