import { useState } from 'react';
import { ChoiceLineForm, type ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import {
  type SearchableChoice,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ChoiceSettingsActionStack } from '#screens/kit/choiceFields/ChoiceSettingsActionStack.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ChoiceLineList } from './ChoiceLineList.tsx';
import { SearchableChoiceList } from './SearchableChoiceList.tsx';

const STOCK_OFFERS: readonly ChoiceOffer[] = [
  {
    choiceName: 'restore',
    label: '在庫を 1 つ戻す',
    description: '取り下げたフリマに、もう一度出品します。',
  },
  { choiceName: 'keep', label: '在庫を戻さない', description: '商品は売り切れのままです。' },
  {
    choiceName: 'relist',
    label: '同じ内容で出品し直す',
    unavailableReason: '取引が終わるまで選べません。',
    unavailableErrorNumber: 'E-SCREEN-214',
  },
];

const PRICE_OFFERS: readonly ChoiceOffer[] = [
  { choiceName: 'lower', label: '安いほうにそろえる', effectText: '¥4,300' },
  { choiceName: 'higher', label: '高いほうにそろえる', effectText: '¥4,800' },
  {
    choiceName: 'base',
    label: '基準の価格から計算する',
    description: '手数料の分だけ、フリマごとに上げます。',
    effectText: '¥4,500 〜 ¥4,980',
  },
  {
    choiceName: 'auction',
    label: 'オークションの開始価格に合わせる',
    unavailableReason: 'オークションに出していません。',
  },
];

export const samples = declareScreenSamples('choice-lists', '選択肢の一覧', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中・選べない・見つからない', () => (
    <Columns>
      <List choicesState={{ kind: SearchableChoicesStateKind.READING }} />
      <List
        choicesState={{
          kind: SearchableChoicesStateKind.NOT_CHOOSABLE,
          tone: 'danger',
          notice: {
            text: 'ブランドの候補を読み込めませんでした。時間をおいてから、もう一度お試しください。',
            errorNumber: 'E-SCREEN-101',
          },
        }}
      />
      <SearchableChoiceList
        accessibleName="ブランドの候補"
        fieldLabel="ブランド"
        choicesState={choosable([])}
        chosenValue=""
        isDisabled={false}
        onChoose={() => {}}
        searchText=""
        onSearchTextChange={() => {}}
        leadingChoice={choiceOf('', 'ブランドなし')}
        unsearchedGuideText="ブランドの名前の一部を入力してください。"
      />
    </Columns>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '答えと選択', () => (
    <Columns>
      <ChoiceLineList
        groupLabel="売れたあとの在庫"
        offers={STOCK_OFFERS}
        choosing={{ form: ChoiceLineForm.DECIDES_ON_PRESS, onDecide: () => {} }}
      />
      <PriceChoice />
      <List choicesState={choosable(BRANDS)} chosenValue="3" />
      <List choicesState={choosable(SIZES)} chosenValue="m" />
    </Columns>
  )),
  sampleScene(StandardSampleScene.EDGE, '送信中・選べない・5,000 件', () => (
    <Columns>
      <ChoiceLineList
        groupLabel="送信中の答え"
        offers={STOCK_OFFERS}
        choosing={{ form: ChoiceLineForm.DECIDES_ON_PRESS, isSending: true, onDecide: () => {} }}
      />
      <List choicesState={choosable(EDGE_CHOICES)} chosenValue="long" />
      <List choicesState={choosable(MANY_BRANDS)} />
      <List choicesState={choosable(SIZES)} chosenValue="m" isDisabled />
    </Columns>
  )),
]);

function Columns({ children }: { readonly children: React.ReactNode }) {
  return <div className="grid items-start gap-6 @pane/screen:grid-cols-2">{children}</div>;
}

function PriceChoice() {
  const [chosenName, setChosenName] = useState<string | null>('base');
  const [fee, setFee] = useState('10');
  return (
    <ChoiceSettingsActionStack
      choice={
        <ChoiceLineList
          groupLabel="価格のそろえ方"
          offers={PRICE_OFFERS}
          choosing={{
            form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
            chosenChoiceName: chosenName,
            onChosenChange: setChosenName,
            renderChosenLineContent: (name) =>
              name === 'base' && (
                <TextField label="上げる割合（%）" value={fee} onChange={setFee} />
              ),
          }}
        />
      }
      settings={<p className="text-xs text-ink-faint">取引中の商品の価格は変わりません。</p>}
      action={
        <button type="button" className={cn(buttonPrimaryClass, buttonSizeClass.large)}>
          価格を変える
        </button>
      }
    />
  );
}

function List({
  choicesState,
  chosenValue: firstValue = null,
  isDisabled = false,
}: {
  readonly choicesState: React.ComponentProps<typeof SearchableChoiceList>['choicesState'];
  readonly chosenValue?: string | null;
  readonly isDisabled?: boolean;
}) {
  const [chosenValue, setChosenValue] = useState(firstValue);
  return (
    <SearchableChoiceList
      accessibleName="選択肢"
      fieldLabel="ブランド"
      choicesState={choicesState}
      chosenValue={chosenValue}
      isDisabled={isDisabled}
      onChoose={setChosenValue}
    />
  );
}

function choosable(choices: readonly SearchableChoice[]) {
  return { kind: SearchableChoicesStateKind.CHOOSABLE, choices } as const;
}

function choiceOf(
  choiceValue: string,
  label: string,
  more: Partial<SearchableChoice> = {},
): SearchableChoice {
  return { choiceValue, label, supplementText: null, groupLabel: null, ...more };
}

const SIZES = [
  choiceOf('s', 'S'),
  choiceOf('m', 'M'),
  choiceOf('l', 'L'),
  choiceOf('free', 'フリーサイズ'),
];

const BRANDS = [
  ['1', 'アトリエ風花', 'アトリエカザハナ・ATELIER KAZAHANA'],
  ['2', '北の工房', 'キタノコウボウ'],
  ['3', '三日月製靴', 'ミカヅキセイカ・MIKAZUKI SHOES'],
  ['4', '青葉帆布', 'アオバハンプ'],
  ['5', '山吹ニット', 'ヤマブキニット'],
  ['6', '灯台時計店', 'トウダイトケイテン'],
  ['7', '白樺デニム', 'シラカバデニム・SHIRAKABA'],
  ['8', '港町雑貨', 'ミナトマチザッカ'],
].map(([value = '', label = '', supplementText = '']) =>
  choiceOf(value, label, {
    supplementText,
    groupLabel: Number(value) <= 3 ? 'よく使う' : 'すべてのブランド',
  }),
);

const EDGE_CHOICES = [
  choiceOf(
    'long',
    'とても長い名前のブランドで、途中で切れずに句の切れ目で折り返して最後まで読めるもの',
    {
      supplementText: 'レディースファッション › アウター › コート › ロングコート',
      pictureUrl: '/not-there.jpg',
    },
  ),
  choiceOf('unchoosable', 'ダウンベスト', {
    supplementText: '選べるカテゴリにありません',
    isUnchoosable: true,
  }),
];

const MANY_BRANDS = Array.from({ length: 5000 }, (_, place) =>
  choiceOf(`${place}`, `ブランド ${place + 1}`, { supplementText: `BRAND ${place + 1}` }),
);
