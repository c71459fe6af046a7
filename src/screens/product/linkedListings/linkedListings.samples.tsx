import type { ReactNode } from 'react';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ListingPageRelinkWindow } from '#screens/listingLinks/ListingPageRelinkWindow.tsx';
import { RELINK_TEXTS } from '#screens/listingLinks/linkedListingTexts.ts';
import {
  sampleCandidateOf,
  sampleLinkedProductWith,
  sampleListedVariationOf,
} from '#screens/listingLinks/sampleLinkedProduct.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { ListingPageSplittingServerPort } from '#screens/server/listingPages/listingPageSplittingServer.ts';
import type { MismatchResolutionServerPort } from '#screens/server/listingPages/mismatchResolutionServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ListingPageSplitWindow } from './ListingPageSplitWindow.tsx';
import { MismatchSectionPanel } from './MismatchSectionPanel.tsx';
import { PlatformRelinkAction } from './PlatformRelinkAction.tsx';
import { PlatformRelistAction } from './PlatformRelistAction.tsx';
import { useLinkedListingMenu } from './useLinkedListingMenu.tsx';

const DECLARED_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
];

const doneWith = async <DoneBody,>(doneBody: DoneBody): Promise<ServerAnswer<DoneBody, never>> => ({
  kind: ServerAnswerKind.DONE,
  doneBody,
});

const RELINKING_PORT: ListingPageRelinkingServerPort = {
  readOtherProductListings: () => doneWith([]),
  searchLinkTargetCandidates: () =>
    doneWith([
      sampleCandidateOf(8, 'デニムジャケット インディゴ'),
      sampleCandidateOf(9, '白シャツ'),
      { ...sampleCandidateOf(10, '白シャツ'), isTrashed: true },
    ]),
  readLinkTargetProduct: (productId) =>
    doneWith({
      productId,
      name: 'デニムジャケット インディゴ',
      variations: [
        { variationId: 81, name: 'M', stock: 1 },
        { variationId: 82, name: 'L', stock: 0 },
      ],
    }),
  relinkListingPage: () => doneWith({ isSourceProductTrashed: false }),
};

const PRODUCT_READING_PORT = {
  readProduct: () => doneWith(sampleLinkedProductWith({ listedVariations: ROWS })),
};

const PORTS = {
  serverPort: PRODUCT_READING_PORT as unknown as ListingScreenServerPort, // the others are not called
  listingPageRelinkingServerPort: RELINKING_PORT,
  listingPageSplittingServerPort: {
    splitListingPage: () => doneWith({ splitProductId: 9 }),
  } satisfies ListingPageSplittingServerPort,
  productDetailServerPort: {
    startProductRelisting: () => doneWith({ bulkOperationId: 1, isAlreadyStarted: false }),
  } as unknown as ProductDetailServerPort, // the others are not called
  publicPageOpener: { openPublicPage: () => {} },
  thisDevice: null,
};

const RESOLUTION_PORT: MismatchResolutionServerPort = {
  resolvePriceMismatch: () => doneWith(null),
  resolveListingFieldMismatch: () => doneWith(null),
};

const RECORD = {
  account: new SavingAccount({ tellUnsaved: () => {} }),
  readingNumber: 0,
  onChanged: async () => {},
};

function Operations({ product }: { readonly product: ProductDetail }) {
  const [listingSetting] = product.listingSettings;
  const menu = useLinkedListingMenu({
    ports: PORTS,
    product,
    platform: { platformCode: 'MERCARI', platformName: 'メルカリ' },
    onChanged: RECORD.onChanged,
    onNotice: () => {},
  });
  return (
    <div className={`${surfaceClass} flex flex-col items-start gap-3 p-4`}>
      {menu.lineMenu}
      {menu.openedWindowView}
      <PlatformRelistAction
        {...RECORD}
        ports={PORTS}
        product={product}
        platformCode="MERCARI"
        displayName="メルカリ"
        listingSetting={listingSetting as ListingSetting} // the sample has one
      />
      <PlatformRelinkAction
        ports={PORTS}
        product={product}
        onChanged={RECORD.onChanged}
        listingSetting={listingSetting as ListingSetting} // the sample has one
        displayName="メルカリ"
      />
    </div>
  );
}

