import { useState } from 'react';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import { CategoryInferenceDecisionReason } from '#screens/catalogue/categories/categorySuggestion.ts';
import { ListingFieldChoiceState } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import { ListingFieldSource } from '#screens/catalogue/product/listingStateEnums.ts';
import { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { CategoryAttributeFieldsSection } from './CategoryAttributeFieldsSection.tsx';
import { ListingFieldReflectionLines } from './ListingFieldReflectionLines.tsx';
import { ListingFieldsSection } from './ListingFieldsSection.tsx';
import { ReflectionLineKind } from './listingFieldReflection.ts';

const BRANDS = [
  { listingFieldValue: '11', name: '青い帽子店', supplementText: 'アオイボウシテン' },
  { listingFieldValue: '12', name: '青山の靴', supplementText: null },
];

function answered<Body>(doneBody: Body) {
  return async () => ({ kind: ServerAnswerKind.DONE, doneBody }) as const;
}

const fieldOf = (
  fieldName: string,
  choiceState: ListingFieldChoiceState,
  names: readonly string[] = [],
  dependsOnFieldName: string | null = null,
) => ({
  fieldName,
  choiceState,
  dependsOnFieldName,
  choices: names.map((name) => ({
    listingFieldValue: name,
    name,
    groupName: null,
    shippingPayers: null,
  })),
  platformAppOnlyChoices: [],
});

const { CHOOSABLE, SEARCHED, WAITING_FOR_FIELD } = ListingFieldChoiceState;

const detailOf = (attributeName: string, isRequired: boolean, choiceNames: readonly string[]) => ({
  attributeId: attributeName,
  attributeName,
  attributeUnit: null,
  isMultipleChoice: !isRequired,
  isRequired,
  choices: choiceNames.map((choiceName) => ({ choiceId: choiceName, choiceName })),
});

const optionalPorts: Partial<ListingScreenPorts> = {
  listingFieldOptionsPort: {
    readCategoryOptions: answered([
      { categoryId: '1', categoryPath: ['メンズ', 'ジャケット・アウター', 'デニムジャケット'] },
      { categoryId: '2', categoryPath: ['メンズ', 'ジャケット・アウター', 'ブルゾン'] },
    ]),
    readShippingMethodOptions: answered([
      { shippingMethod: 'easy', shippingMethodName: 'らくらく便', shippingPayers: ['SELLER'] },
      { shippingMethod: 'post', shippingMethodName: 'ゆうメール', shippingPayers: ['BUYER'] },
    ]),
  },
  listingFieldChoicesPort: {
    readListingFieldChoices: async (_platformCode, { category_id: category }) =>
      answered([
        fieldOf(
          'size',
          category ? CHOOSABLE : WAITING_FOR_FIELD,
          ['S', 'M', 'L', 'XL'],
          'category_id',
        ),
        fieldOf('brand', SEARCHED),
        fieldOf('period_days', CHOOSABLE, ['3', '7']),
        fieldOf('closing_time', CHOOSABLE, ['20', '22']),
        fieldOf('item_size', CHOOSABLE, ['60サイズ', '80サイズ']),
      ])(),
  },
  listingFieldCandidatesPort: {
    searchListingFieldCandidates: async ({ searchText, chosenValue }) =>
      answered({
        matchingCount: 1,
        candidates: BRANDS.filter((brand) => brand.name.includes(searchText)),
        chosenCandidate: BRANDS.find((brand) => brand.listingFieldValue === chosenValue) ?? null,
      })(),
  },
  listingFieldReflectionPort: {
    readFieldReflection: async (_, fieldName) =>
      answered({ fieldName, sourceName: 'M', targetReflections: [] })(),
  },
  categoryAttributeFieldsPort: {
    readCategoryAttributeFields: answered({
      listingFieldForm: CategoryAttributeListingFieldForm.ATTRIBUTE_SELECTIONS,
      categoryAttributeFields: [
        detailOf('色', true, ['青', '白']),
        detailOf('柄', false, ['無地', '花柄', '水玉', 'ボーダー', 'チェック', '迷彩', '星', '鳥']),
      ],
    }),
  },
};

type MarketplaceInputs = {
  readonly platformCode: string;
  readonly displayName: string;
  readonly firstValues?: ListingFieldValues;
  readonly sellerDefaults?: ListingFieldValues;
  readonly isInOpenedLine?: boolean;
  readonly isOnSale?: boolean;
};

/** With a server of its own that takes every change. */
function Marketplace({
  platformCode,
  displayName,
  firstValues = {},
  sellerDefaults = {},
  isInOpenedLine = false,
  isOnSale = false,
}: MarketplaceInputs) {
  const [{ account, reading, ports }] = useState(() => {
    let stored = firstValues;
    const serverPort = createScriptedScreenPort<ListingScreenServerPort>({
      editListingFields: async (_listingSettingId, fieldValues) => {
        stored = { ...stored, ...fieldValues };
        return answered(null)();
      },
      readProduct: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
    });
    return {
      account: new SavingAccount({ tellUnsaved: () => {} }),
      reading: new RecordReading(async () => ({ isRead: true, record: stored })),
      ports: {
        serverPort,
        clock: { now: () => new Date('2026-06-02T08:30:00+09:00') },
        ...optionalPorts,
      },
    };
  });
  const { record, readingNumber } = useRecordReading(reading, account);
  if (!record) return null;
  const frame = isInOpenedLine ? SummaryListFrame.PANEL : undefined;
  const common = {
    ports,
    platformCode,
    displayName,
    account,
    readingNumber,
    listingSetting: {
      listingSettingId: 12,
      listingFields: record,
      listingFieldsToSend: Object.entries(sellerDefaults).map(([fieldName, effectiveValue]) => ({
        fieldName,
        effectiveValue,
        source: ListingFieldSource.SELLER_DEFAULT,
      })),
      listingPages: isOnSale ? [{ state: PageState.OPEN }] : [],
      shippingSettings: null,
      categoryInference: {
        categoryInferenceKind: CategoryInferenceKind.IMAGE,
        categoryInferenceDecisionReason: CategoryInferenceDecisionReason.NOT_INFERRED_YET,
        inferredCategories: [],
        resolvedCategories: [],
        isWaitingForLogin: false,
      },
    },
  };
  return (
    <section aria-label={displayName} className="flex max-w-3xl flex-col gap-3">
      <ListingFieldsSection {...common} isProductActive fieldListFrame={frame} />
      <CategoryAttributeFieldsSection
        {...common}
        product={{ productId: 7 }}
        lineListFrame={frame}
      />
    </section>
  );
}

export const samples = declareScreenSamples('product-listing-fields', 'フリマの出品項目', [
  sampleScene(StandardSampleScene.EMPTY, '未設定', () => (
    <Marketplace platformCode="RAKUMA" displayName="ラクマ" isInOpenedLine />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '選んだ値と既定', () => (
    <div className="flex flex-col gap-6">
      <Marketplace
        platformCode="MERCARI"
        displayName="メルカリ"
        isInOpenedLine
        firstValues={{ category_id: '1', size: 'M', brand: '11' }}
        sellerDefaults={{ ship_method: 'easy' }}
      />
      <ListingFieldReflectionLines
        lines={[
          { kind: ReflectionLineKind.SET, text: 'ラクマのサイズに「M」を設定しました。' },
          {
            kind: ReflectionLineKind.NOT_SET,
            text: 'Yahoo!フリマに同じブランドが見つからないため、設定しませんでした。Yahoo!フリマのブランドの欄で選んでください。',
          },
        ]}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '出品中・長い項目名・選べない値', () => (
    <Marketplace
      platformCode="YAHOO_AUCTION"
      displayName="Yahoo!オークション"
      isOnSale
      firstValues={{ category_id: '99', closing_ymd: '2026-06-30', ship_name: '店頭で渡す' }}
    />
  )),
]);
