import { useState } from 'react';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { DetailedAllocationPanel } from '#screens/productFields/DetailedAllocationPanel.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductContentEditingProvider } from '../content/ProductContentEditingProvider.tsx';
import { StockRestorationDialog } from '../variations/StockRestorationDialog.tsx';
import { sampleVariedProductOf } from '../variations/sampleVariedProduct.ts';
import { stockRestorationChoicesOf } from '../variations/stockRestorationAnswer.ts';
import { ProductDetailStockPriceSection } from './ProductDetailStockPriceSection.tsx';
import { useVariationAdditionDraft } from './useVariationAdditionDraft.ts';
import { VariationAdditionForm } from './VariationAddition.tsx';

const unreached = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;

const serverPort = createScriptedScreenPort<ProductDetailServerPort>({
  editProductContent: unreached,
  changeStock: unreached,
  changeApparentStock: unreached,
  saveDetailedAllocation: unreached,
  deleteVariation: unreached,
  addVariation: unreached,
  readAddedVariationSwitchInitialValues: async () => ({
    kind: ServerAnswerKind.DONE,
    doneBody: [
      { listingSettingId: 1, platformCode: 'MERCARI', isOn: true },
      { listingSettingId: 3, platformCode: 'MERCARI_SHOPS', isOn: false },
    ],
  }),
});

const productWithVariations = sampleVariedProductOf([
  { name: 'ネイビー M', skuCode: 'DJ-NM', stock: 2, selectedProductImageIds: [2, 3] },
  { name: 'アイボリー L', variationPrice: 5200, apparentStockQuantity: 1 },
  { name: '赤土・限定色・袖が少し長い型', skuCode: 'DJ-RED-LIMITED', stock: 0 },
]);

const PLATFORMS = ['メルカリ', 'ラクマ', 'メルカリShops'].map((platformName, index) => ({
  platformCode: ['MERCARI', 'RAKUMA', 'MERCARI_SHOPS'][index] ?? '',
  platformName,
  displayOrder: index,
}));

const listingSwitches = PLATFORMS.map(({ platformCode }, index) => ({
  listingSwitchId: index + 1,
  platformCode,
  isOn: true,
  platformHasQuantity: platformCode === 'MERCARI_SHOPS',
  isPlatformAccountReleased: false,
  isPageKept: platformCode === 'MERCARI_SHOPS',
}));

function useSampleAccount() {
  return useState(() => new SavingAccount({ tellUnsaved: () => {} }))[0];
}

function Section({ product }: { readonly product: ProductDetail }) {
  const account = useSampleAccount();
  const inputs = {
    ports: {
      serverPort: createScriptedScreenPort<ListingScreenServerPort>({}),
      productDetailServerPort: serverPort,
    },
    product,
    readingNumber: 1,
    account,
    onChanged: async () => {},
  };
  return (
    <ProductContentEditingProvider {...inputs}>
      <section className={cn(surfaceClass, 'overflow-clip')}>
        <SummaryLineList listLabel="在庫と整理" frame={SummaryListFrame.FLUSH}>
          <ProductDetailStockPriceSection {...inputs} />
        </SummaryLineList>
      </section>
    </ProductContentEditingProvider>
  );
}

function Addition() {
  const account = useSampleAccount();
  return (
    <div className={cn(surfaceClass, 'p-4')}>
      <VariationAdditionForm
        section={{
          product: productWithVariations,
          variationStocks: [],
          variationPrices: [],
          addableListingSettings: [],
          selectedPlatforms: PLATFORMS,
          serverPort,
          account,
        }}
        additionDraft={useVariationAdditionDraft()}
      />
    </div>
  );
}

function Allocation() {
  return (
    <div className={cn(surfaceClass, 'max-w-160 p-4')}>
      <DetailedAllocationPanel
        facts={{
          variationId: 1,
          name: null,
          stock: 3,
          apparentStockQuantity: null,
          detailedAllocation: {
            isEnabled: true,
            priorityOrder: [
              { listingSwitchId: 3, enteredQuantity: 2 },
              { listingSwitchId: 1, enteredQuantity: 1 },
            ],
          },
          listingSwitches,
          selectedPlatforms: PLATFORMS,
          platformNames: [],
        }}
        serverPort={serverPort}
        onAppended={() => {}}
      />
    </div>
  );
}

function Restoration() {
  const [releasedSwitch, ...otherSwitches] = listingSwitches;
  const switches = releasedSwitch
    ? [{ ...releasedSwitch, isPlatformAccountReleased: true }, ...otherSwitches]
    : [];
  return (
    <StockRestorationDialog
      isOpen
      stockAfter={3}
      choices={stockRestorationChoicesOf(switches, PLATFORMS)}
      onSettle={() => {}}
    />
  );
}

export const samples = declareScreenSamples('product-stock', '商品の在庫と種類', [
  sampleScene(StandardSampleScene.EMPTY, '種類が 1 つ', () => (
    <Section product={sampleVariedProductOf([{}])} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '種類が 3 つ', () => (
    <Section product={productWithVariations} />
  )),
  sampleScene(StandardSampleScene.EDGE, '見かけの在庫の詳細設定', () => <Allocation />),
  sampleScene('addition', '種類を追加', () => <Addition />),
  sampleScene('restoration', '在庫を 0 から戻す', () => <Restoration />),
]);
