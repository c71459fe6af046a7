import { StoreIcon } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import {
  SettingValueOrigin,
  type SettingValueTextPart,
  SettingValueTextPartTone,
  settingValuePartsOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { CandidateButtons, CandidateTextField } from './CandidateButtons.tsx';
import { NewChoiceRegistrationLine } from './NewChoiceRegistrationLine.tsx';
import { PulldownChoiceButton } from './PulldownChoiceButton.tsx';
import { SegmentedChoice } from './SegmentedChoice.tsx';
import { TruncatingSettingValueText } from './SettingValueText.tsx';

export const samples = declareScreenSamples('choice-fields', '候補と小さな選択', [
  sampleScene(StandardSampleScene.EMPTY, '未選択', () => (
    <Choices>
      <LedgerAccount firstText="" />
      <PlatformFilter firstValue="" />
      <TruncatingSettingValueText
        parts={settingValuePartsOf({ valueText: null, origin: SettingValueOrigin.NOT_DECIDED })}
      />
      <NewDepartment />
    </Choices>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの形', () => (
    <Choices>
      <LedgerAccount firstText="売上高" />
      <SubAccountCandidates />
      <Direction />
      <div className="flex flex-wrap gap-2">
        <PlatformFilter firstValue="" />
        <PlatformFilter firstValue="RAKUMA" />
      </div>
      <TruncatingSettingValueText
        parts={settingValuePartsOf({
          valueText: '支払い後、2〜3 日で発送',
          origin: SettingValueOrigin.SELLER_DEFAULTS,
        })}
      />
      <NewDepartment />
    </Choices>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い・断られた・押せない', () => (
    <div className="max-w-88">
      <Choices>
        <LedgerAccount
          firstText="フリマ売上高（国内・送料込み）"
          refusalText={'この名前は使えません。\n「,」を取り除いてください。'}
        />
        <LedgerAccount firstText="売上高" isDisabled />
        <Direction isDisabled />
        <PlatformFilter firstValue="LONG" />
        {[false, true].map((keepsTextEnd) => (
          <TruncatingSettingValueText
            key={String(keepsTextEnd)}
            parts={LONG_VALUE}
            keepsTextEnd={keepsTextEnd}
          />
        ))}
        <NewDepartment isDisabled />
        <TypedDepartment name="輸入した古着と雑貨（国内で仕入れたものを含む）" />
      </Choices>
    </div>
  )),
]);

const LONG_VALUE: readonly SettingValueTextPart[] = [
  {
    text: 'レディース > ジャケット・アウター > チェスターコート',
    tone: SettingValueTextPartTone.CHOSEN,
  },
  { text: '（共通設定）', tone: SettingValueTextPartTone.ORIGIN_NOTE },
];

function Choices({ children }: { readonly children: ReactNode }) {
  return <div className={`${surfaceClass} flex max-w-2xl flex-col gap-5 p-4`}>{children}</div>;
}

function LedgerAccount({
  firstText,
  ...inputs
}: {
  readonly firstText: string;
  readonly refusalText?: string;
  readonly isDisabled?: boolean;
}) {
  const [text, setText] = useState(firstText);
  return (
    <CandidateTextField
      label="勘定科目"
      accessibleName="売上の勘定科目"
      text={text}
      onTextChange={setText}
      maxLength={12}
      overLengthText={(length) => `12 文字までにしてください（今は ${length} 文字）。`}
      candidates={['売上高', '雑収入', 'フリマ売上高']}
      {...inputs}
    />
  );
}

function SubAccountCandidates() {
  const [chosenIndex, setChosenIndex] = useState(0);
  return (
    <CandidateButtons
      candidates={['フリマ名', '古着', '輸入雑貨'].map((candidateText, index) => ({
        candidateText,
        isFieldChip: index === 0,
        isChosen: index === chosenIndex,
      }))}
      onChoose={setChosenIndex}
      registerButton={{ label: '新しく登録', onRegister: () => {} }}
    />
  );
}

function Direction({ isDisabled }: { readonly isDisabled?: boolean }) {
  const [direction, setDirection] = useState('RAISE');
  return (
    <SegmentedChoice
      label="高くするか安くするか"
      options={[
        { value: 'RAISE', label: '高くする' },
        { value: 'LOWER', label: '安くする' },
      ]}
      chosenValue={direction}
      onChoose={setDirection}
      isDisabled={isDisabled}
    />
  );
}

function PlatformFilter({ firstValue }: { readonly firstValue: string }) {
  const [value, setValue] = useState(firstValue);
  return (
    <PulldownChoiceButton
      accessibleName={`フリマで絞り込む（${firstValue || 'すべて'}）`}
      name="フリマ"
      leading={<StoreIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />}
      value={value}
      unsetValue=""
      choices={[
        { value: '', label: 'すべて' },
        { value: 'RAKUMA', label: 'ラクマ' },
        { value: 'LONG', label: 'Yahoo!オークションとメルカリShops の両方' },
      ]}
      onValueChange={setValue}
      className="self-start"
    />
  );
}

/** The registration as it looks once the seller has typed a name. */
function TypedDepartment({ name }: { readonly name: string }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // React takes events one after the other only once the effects have run.
    queueMicrotask(async () => {
      place.current?.querySelector('button')?.click();
      await Promise.resolve();
      document.execCommand('insertText', false, name);
    });
  }, [name]);
  return (
    <div ref={place}>
      <NewDepartment />
    </div>
  );
}

function NewDepartment({ isDisabled }: { readonly isDisabled?: boolean }) {
  return (
    <NewChoiceRegistrationLine
      openLabel="新しく登録"
      confirmLabel="登録して選ぶ"
      inputAccessibleName="新しい部門の名前"
      maxLength={20}
      lengthHint="会計ソフトに登録されている名前と同じ表記で入力してください。20 字まで入力できます。"
      isDisabled={isDisabled}
      onRegister={async () => '同じ名前が登録されています。'}
    />
  );
}
