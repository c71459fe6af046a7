import { useState } from 'react';
import { AiGenerationState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { OVERVIEW_PLACE_CLASS } from '#screens/kit/photos/overviewClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductSectionPlacement } from '../ports/productSectionProps.ts';
import { AiGenerationChoiceField } from './AiGenerationChoiceField.tsx';
import { AiGenerationStatusLines } from './AiGenerationStatusLines.tsx';
import { photoUploadGenerationNoticesOf } from './aiGeneration.ts';
import {
  ContentTemplateChoiceLine,
  ContentTemplateChooserBesideName,
} from './ContentTemplateChooser.tsx';
import { ProductContentEditingProvider } from './ProductContentEditingProvider.tsx';
import { ProductContentSection } from './ProductContentSection.tsx';
import { TitleShorteningNoticeLines } from './TitleShorteningNoticeLines.tsx';

const contentTemplates = [
  { contentTemplateId: 1, name: '古着', isDefault: false },
  { contentTemplateId: 2, name: '即購入できます', isDefault: true },
].map((template) => ({
  ...template,
  titleFormat: null,
  descriptionPrefix: '',
  descriptionSuffix: '',
}));

function variationOf(variationId: number, name: string | null) {
  return {
    variationId,
    name,
    stock: 1,
    skuCode: name && `DJ-${name}`,
    janCode: null,
    titleOverride: null,
    descriptionOverride: null,
    titleUsedWithoutOverride: 'デニムジャケット',
    descriptionUsedWithoutOverride: '',
  };
}

const product = {
  productId: 1,
  name: 'デニムジャケット M',
  description: '数回着ました。目立つ汚れはありません。\n肩幅 42 cm、着丈 60 cm。',
  state: ProductState.ACTIVE,
  variations: [variationOf(1, null)],
  listingSettings: [],
  detailPlatforms: [],
} as unknown as ProductDetail; // no more is shown

const longName = 'デニムジャケット 1990年代 ヴィンテージ ブルー メンズ M 美品 送料無料 希少 大きめ';
const shortenedProduct = {
  ...product,
  name: longName,
  variations: [variationOf(1, 'M'), variationOf(2, 'L')],
  listingSettings: [
    {
      platformCode: 'RAKUMA',
      releaseCause: null,
      listingPages: [{}],
      listingSwitches: [{ isTitleShortened: true, titleToSend: longName.slice(0, 40) }],
    } as unknown as ListingSetting,
  ],
  detailPlatforms: [
    { platformCode: 'RAKUMA', platformName: 'ラクマ', isSelected: true, maxTitleLength: 40 },
  ],
} as unknown as ProductDetail; // no more is shown

function Content({
  shownProduct,
  isInOverview = false,
}: {
  readonly shownProduct: ProductDetail;
  readonly isInOverview?: boolean;
}) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  const saving: Partial<ProductDetailServerPort> = {
    editProductContent: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
  };
  const inputs: Parameters<typeof ProductContentSection>[0] = {
    ports: {
      productDetailServerPort: saving as ProductDetailServerPort, // nothing else is called
      aiGenerationServerPort: {
        generateProductContent: async () => ({
          kind: ServerAnswerKind.DONE,
          doneBody: { generationOutcome: AiGenerationOutcome.FAILED, failureErrorNumber: null },
        }),
      },
      contentTemplateServerPort: {
        readContentTemplates: async () => ({
          kind: ServerAnswerKind.DONE,
          doneBody: contentTemplates,
        }),
      },
    },
    product: shownProduct,
    readingNumber: 1,
    account,
    onChanged: async () => {},
  };
  const fieldsAfterName = <TitleShorteningNoticeLines product={shownProduct} />;
  return isInOverview ? (
    <ProductContentEditingProvider {...inputs}>
      <div className={OVERVIEW_PLACE_CLASS}>
        <ProductContentSection
          {...inputs}
          placement={ProductSectionPlacement.PRODUCT_OVERVIEW}
          fieldsAfterName={fieldsAfterName}
        />
      </div>
    </ProductContentEditingProvider>
  ) : (
    <ProductContentSection
      {...inputs}
      fieldsAfterName={fieldsAfterName}
      destinations={{ onList: () => {}, onBackToList: () => {} }}
    />
  );
}

function CreationChoices() {
  const [isChosen, setIsChosen] = useState(true);
  const [templateId, setTemplateId] = useState<number | null>(2);
  const chooser = {
    contentTemplates,
    chosenContentTemplateId: templateId,
    isDisabled: false,
    onChoose: setTemplateId,
  };
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-4">
        <ContentTemplateChooserBesideName {...chooser} />
        <AiGenerationChoiceField isChosen={isChosen} isDisabled={false} onChoose={setIsChosen} />
      </div>
      <ContentTemplateChoiceLine {...chooser} className="rounded-lg border border-line bg-white" />
      <AiGenerationStatusLines
        progress={{ generatedCount: 3, productCount: 12 }}
        notices={photoUploadGenerationNoticesOf([{ kind: ServerAnswerKind.NOT_REACHED }])}
      />
    </div>
  );
}

export const samples = declareScreenSamples('product-content', '商品の内容', [
  sampleScene(StandardSampleScene.EMPTY, 'AI が作っている下書き', () => (
    <Content
      shownProduct={{
        ...product,
        name: '',
        description: '',
        aiGenerationState: AiGenerationState.RUNNING,
      }}
    />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '下書き', () => <Content shownProduct={product} />),
  sampleScene(StandardSampleScene.EDGE, 'フリマの上限を超えた出品中の商品', () => (
    <Content shownProduct={shortenedProduct} />
  )),
  sampleScene('overview', '商品の画面の先頭', () => (
    <Content shownProduct={shortenedProduct} isInOverview />
  )),
  sampleScene('creation', '写真からの作り方', () => <CreationChoices />),
]);
