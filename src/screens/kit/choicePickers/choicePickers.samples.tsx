import { useEffect, useRef, useState } from 'react';
import {
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { SettingChoiceField } from '#screens/catalogue/choices/settingChoiceField.ts';
import {
  SettingValueOrigin,
  settingChoiceLabelOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SampleLineItem, SampleListGround } from '#screens/kit/summaryLines/SampleListGround.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { ChoiceSelectField } from './ChoiceSelectField.tsx';
import { SearchableChoiceField } from './SearchableChoiceField.tsx';
import {
  UNPRESSABLE_LINE_FIELD_WIDTH_CLASS,
  UnpressableLineContent,
} from './UnpressableLineContent.tsx';

export const samples = declareScreenSamples('choice-pickers', '選ぶ欄', [
  sampleScene(StandardSampleScene.EMPTY, '未選択・読み込み中・選べない', () => (
    <Fields>
      <PrefectureField chosenValue={null} isRequiredMissing />
      <PrefectureField
        chosenValue="13"
        choicesState={{ kind: SearchableChoicesStateKind.READING }}
      />
      <PrefectureField
        chosenValue="13"
        choicesState={{
          kind: SearchableChoicesStateKind.NOT_CHOOSABLE,
          tone: 'warning',
          notice: { text: '選んだフリマでは、地域を選べません。', errorNumber: 'E-SCREEN-791' },
        }}
      />
    </Fields>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '3 つの枠の設定', () => (
    <div className="flex flex-col gap-6">
      {Object.values(SummaryListFrame).map((frame) => (
        <SampleListGround key={frame} frame={frame}>
          <Settings frame={frame} />
        </SampleListGround>
      ))}
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '開いた欄・選択肢にない値', () => (
    <div className="flex flex-col gap-6">
      <Fields>
        <OpenedAtStart>
          <PrefectureField chosenValue="27" />
        </OpenedAtStart>
        <PrefectureField chosenValue="99" />
        <PrefectureField chosenValue="13" isUndecided />
      </Fields>
      {Object.values(SummaryListFrame).map((frame) => (
        <SampleListGround key={frame} frame={frame}>
          <SummaryLineList listLabel={`選択肢にない値 ${frame}`} frame={frame}>
            <RoundingLine selectedValue={7} />
            <RoundingLine selectedValue={10} isUndecided />
            <RoundingLine selectedValue={10} isDisabled />
          </SummaryLineList>
        </SampleListGround>
      ))}
    </div>
  )),
]);

function Fields({ children }: { readonly children: React.ReactNode }) {
  return (
    <div className={`${surfaceClass} grid gap-4 p-4 @pane/screen:grid-cols-3`}>{children}</div>
  );
}

function OpenedAtStart({ children }: { readonly children: React.ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => place.current?.querySelector('button')?.click(), []);
  return <div ref={place}>{children}</div>;
}

const PREFECTURES: SearchableChoicesState = {
  kind: SearchableChoicesStateKind.CHOOSABLE,
  choices: (
    [
      ['01', '北海道', '北海道・東北'],
      ['02', '青森県', '北海道・東北'],
      ['04', '宮城県', '北海道・東北'],
      ['11', '埼玉県', '関東'],
      ['12', '千葉県', '関東'],
      ['13', '東京都', '関東'],
      ['14', '神奈川県', '関東'],
      ['23', '愛知県', '中部'],
      ['27', '大阪府', '近畿'],
      ['40', '福岡県', '九州・沖縄'],
    ] as const
  ).map(([choiceValue, label, groupLabel]) => ({
    choiceValue,
    label,
    groupLabel,
    supplementText: null,
  })),
};

function PrefectureField({
  chosenValue: firstValue,
  choicesState = PREFECTURES,
  ...flags
}: {
  readonly chosenValue: string | null;
  readonly choicesState?: SearchableChoicesState;
  readonly isRequiredMissing?: boolean;
  readonly isUndecided?: boolean;
}) {
  const [chosenValue, setChosenValue] = useState(firstValue);
  return (
    <SearchableChoiceField
      label="発送元の地域"
      accessibleName="発送元の地域"
      fieldLabel="地域"
      choicesState={choicesState}
      chosenValue={chosenValue}
      onChoose={setChosenValue}
      {...flags}
    />
  );
}

function Settings({ frame }: { readonly frame: SummaryListFrame }) {
  const [days, setDays] = useState('default');
  const [memo, setMemo] = useState('');
  return (
    <SummaryLineList listLabel={`出品の設定 ${frame}`} frame={frame}>
      <ChoiceSelectField
        label="発送までの日数"
        field={{ ...SHIPPING_DAYS, selectedValue: days }}
        onChoose={setDays}
      />
      <RoundingLine selectedValue={10} />
      <SampleLineItem>
        <UnpressableLineContent label="管理用のメモ" note="フリマには出ません。">
          <div className={UNPRESSABLE_LINE_FIELD_WIDTH_CLASS}>
            <Input
              aria-label="管理用のメモ"
              value={memo}
              onChange={({ target }) => setMemo(target.value)}
            />
          </div>
        </UnpressableLineContent>
      </SampleLineItem>
    </SummaryLineList>
  );
}

const SHIPPING_DAYS: SettingChoiceField<string> = {
  selectedValue: 'default',
  choices: [
    {
      settingValue: 'default',
      ...settingChoiceLabelOf({
        valueText: '支払い後、2〜3 日で発送',
        origin: SettingValueOrigin.SELLER_DEFAULTS,
      }),
    },
    { settingValue: '1', label: '支払い後、1〜2 日で発送' },
    { settingValue: '4', label: '支払い後、4〜7 日で発送' },
  ],
};

function RoundingLine({
  selectedValue: firstValue,
  ...flags
}: {
  readonly selectedValue: number;
  readonly isUndecided?: boolean;
  readonly isDisabled?: boolean;
}) {
  const [selectedValue, setSelectedValue] = useState(firstValue);
  return (
    <ChoiceSelectField
      label="価格の端数"
      field={{
        selectedValue,
        choices: [1, 10, 100].map((yen) => ({
          settingValue: yen,
          label: `${yen} 円単位にそろえる`,
        })),
      }}
      onChoose={setSelectedValue}
      {...flags}
    />
  );
}
