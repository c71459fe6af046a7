import { useState } from 'react';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
  PlatformAccountQuestion,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { ListingFieldChoiceState } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  ContentItem,
  ListingTaskState,
  PageStopCause,
  PlatformAccountReleaseCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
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
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { orderPlatformSections } from '../facts/platformCardDisplay.ts';
import { SellerSettingsReadingProvider } from '../fields/SellerSettingsReadingProvider.tsx';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { sampleSellerSettingsWith } from '../prices/samplePricedProduct.ts';
import { ListingSettingEditPanel } from './ListingSettingEditPanel.tsx';
import { PlatformSettingsTable } from './PlatformSettingsTable.tsx';
import {
  SAMPLE_PLATFORMS,
  samplePageOf,
  samplePlatformProductOf,
  sampleTaskOf,
} from './samplePlatformProduct.ts';

const PLATFORM_CODES = SAMPLE_PLATFORMS.map(({ platformCode }) => platformCode);
const NOT_REACHED = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;

function answered<Body>(doneBody: Body) {
  return async () => ({ kind: ServerAnswerKind.DONE, doneBody }) as const;
}

const PORTS: ListingScreenPorts = {
  serverPort: createScriptedScreenPort<ListingScreenServerPort>({
    editListingFields: answered(null),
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
    ]),
    readShippingMethodOptions: answered([
      { shippingMethod: 'easy', shippingMethodName: 'らくらく便', shippingPayers: ['SELLER'] },
    ]),
  },
  listingFieldChoicesPort: {
    readListingFieldChoices: answered(
      ['ship_class', 'size', 'brand'].map((fieldName) => ({
        fieldName,
        choiceState: ListingFieldChoiceState.CHOOSABLE,
        dependsOnFieldName: null,
        choices: ['10', '11', '12'].map((name) => ({
          listingFieldValue: name,
          name,
          groupName: null,
          shippingPayers: null,
        })),
        platformAppOnlyChoices: [],
      })),
    ),
  },
  listingTaskScheduleServerPort: {
    cancelListingTask: NOT_REACHED,
    rescheduleListingTask: NOT_REACHED,
  },
  warningConsentServerPort: { withdrawWarningConsent: NOT_REACHED },
  failureRetryServerPort: { retryOneFailure: NOT_REACHED },
  publicPageOpener: { openPublicPage: () => {} },
  clock: { now: () => new Date('2026-03-01T00:00:00Z') },
};

const FIELDS = { category_id: '1', ship_method: 'easy', delivery_method: 'easy', size: '10' };

function DetailedSettings({ product }: { readonly product: ProductDetail }) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  const [listingSetting] = product.listingSettings;
  return (
    listingSetting && (
      <div className={cn(surfaceClass, 'p-4')}>
        <ListingSettingEditPanel
          ports={PORTS}
          product={product}
          readingNumber={1}
          account={account}
          displayName="メルカリ"
          listingSetting={listingSetting}
        />
      </div>
    )
  );
}

function Table({
  product,
  ports = PORTS,
}: {
  readonly product: ProductDetail;
  readonly ports?: ListingScreenPorts;
}) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={SAMPLE_PLATFORMS}>
      <SellerSettingsReadingProvider
        sellerSettingsPort={{ readSellerSettings: answered(sampleSellerSettingsWith({})) }}
      >
        <PlatformSettingsTable
          ports={ports}
          product={product}
          readingNumber={1}
          account={account}
          onChanged={async () => {}}
          onProductReread={async () => {}}
          placements={orderPlatformSections(product.platformListingStates, PLATFORM_CODES)}
          listingPlatformCodes={PLATFORM_CODES}
        />
      </SellerSettingsReadingProvider>
    </DeclaredPlatformNamesProvider>
  );
}

const DRAFT = samplePlatformProductOf({ MERCARI: {}, RAKUMA: {} });

const LISTED = samplePlatformProductOf(
  {
    MERCARI: {
      listingFields: FIELDS,
      listingPages: [
        samplePageOf({
          itemsNotReflectedOnOpenPage: [ContentItem.TITLE, ContentItem.IMAGES],
          listedVariations: [],
        }),
      ],
      listingSwitches: [{}, { platformPrice: 5200 }],
      titleOverride: '【美品】デニムジャケット',
      selectedProductImageIds: [3],
      warningConsent: { warningKindCode: '911' },
    },
    RAKUMA: {
      listingFields: FIELDS,
      listingSwitches: [{ listingTask: sampleTaskOf(ListingTaskState.WAITING) }],
    },
    YAHOO_AUCTION: { listingSwitches: [{ isOn: false }, { isOn: false }] },
  },
  ['インディゴブルー・Mサイズ', '黒'],
);

const FAILED: ProductDetail = {
  ...samplePlatformProductOf({
    MERCARI: {
      listingSwitches: [
        {
          listingTask: sampleTaskOf(ListingTaskState.FAILED, {
            failureErrorNumber: 'E-ADAPTER-999',
          }),
        },
      ],
      listingPages: [
        samplePageOf({ state: PageState.ENDED, stopCause: PageStopCause.TRADE_CANCELLED }),
      ],
    },
    RAKUMA: {
      releaseCause: PlatformAccountReleaseCause.TAKEN_OVER,
      listingPages: [samplePageOf({ isUnregisteredAccountPage: true })],
    },
  }),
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

const TAKEOVER_QUESTION = {
  question: PlatformAccountQuestion.TAKEOVER,
  askedAccount: { externalAccountId: 'a', displayName: '青い古着屋' },
};

const RELOGIN_REQUEST = { inUseDisplayName: '古着の店' };

const ACCOUNT_QUESTION_PORTS: ListingScreenPorts = {
  ...PORTS,
  loggedInAccountPort: {
    ...NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
    readAccountQuestion: (code) => (code === 'YAHOO_FURIMA' ? TAKEOVER_QUESTION : null),
    readReloginRequest: (code) => (code === 'MERCARI' ? RELOGIN_REQUEST : null),
  },
};

export const samples = declareScreenSamples('product-platforms', 'フリマごとの設定', [
  sampleScene(StandardSampleScene.EMPTY, '要設定のある下書き', () => <Table product={DRAFT} />),
  sampleScene(StandardSampleScene.TYPICAL, '出品中・種類が 2 つ', () => <Table product={LISTED} />),
  sampleScene(StandardSampleScene.EDGE, '出品の失敗と、アカウントの問い', () => (
    <Table product={FAILED} ports={ACCOUNT_QUESTION_PORTS} />
  )),
  sampleScene('detailed-settings', '詳しい設定', () => <DetailedSettings product={LISTED} />),
]);