function Mismatches({ itemCount }: { readonly itemCount: number }) {
  return (
    <div className={`${surfaceClass} p-4`}>
      <MismatchSectionPanel
        {...RECORD}
        listingPageId={31}
        platformCode="MERCARI"
        platformName="メルカリ"
        serverPort={RESOLUTION_PORT}
        listingFields={{}}
        valueNamePorts={{}}
        priceMismatch={{
          isPlatformPriceEnabled: true,
          variations: Array.from({ length: itemCount }, (_, index) => ({
            variationId: index + 1,
            variationName: itemCount === 1 ? null : `インディゴブルー ${index + 1} 号`,
            selvioPrice: 4800 + index * 100,
            observedPrice: 4500,
          })),
        }}
        listingFieldMismatch={{
          fields: [
            { fieldName: 'size', selvioValue: 'M', observedValue: { kind: 'NONE' } },
            { fieldName: 'brand', selvioValue: null, observedValue: { id: 1, name: 'リーバイス' } },
          ],
        }}
      />
    </div>
  );
}

const ROWS = [
  sampleListedVariationOf({ splitStock: 2, hasSale: true, variationStock: 3 }),
  sampleListedVariationOf({ listedVariationId: 52, variationId: 2, variationName: 'L' }),
];

const scene = (name: string, title: string, content: ReactNode) =>
  sampleScene(name, title, () => (
    <DeclaredPlatformNamesProvider declaredPlatforms={DECLARED_PLATFORMS}>
      {content}
    </DeclaredPlatformNamesProvider>
  ));

const close = () => {};

export const samples = declareScreenSamples('product-linked-listings', '紐付いている出品', [
  scene(
    StandardSampleScene.EMPTY,
    '再出品できない出品',
    <Operations
      product={{
        ...sampleLinkedProductWith({ listedVariations: [] }),
        relistOffers: [
          {
            platformCode: 'MERCARI',
            isRelistable: false,
            refusalReason: null,
            declinedReason: 'LISTING_IN_PROGRESS',
            errorNumber: 'E-BULK-071',
          },
        ],
      }}
    />,
  ),
  scene(
    StandardSampleScene.TYPICAL,
    '出品の操作と食い違い',
    <div className="flex flex-col gap-4">
      <Operations product={sampleLinkedProductWith()} />
      <Mismatches itemCount={1} />
    </div>,
  ),
  scene(StandardSampleScene.EDGE, '種類の多い食い違い', <Mismatches itemCount={4} />),
  scene(
    'relinking',
    '別の商品に紐付け直す',
    <ListingPageRelinkWindow
      port={RELINKING_PORT}
      deviceId={null}
      relinkedListing={{
        listingPageId: 31,
        platformName: 'メルカリ',
        linkedProductId: 7,
        linkedProductImageUrl: null,
        linkedProductName: 'デニムジャケット',
        listedVariations: ROWS,
      }}
      title={RELINK_TEXTS.windowTitle}
      fixedTargetProduct={null}
      onClose={close}
      onEnded={close}
    />,
  ),
  scene(
    'splitting',
    '紐付けを解除する',
    <ListingPageSplitWindow
      port={PORTS.listingPageSplittingServerPort}
      productReadingPort={PRODUCT_READING_PORT}
      splitListing={{
        listingPageId: 31,
        seenProductId: 7,
        title: 'デニムジャケット',
        imageUrl: sampleLinkedProductWith().images[0]?.signedUrl ?? null,
        priceText: '¥4,800',
        platform: { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
        externalItemId: '2JKx9dQ',
      }}
      confirmationFacts={{
        platformName: 'メルカリShops',
        platformHasQuantity: true,
        listedVariations: ROWS,
        crossListedPlatformName: 'メルカリ',
      }}
      onClose={close}
      onEnded={close}
    />,
  ),
]);
