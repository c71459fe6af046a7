import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { AiGenerationState, ListingState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ProductListScreenPage } from './ProductListScreenPage.tsx';
import type { ProductListScreenPorts } from './reading/productListScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  samplePlatformState,
  sampleProduct,
  sampleProductListPorts,
} from './sampleProductList.ts';

const NAMES = [
  'デニムジャケット M',
  'フィルムカメラ 動作確認済み',
  'マグカップ 2 個セット',
  'スニーカー 26.5cm 箱あり 未使用に近い',
  '白シャツ L',
];

const PRODUCTS = Array.from({ length: 48 }, (_, index) =>
  sampleProduct(index + 1, {
    name: NAMES[index % NAMES.length],
    isPinned: index === 0,
    totalStock: index % 7 === 3 ? 0 : 1 + (index % 3),
    listPrice: { price: 980 + 730 * index, isVaryingByVariation: index % 6 === 5 },
    separatePlatformPriceCount: index % 4 === 2 ? 2 : 0,
    ...(index === 1 && {
      attentions: [attentionOf(AttentionKind.WAITING_FOR_LOGIN, 2)],
    }),
    ...(index === 2 && {
      tabs: [ProductListTab.ALL, ProductListTab.RESERVED],
      platformListingStates: [
        samplePlatformState('MERCARI', {
          listingState: ListingState.LISTING_CANDIDATE,
          reservationScheduledAt: new Date('2026-03-05T12:00:00Z'),
        }),
      ],
    }),
    ...(index === 4 && {
      tabs: [ProductListTab.ALL, ProductListTab.UNLISTED],
      isListingMissed: true,
      reactionTotal: null,
    }),
  }),
);

const LONG_PRODUCTS = [
  sampleProduct(1, {
    name: 'とても長い名前の商品'.repeat(13),
    skuColumn: { firstSkuCode: 'A-VERY-LONG-STOCK-KEEPING-UNIT-0001', otherVariationCount: 24 },
    listPrice: { price: 9_999_999, isVaryingByVariation: false },
    totalStock: 9999,
    separatePlatformPriceCount: 5,
    aiGenerationState: AiGenerationState.FAILED,
    isListingMissed: true,
    attentions: [attentionOf(AttentionKind.WAITING_FOR_LOGIN, 1)],
    platformListingStates: [
      samplePlatformState('MERCARI', { hasSaleAfterWithdrawal: true }),
      samplePlatformState('EBAY', { isPlatformSelected: false }),
    ],
  }),
  sampleProduct(2, {
    name: '',
    coverImage: { productImageId: 2, path: 'photos/2', signedUrl: UNREADABLE_SAMPLE_PHOTO },
    skuColumn: { firstSkuCode: null, otherVariationCount: 0 },
    platformListingStates: [samplePlatformState('EBAY', { isPlatformSelected: false })],
  }),
];

/** Takes back the sample page's side margins: the screen has its own. */
function Screen({ ports }: { readonly ports: ProductListScreenPorts }) {
  return (
    <div className="-mx-4">
      <ProductListScreenPage ports={ports} />
    </div>
  );
}

export const samples = declareScreenSamples('product-list', '商品一覧', [
  sampleScene(StandardSampleScene.EMPTY, '商品なし', () => (
    <Screen ports={sampleProductListPorts([])} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '48 件', () => (
    <Screen ports={sampleProductListPorts(PRODUCTS)} />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い内容と、フリマ別の価格', () => (
    <Screen
      ports={sampleProductListPorts(
        LONG_PRODUCTS.map((product) => ({
          ...product,
          platformPrices: ['MERCARI', 'RAKUMA', 'YAHOO_AUCTION'].map((platformCode, index) => ({
            platformCode,
            price: 12_000 + index,
            isVaryingByVariation: index === 2,
          })),
        })),
        { platformPriceDisplayMemory: { recall: () => true, remember: () => {} } },
      )}
    />
  )),
  sampleScene('not-reached', 'サーバに届かない', () => (
    <Screen
      ports={sampleProductListPorts([], {
        productListPort: {
          readProductList: () => NOT_REACHED,
          readProductListCounts: () => NOT_REACHED,
          readNeedsAttentionCount: () => NOT_REACHED,
        },
        sellerSettingsPort: { readSellerSettings: () => NOT_REACHED },
      })}
    />
  )),
  sampleScene('trash', 'ゴミ箱', () => {
    const ports = sampleProductListPorts(
      PRODUCTS.slice(0, 3).map((product) => ({ ...product, tabs: [ProductListTab.TRASH] })),
      { productListPort: { readNeedsAttentionCount: () => done(0) } },
    );
    ports.stateMemory.remember({ ...ports.stateMemory.recall(), tab: ProductListTab.TRASH });
    return <Screen ports={ports} />;
  }),
]);

function attentionOf(kind: AttentionKind, platformAccountId: number): Attention {
  return {
    kind,
    serverKindText: kind,
    subjectKind: null,
    subjectId: 1,
    platformAccountId,
    warningContentHash: null,
    isFailureRetryable: false,
  };
}
