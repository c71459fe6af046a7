import { useState } from 'react';
import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import { PriceRangeSide } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { stockPriceSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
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
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { NOT_REACHED_SAVING_ANSWER } from '../fields/priceSavingAnswer.ts';
import { SellerSettingsReadingKind } from '../fields/sellerSettingsReading.ts';
import { PlatformLinePriceFields } from './PlatformLinePriceFields.tsx';
import { PlatformLinePriceWindow } from './PlatformLinePriceWindow.tsx';
import { PlatformPriceSettingLink } from './PlatformPriceSettingLink.tsx';
import { PriceChangeConfirmationWindow } from './PriceChangeConfirmationWindow.tsx';
import { PriceSection } from './PriceSection.tsx';
import { platformLinePriceOf } from './platformLinePrice.ts';
import {
  PriceChangeConfirmingStepKind,
  priceChangeConfirmingStepOf,
} from './priceChangeConfirmingStep.ts';
import { SAMPLE_PRICED_PRODUCT, sampleSellerSettingsWith } from './samplePricedProduct.ts';

const sellerSettingsReading = {
  kind: SellerSettingsReadingKind.READ,
  sellerSettings: sampleSellerSettingsWith({
    initialPriceAdjustment: { kind: PriceAdjustmentKind.PERCENT, adjustmentValue: '10' },
  }),
} as const;

const productWithOnePrice: ProductDetail = {
  ...SAMPLE_PRICED_PRODUCT,
  variations: SAMPLE_PRICED_PRODUCT.variations.slice(0, 1),
};

const serverPort = {
  editProductContent: async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const,
};

function usePriceInputs(product: ProductDetail) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  const [, listingSetting] = product.listingSettings;
  const fields = listingSetting
    ? platformLinePriceOf({ listingSetting, product, sellerSettingsReading }).fields
    : [];
  return { product, account, serverPort, readingNumber: 1, fields, platformName: 'ラクマ' };
}

function Prices({ hasPlatformPrices = false }: { readonly hasPlatformPrices?: boolean }) {
  const product = hasPlatformPrices ? SAMPLE_PRICED_PRODUCT : productWithOnePrice;
  const inputs = usePriceInputs(product);
  const values = stockPriceSectionValuesOf(product);
  return (
    <div className={cn(surfaceClass, 'flex flex-col gap-6 p-4')}>
      {values && (
        <PriceSection
          {...inputs}
          values={values}
          isPlatformPriceEnabled={hasPlatformPrices}
          fieldBesideBasePrice={hasPlatformPrices ? <p className="text-xs">在庫 2</p> : undefined}
        />
      )}
      {hasPlatformPrices ? (
        <PlatformLinePriceFields {...inputs} />
      ) : (
        <PlatformPriceSettingLink productId={product.productId} platformCode="RAKUMA" />
      )}
    </div>
  );
}

function PlatformWindow() {
  return (
    <PlatformLinePriceWindow isOpen onClose={() => {}} {...usePriceInputs(SAMPLE_PRICED_PRODUCT)} />
  );
}

/** Saving is refused for one marketplace, as soon as it is tried. */
function ConfirmationWindow({ basePrice }: { readonly basePrice: number }) {
  const step = priceChangeConfirmingStepOf({
    committedPrice: { kind: CommittedPriceKind.BASE_PRICE, basePrice },
    sellerSettingsReading,
    productOnScreen: SAMPLE_PRICED_PRODUCT,
    isWindowOpenable: true,
  });
  return (
    step.kind === PriceChangeConfirmingStepKind.OPEN_WINDOW && (
      <PriceChangeConfirmationWindow
        contents={step.windowContents}
        product={SAMPLE_PRICED_PRODUCT}
        noticeBeforeSending={async () => null}
        onSave={async () => ({
          ...NOT_REACHED_SAVING_ANSWER,
          rangeProblems: [
            {
              listingSwitchId: 21,
              platformCode: 'MERCARI',
              platformName: 'メルカリ',
              finalPrice: 200,
              side: PriceRangeSide.BELOW_MINIMUM,
              differenceYen: 100,
            },
          ],
        })}
        onEnd={() => {}}
      />
    )
  );
}

export const samples = declareScreenSamples('product-prices', '商品の価格', [
  sampleScene(StandardSampleScene.EMPTY, '1 つの価格', () => <Prices />),
  sampleScene(StandardSampleScene.TYPICAL, 'フリマごとの価格', () => <Prices hasPlatformPrices />),
  sampleScene(StandardSampleScene.EDGE, '価格を下げすぎたときの確認', () => (
    <ConfirmationWindow basePrice={0} />
  )),
  sampleScene('confirmation', 'フリマごとの価格の確認', () => (
    <ConfirmationWindow basePrice={12_800} />
  )),
  sampleScene('platform-window', 'フリマの価格の窓', () => <PlatformWindow />),
]);
