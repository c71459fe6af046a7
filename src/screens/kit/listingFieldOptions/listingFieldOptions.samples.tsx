import { useState } from 'react';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import {
  type CategorySuggestionDisplay,
  CategorySuggestionDisplayKind,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  type ListingFieldOptionsDisplay,
  ListingFieldOptionsDisplayKind,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SampleLineItem, SampleListGround } from '#screens/kit/summaryLines/SampleListGround.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { CategoryChoiceField, CategorySearchChoice } from './CategoryChoiceField.tsx';
import {
  CategoryPickerField,
  CategoryPickerFieldOfPlatform,
  CategoryPickerLineContent,
} from './CategoryPickerField.tsx';
import { CategoryTreeChoice } from './CategoryTreeChoice.tsx';
import { ShippingMethodOptionsReading, ShippingMethodSelect } from './ShippingMethodSelect.tsx';
import type { ListingFieldOptionsPort } from './useListingFieldOptionsAnswer.ts';

const PATHS = [
  'レディース > ジャケット・アウター > テーラードジャケット',
  'レディース > ジャケット・アウター > チェスターコート',
  'レディース > ジャケット・アウター > ダウンベスト',
  'レディース > 靴 > ブーツ',
  'メンズ > ジャケット・アウター > チェスターコート',
  'メンズ > 靴 > ブーツ',
  'キッズ・ベビー > おもちゃ',
  'ハンドメイド・手芸 > 素材・材料 > 各種パーツ・留め具・金具 > アクセサリー用の小さなパーツ',
  'そのほか',
];
const CATEGORIES = PATHS.map((path, place) => ({
  categoryId: `${place + 1}`,
  categoryPath: path.split(' > '),
}));
const CHOOSABLE = {
  kind: ListingFieldOptionsDisplayKind.CHOOSABLE,
  options: CATEGORIES,
} as const;

const PORT: ListingFieldOptionsPort = {
  readCategoryOptions: async () => ({ kind: ServerAnswerKind.DONE, doneBody: CATEGORIES }),
  readShippingMethodOptions: async () => ({
    kind: ServerAnswerKind.DONE,
    doneBody: [
      { shippingMethod: 'light', shippingMethodName: 'らくらく便', shippingPayers: ['SELLER'] },
      {
        shippingMethod: 'post',
        shippingMethodName: '定形外郵便',
        shippingPayers: ['SELLER', 'BUYER'],
      },
    ],
  }),
};
const UNREACHED_PORT: ListingFieldOptionsPort = {
  readCategoryOptions: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
  readShippingMethodOptions: async () => ({ kind: ServerAnswerKind.DONE, doneBody: [] }),
};

const RECOMMENDED: CategorySuggestionDisplay = {
  kind: CategorySuggestionDisplayKind.CANDIDATES,
  candidates: [
    { categoryId: '2', label: '', fullPathText: null, isEntered: false },
    { categoryId: '88', label: 'コート > ロングコート', fullPathText: null, isEntered: false },
  ],
};

export const samples = declareScreenSamples('listing-field-options', 'カテゴリと配送方法', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中・読めない・選べない', () => (
    <div className="flex flex-col gap-6">
      <Fields>
        <CategoryField display={{ kind: ListingFieldOptionsDisplayKind.READING }} />
        <CategoryPickerFieldOfPlatform {...platformInputsOf(UNREACHED_PORT)} label="カテゴリ" />
        <ShippingMethod optionsPort={UNREACHED_PORT} />
        <Tree
          categoryId={null}
          suggestion={{
            kind: CategorySuggestionDisplayKind.SEARCHING,
            text: 'おすすめカテゴリを調べています…',
          }}
        />
      </Fields>
      <CategoryLines />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '欄と選択', () => (
    <div className="flex flex-col gap-6">
      <Fields>
        <CategoryField display={CHOOSABLE} />
        <CategoryPickerFieldOfPlatform {...platformInputsOf(PORT)} label="カテゴリ" />
        <ShippingMethod optionsPort={PORT} />
      </Fields>
      <Fields>
        <Tree categoryId="2" suggestion={RECOMMENDED} />
        <CategoryChoiceField {...platformInputsOf(PORT)} isDisabled={false} />
      </Fields>
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い階層・選択肢にない値・変えられない', () => (
    <div className="flex flex-col gap-6">
      <Fields>
        <CategoryField display={CHOOSABLE} categoryId="8" />
        <CategoryField display={CHOOSABLE} categoryId="88" />
        <Tree categoryId="8" isDisabled />
        <CategorySearchChoice
          categoryOptions={CATEGORIES}
          categoryId="88"
          isDisabled
          onChoose={() => {}}
        />
      </Fields>
      <CategoryLines categoryId="8" />
    </div>
  )),
]);

