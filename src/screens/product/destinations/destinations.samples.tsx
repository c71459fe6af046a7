import { type ReactNode, useState } from 'react';
import {
  AttentionKind,
  AttentionSubjectKind,
  PlatformAccountQuestion,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  ListingTaskState,
  PlatformAccountReleaseCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { SellerSettingsReadingProvider } from '../fields/SellerSettingsReadingProvider.tsx';
import {
  SAMPLE_PLATFORMS,
  samplePageOf,
  samplePlatformProductOf,
  sampleTaskOf,
} from '../platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { sampleSellerSettingsWith } from '../prices/samplePricedProduct.ts';
import {
  ListingDecidingBandSlot,
  ListingDecidingBandSlotProvider,
} from './ListingDecidingBandSlot.tsx';
import { ListingDestinationsSection } from './ListingDestinationsSection.tsx';

const DECLARED_PLATFORMS = [
  ...SAMPLE_PLATFORMS,
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
];
const NOT_REACHED = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;

function answered<Body>(doneBody: Body) {
  return async () => ({ kind: ServerAnswerKind.DONE, doneBody }) as const;
}

const PORTS: ListingScreenPorts = {
  serverPort: createScriptedScreenPort<ListingScreenServerPort>({
    addSelectedPlatforms: NOT_REACHED,
    createListingSetting: NOT_REACHED,
    editListingFields: NOT_REACHED,
    removeListingSetting: NOT_REACHED,
    startProductListing: NOT_REACHED,
    turnOnListingSwitch: NOT_REACHED,
  }),
  productDetailServerPort: createScriptedScreenPort<ProductDetailServerPort>({
    editListingSetting: NOT_REACHED,
    editProductContent: NOT_REACHED,
    turnOffListingSwitch: NOT_REACHED,
    withdrawProduct: NOT_REACHED,
  }),
  listingFieldOptionsPort: {
    readCategoryOptions: answered([
      { categoryId: '1', categoryPath: ['メンズ', 'ジャケット・アウター', 'デニムジャケット'] },
      { categoryId: '2', categoryPath: ['メンズ', 'ジャケット・アウター', 'レザージャケット'] },
    ]),
    readShippingMethodOptions: answered([
      { shippingMethod: 'easy', shippingMethodName: 'らくらく便', shippingPayers: ['SELLER'] },
      { shippingMethod: 'post', shippingMethodName: '普通郵便', shippingPayers: ['SELLER'] },
    ]),
  },
  failureRetryServerPort: { retryOneFailure: NOT_REACHED },
  publicPageOpener: { openPublicPage: () => {} },
  platformLoginWindowOpener: { canOpenLoginWindow: () => true, openLoginWindow: () => {} },
};

/** As the product screen places it: a column of its own, or a part of the one column. */
function Screen({
  product,
  ports = PORTS,
  openedPlatformCode,
}: {
  readonly product: ProductDetail;
  readonly ports?: ListingScreenPorts;
  /** In a narrow window its sheet is open. */
  readonly openedPlatformCode?: string;
}): ReactNode {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={DECLARED_PLATFORMS}>
      <SellerSettingsReadingProvider
        sellerSettingsPort={{ readSellerSettings: answered(sampleSellerSettingsWith({})) }}
      >
        <ListingDecidingBandSlotProvider>
          <div className="@container/screen">
            <div className="px-4 lg:ml-auto lg:w-90">
              <ListingDestinationsSection
                ports={ports}
                product={product}
                readingNumber={1}
                account={account}
                onChanged={async () => {}}
                onProductReread={async () => {}}
                onScrollToFocus={() => {}}
                sheet={{ platformCode: openedPlatformCode ?? null, isOpen: true }}
                onSheetClose={() => {}}
              />
              <ListingDecidingBandSlot />
            </div>
          </div>
        </ListingDecidingBandSlotProvider>
      </SellerSettingsReadingProvider>
    </DeclaredPlatformNamesProvider>
  );
}

const FIELDS = { category_id: '1', ship_method: 'easy', delivery_method: 'easy', size: '10' };

const DRAFT = samplePlatformProductOf({ MERCARI: { listingFields: FIELDS }, RAKUMA: {} });

const LISTED = samplePlatformProductOf({
  MERCARI: { listingFields: FIELDS, listingPages: [samplePageOf()] },
  RAKUMA: {
    listingFields: FIELDS,
    listingSwitches: [{ listingTask: sampleTaskOf(ListingTaskState.WAITING) }],
  },
  YAHOO_AUCTION: { listingFields: FIELDS },
});

const TROUBLED: ProductDetail = {
  ...samplePlatformProductOf(
    {
      MERCARI: {
        listingSwitches: [
          {
            listingTask: sampleTaskOf(ListingTaskState.FAILED, {
              failureErrorNumber: 'E-ADAPTER-999',
            }),
          },
        ],
      },
      RAKUMA: { listingFields: FIELDS, listingPages: [samplePageOf()] },
      YAHOO_FURIMA: {
        releaseCause: PlatformAccountReleaseCause.TAKEN_OVER,
        listingPages: [samplePageOf({ isUnregisteredAccountPage: true })],
      },
    },
    ['インディゴブルー・Mサイズ', '黒'],
  ),
  attentions: [
    {
      kind: AttentionKind.WAITING_FOR_LOGIN,
      serverKindText: '',
      subjectKind: AttentionSubjectKind.PLATFORM_ACCOUNT,
      subjectId: 2,
      platformAccountId: 2,
      warningContentHash: null,
      isFailureRetryable: false,
    },
  ],
};

const ACCOUNT_QUESTION = {
  question: PlatformAccountQuestion.ADDITION,
  askedAccount: { externalAccountId: 'a', displayName: '青い古着屋' },
};

const ACCOUNT_QUESTION_PORTS: ListingScreenPorts = {
  ...PORTS,
  loggedInAccountPort: {
    ...NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
    readAccountQuestion: (code) => (code === 'RAKUMA' ? ACCOUNT_QUESTION : null),
  },
};

export const samples = declareScreenSamples('product-destinations', '出品先', [
  sampleScene(StandardSampleScene.EMPTY, '要設定のある下書き', () => <Screen product={DRAFT} />),
  sampleScene(StandardSampleScene.TYPICAL, '出品中と予約', () => <Screen product={LISTED} />),
  sampleScene(StandardSampleScene.EDGE, '失敗・ログイン・ほかの出品', () => (
    <Screen product={TROUBLED} ports={ACCOUNT_QUESTION_PORTS} />
  )),
  sampleScene('sheet', '出品先の設定（狭い画面）', () => (
    <Screen product={LISTED} openedPlatformCode="MERCARI" />
  )),
  sampleScene('sheet-edge', '出品の失敗（狭い画面）', () => (
    <Screen product={TROUBLED} openedPlatformCode="MERCARI" />
  )),
  sampleScene('sheet-login', 'ログイン待ち（狭い画面）', () => (
    <Screen product={TROUBLED} ports={ACCOUNT_QUESTION_PORTS} openedPlatformCode="RAKUMA" />
  )),
]);
