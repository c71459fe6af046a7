import { useState } from 'react';
import {
  PlatformAccountReleaseCause,
  ProductCondition,
  ProductState,
  ShippingDurationSetting,
  ShippingNeedsSettingReason,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { PlatformShippingSection } from './PlatformShippingSection.tsx';
import { ProductCommonSettingsSection } from './ProductCommonSettingsSection.tsx';
import { ProductCommonSettingsSaveTiming } from './productCommonSettings.ts';

const { SELLER_DEFAULT, LISTING_SETTING, PRODUCT } = ShippingSettingSource;

const settingOf = (effectiveValue: string | null, source: ShippingSettingSource | null) => ({
  effectiveValue,
  source,
  skippedValues: [],
});

const MERCARI = {
  listingSettingId: 1,
  platformCode: 'MERCARI',
  listingFields: {},
  releaseCause: null,
  shippingSettings: {
    payer: settingOf('SELLER', SELLER_DEFAULT),
    duration: settingOf('WITHIN_1_2_DAYS', LISTING_SETTING),
    originPrefecture: settingOf('TOKYO', PRODUCT),
    needsSettingReasons: [],
  },
} as unknown as ListingSetting; // no more is shown

const RAKUMA = {
  ...MERCARI,
  listingSettingId: 2,
  platformCode: 'RAKUMA',
  shippingSettings: {
    payer: { ...settingOf('SELLER', SELLER_DEFAULT), skippedValues: ['BUYER'] },
    duration: settingOf('WITHIN_2_3_DAYS', SELLER_DEFAULT),
    originPrefecture: { ...settingOf(null, null), skippedValues: ['UNDECIDED'] },
    needsSettingReasons: [ShippingNeedsSettingReason.SHIPPING_SETTING_MISSING],
  },
} as unknown as ListingSetting; // no more is shown

const COAT = {
  productId: 1,
  state: ProductState.ACTIVE,
  condition: ProductCondition.NO_VISIBLE_DAMAGE,
  productShippingSettings: {
    shippingPayer: ShippingPayerSetting.INHERIT,
    shippingDuration: ShippingDurationSetting.INHERIT,
    shippingOriginPrefecture: 'TOKYO',
  },
  sellerCommonDefaultShippingSettings: {
    payer: { effectiveValue: 'SELLER', source: SELLER_DEFAULT },
    duration: { effectiveValue: 'WITHIN_2_3_DAYS', source: SELLER_DEFAULT },
    originPrefecture: { effectiveValue: null, source: null },
  },
  listingSettings: [MERCARI, RAKUMA],
  detailPlatforms: [
    {
      platformCode: 'MERCARI',
      platformName: 'メルカリ',
      hasBuyerPaidShipping: true,
      hasUndecidedShippingOrigin: true,
    },
    {
      platformCode: 'RAKUMA',
      platformName: 'ラクマ',
      hasBuyerPaidShipping: false,
      hasUndecidedShippingOrigin: false,
    },
  ],
} as unknown as ProductDetail; // no more is shown

const BUYER_PAID_COAT = {
  ...COAT,
  productShippingSettings: {
    shippingPayer: ShippingPayerSetting.BUYER,
    shippingDuration: ShippingDurationSetting.WITHIN_4_7_DAYS,
    shippingOriginPrefecture: 'UNDECIDED',
  },
} as ProductDetail;

const DRAFT = {
  ...COAT,
  condition: ProductCondition.UNSET,
  listingSettings: [],
  productShippingSettings: {
    shippingPayer: ShippingPayerSetting.INHERIT,
    shippingDuration: ShippingDurationSetting.INHERIT,
    shippingOriginPrefecture: 'INHERIT',
  },
} as ProductDetail;

const done = async () => ({ kind: ServerAnswerKind.DONE, doneBody: null }) as const;
const ports = {
  serverPort: { editListingFields: done } as unknown as ListingScreenServerPort, // no more is called
  productDetailServerPort: {
    editProductContent: done,
    editListingSetting: done,
  } as unknown as ProductDetailServerPort, // no more is called
};

function CommonSettings({
  product,
  saveTiming = ProductCommonSettingsSaveTiming.ON_SAVE_PRESS,
}: {
  readonly product: ProductDetail;
  readonly saveTiming?: ProductCommonSettingsSaveTiming;
}) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  return (
    <ProductCommonSettingsSection
      ports={ports}
      product={product}
      readingNumber={1}
      account={account}
      saveTiming={saveTiming}
    />
  );
}

function PlatformShipping({
  product = COAT,
  listingSetting,
  displayName,
}: {
  readonly product?: ProductDetail;
  readonly listingSetting: ListingSetting;
  readonly displayName: string;
}) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  return (
    <PlatformShippingSection
      ports={ports}
      product={product}
      readingNumber={1}
      account={account}
      listingSetting={listingSetting}
      displayName={displayName}
    />
  );
}

function OpenedAtStart({ children }: { readonly children: React.ReactNode }) {
  return (
    <div
      className="flex flex-col gap-4"
      ref={(place) => {
        for (const line of place?.querySelectorAll<HTMLElement>('button[aria-expanded=false]') ??
          []) {
          if (line.closest('[data-summary-line]')) line.click();
        }
      }}
    >
      {children}
    </div>
  );
}

export const samples = declareScreenSamples('product-shipping', '共通設定と配送', [
  sampleScene(StandardSampleScene.EMPTY, '何も決まっていない下書き', () => (
    <OpenedAtStart>
      <CommonSettings product={DRAFT} saveTiming={ProductCommonSettingsSaveTiming.ON_CHOICE} />
    </OpenedAtStart>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '出品中の商品', () => (
    <div className="flex flex-col gap-4">
      <CommonSettings product={COAT} />
      <PlatformShipping listingSetting={MERCARI} displayName="メルカリ" />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '選べない値と読むだけの配送', () => (
    <OpenedAtStart>
      <CommonSettings product={BUYER_PAID_COAT} />
      <PlatformShipping listingSetting={RAKUMA} displayName="ラクマ" />
      <PlatformShipping
        product={{ ...COAT, state: ProductState.TRASHED }}
        listingSetting={{ ...RAKUMA, releaseCause: PlatformAccountReleaseCause.TAKEN_OVER }}
        displayName="ラクマ"
      />
    </OpenedAtStart>
  )),
]);