function Fields({ children }: { readonly children: React.ReactNode }) {
  return (
    <div className={`${surfaceClass} grid items-start gap-4 p-4 @pane/screen:grid-cols-3`}>
      {children}
    </div>
  );
}

function platformInputsOf(optionsPort: ListingFieldOptionsPort) {
  return {
    optionsPort,
    platformCode: 'RAKUMA',
    platformName: 'ラクマ',
    categoryId: '5',
    onChoose: () => {},
  };
}

const NO_SUGGESTION = {
  categorySuggestion: { kind: CategorySuggestionDisplayKind.HIDDEN },
  categoryInferenceKind: null,
} as const;

function CategoryField({
  display,
  categoryId: firstId = null,
}: {
  readonly display: ListingFieldOptionsDisplay<(typeof CATEGORIES)[number]>;
  readonly categoryId?: string | null;
}) {
  const [categoryId, setCategoryId] = useState(firstId);
  return (
    <CategoryPickerField
      label="カテゴリ"
      platformName="メルカリ"
      categoryOptionsDisplay={display}
      categoryId={categoryId}
      onChoose={setCategoryId}
      {...NO_SUGGESTION}
    />
  );
}

function CategoryLines({ categoryId = null }: { readonly categoryId?: string | null }) {
  return (
    <SampleListGround frame={SummaryListFrame.FLUSH}>
      <SummaryLineList listLabel="カテゴリ" frame={SummaryListFrame.FLUSH}>
        {[
          CHOOSABLE,
          {
            kind: ListingFieldOptionsDisplayKind.NOT_CHOOSABLE,
            notice: {
              text: '選んだフリマでは、カテゴリを一括で設定できません。',
              errorNumber: 'E-SCREEN-791',
            },
          } as const,
        ].map((display) => (
          <SampleLineItem key={display.kind}>
            <CategoryPickerLineContent
              label="カテゴリ"
              platformName="メルカリ"
              categoryOptionsDisplay={display}
              categoryId={categoryId}
              onChoose={() => {}}
              note="商品ごとに変えられます。"
              {...NO_SUGGESTION}
            />
          </SampleLineItem>
        ))}
      </SummaryLineList>
    </SampleListGround>
  );
}

function Tree({
  categoryId: firstId,
  suggestion = NO_SUGGESTION.categorySuggestion,
  isDisabled = false,
}: {
  readonly categoryId: string | null;
  readonly suggestion?: CategorySuggestionDisplay;
  readonly isDisabled?: boolean;
}) {
  const [categoryId, setCategoryId] = useState(firstId);
  return (
    <CategoryTreeChoice
      accessibleName="メルカリのカテゴリ"
      categoryOptions={CATEGORIES}
      categoryId={categoryId}
      categorySuggestion={suggestion}
      categoryInferenceKind={CategoryInferenceKind.IMAGE}
      isDisabled={isDisabled}
      onChoose={setCategoryId}
    />
  );
}

function ShippingMethod({ optionsPort }: { readonly optionsPort: ListingFieldOptionsPort }) {
  const [method, setMethod] = useState<string | null>(null);
  return (
    <ShippingMethodOptionsReading
      platformCode="RAKUMA"
      platformName="ラクマ"
      optionsPort={optionsPort}
    >
      {(options) => (
        <ShippingMethodSelect
          shippingMethodOptions={options}
          shippingMethod={method}
          onChoose={setMethod}
        />
      )}
    </ShippingMethodOptionsReading>
  );
}
