import { AttentionAnswerWindow } from '#screens/attentions/AttentionAnswerWindow.tsx';
import { attentionQuestionOf } from '#screens/attentions/attentionQuestions.ts';
import { BundleRequestAnswerWindow } from '#screens/attentions/BundleRequestAnswerWindow.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  NeedsSettingKind,
  NeedsSettingReason,
  NeedsSettingSubjectKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import { BundleRequestQuestionKind } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  CancellationQuestionKind,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import type { BundleRequestAnswerServerPort } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import { ProductAttentionSection } from './ProductAttentionSection.tsx';
import { ProductNeedsSettingSection } from './ProductNeedsSettingSection.tsx';

const DECLARED_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
];

const COAT = {
  productId: 2,
  name: 'デニムジャケット M',
  state: ProductState.ACTIVE,
  images: [],
  listingSettings: [
    { platformCode: 'MERCARI', platformAccountId: 1, listingPages: [{}], listingSwitches: [] },
    {
      platformCode: 'RAKUMA',
      platformAccountId: 2,
      listingPages: [],
      listingSwitches: [{ listingSwitchId: 5, listingTask: null }],
    },
  ],
} as unknown as ProductDetail; // no more is shown

const ATTENTION: Attention = {
  kind: AttentionKind.WARNING_REPLY_AWAITED,
  serverKindText: '',
  subjectKind: AttentionSubjectKind.LISTING_TASK,
  subjectId: 1,
  platformAccountId: 1,
  warningContentHash: null,
  isFailureRetryable: false,
  listingWarning: {
    content: {
      errors: [{ message: '商品名に、ほかのブランドの名前が含まれている可能性があります。' }],
    },
  },
};

const COAT_VARIATION = {
  variationId: 1,
  productName: 'デニムジャケット',
  variationName: 'M',
  stock: 0,
};

const CANCELLATION: CancellationQuestion = {
  questionKind: CancellationQuestionKind.ASK_WHETHER_TO_RETURN_STOCK,
  cancelledQuantity: 1,
  soldVariation: COAT_VARIATION,
  isSoldVariationDeleted: false,
  isBundleVariation: false,
  returnDestinations: [],
  componentReturnQuestions: [],
  listingSwitchChoices: DECLARED_PLATFORMS.map(({ platformCode }, index) => ({
    listingSwitchId: index,
    variation: COAT_VARIATION,
    platformAccountId: index,
    platformCode,
  })),
};

const notReached = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;
const ports = {
  attentionAnswerServerPort: {
    answerListingTaskWarning: notReached,
    answerStockReturn: notReached,
  } as unknown as AttentionAnswerServerPort, // no more is called
  failureRetryServerPort: { retryOneFailure: notReached },
  bundleRequestAnswerServerPort: {
    readBundleRequestQuestion: async () => ({
      kind: ServerAnswerKind.DONE,
      doneBody: {
        bundleRequestId: 1,
        platformAccountId: 1,
        suggestedPrice: 12800,
        requestOutcome: null,
        acceptTaskState: null,
        requestedListings: ['デニムジャケット', 'リネンシャツ'].map((productName, index) => ({
          externalItemId: `m${index}`,
          productId: index,
          productName,
          variationId: index,
          variationName: index === 0 ? 'M' : null,
        })),
        candidateListings: [{ externalItemId: 'm90123456789', price: 12800 }],
      },
    }),
  } as unknown as BundleRequestAnswerServerPort, // no more is called
};

const account = new SavingAccount({ tellUnsaved: () => {} });

function Bands({ product }: { readonly product: ProductDetail }) {
  return (
    <div className="flex flex-col gap-4">
      <ProductAttentionSection
        product={product}
        account={account}
        onScrollToFocus={() => {}}
        answerPorts={ports}
      />
      <ProductNeedsSettingSection product={product} onScrollToFocus={() => {}} />
    </div>
  );
}

function AnswerWindow({ attention }: { readonly attention: Attention }) {
  const question = attentionQuestionOf(attention, 'MERCARI');
  return (
    <AttentionAnswerWindow
      isOpen
      product={COAT}
      questions={question ? [question] : []}
      platformName="メルカリ"
      ports={ports}
      onAnswered={() => {}}
      noticeBeforeSending={async () => null}
      onClose={() => {}}
    />
  );
}

const scene = (name: string, title: string, draw: () => React.ReactNode) =>
  sampleScene(name, title, () => (
    <DeclaredPlatformNamesProvider declaredPlatforms={DECLARED_PLATFORMS}>
      {draw()}
    </DeclaredPlatformNamesProvider>
  ));

export const samples = declareScreenSamples('product-attentions', '商品の要対応', [
  scene(StandardSampleScene.EMPTY, 'もう無い問い', () => (
    <AnswerWindow attention={{ ...ATTENTION, kind: null }} />
  )),
  scene(StandardSampleScene.TYPICAL, '警告の返事と、要設定', () => (
    <Bands
      product={{
        ...COAT,
        attentions: [ATTENTION],
        needsSettings: [
          {
            kind: NeedsSettingKind.UNLISTED_CONTENT_NOT_SENDABLE,
            serverKindText: '',
            subjectKind: NeedsSettingSubjectKind.LISTING_SWITCH,
            subjectId: 5,
            reasons: [NeedsSettingReason.PRODUCT_NAME_EMPTY],
            serverReasonTexts: [''],
          },
        ],
      }}
    />
  )),
  scene(StandardSampleScene.EDGE, 'いくつもの要対応', () => (
    <Bands
      product={{
        ...COAT,
        attentions: [
          {
            ...ATTENTION,
            kind: AttentionKind.LISTING_FAILED,
            isFailureRetryable: true,
            platformAccountId: 2,
          },
          ATTENTION,
          { ...ATTENTION, subjectId: 2 },
        ],
      }}
    />
  )),
  scene('warning', '出品前の警告', () => <AnswerWindow attention={ATTENTION} />),
  scene('cancellation', 'キャンセルされた取引', () => (
    <AnswerWindow
      attention={{
        ...ATTENTION,
        kind: AttentionKind.SALE_CANCELLATION_REPLY_AWAITED,
        subjectKind: AttentionSubjectKind.SALE_CANCELLATION,
        cancellationQuestion: CANCELLATION,
      }}
    />
  )),
  scene('bundle', 'まとめ依頼', () => (
    <BundleRequestAnswerWindow
      isOpen
      openings={[
        {
          questionIdentity: '1',
          questionKind: BundleRequestQuestionKind.REPLY_AWAITED,
          bundleRequestId: 1,
          platformAccountId: 1,
        },
      ]}
      platformName="メルカリ"
      ports={ports}
      onAnswered={() => {}}
      onClose={() => {}}
    />
  )),
]);
