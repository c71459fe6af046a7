import { type ReactNode, useState } from 'react';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { TemplateFieldInput, TemplateFieldInputTone } from './TemplateFieldInput.tsx';

export const samples = declareScreenSamples('template-fields', '項目を差し込む欄', [
  sampleScene(StandardSampleScene.EMPTY, '未入力', () => (
    <Fields>
      <Description firstTemplate="" />
    </Fields>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '仕訳の摘要と補助科目', () => (
    <Fields>
      <Description firstTemplate="{{platform}} {{product_name}} 注文 {{order_number}}" />
      <SubAccount firstTemplate="{{platform}}" />
    </Fields>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い・断られた・押せない', () => (
    <Fields>
      <Description
        firstTemplate="フリマで売れた商品の売上（{{platform}}・{{product_name}}・{{order_number}}・{{buyer_name}}・{{sku}}）を、売れた日の日付で計上します {{unknown}}"
        tone={TemplateFieldInputTone.WARNING}
      />
      <SubAccount
        firstTemplate="とても長い名前の補助科目"
        tone={TemplateFieldInputTone.REFUSED}
        note={
          <p role="alert" className="text-danger">
            補助科目は 10 文字までにしてください。
          </p>
        }
      />
      <Description firstTemplate="{{platform}}の売上" isDisabled />
    </Fields>
  )),
]);

const FIELD_CHOICES = [
  { fieldCode: 'platform', fieldName: 'フリマ名', isSometimesEmpty: false },
  { fieldCode: 'product_name', fieldName: '商品名', isSometimesEmpty: false },
  { fieldCode: 'order_number', fieldName: '注文番号', isSometimesEmpty: false },
  { fieldCode: 'buyer_name', fieldName: '買った人のニックネーム', isSometimesEmpty: true },
  { fieldCode: 'sku', fieldName: 'SKU', isSometimesEmpty: true },
  { fieldCode: 'variation_name', fieldName: '種類名', isSometimesEmpty: true },
];

function Fields({ children }: { readonly children: ReactNode }) {
  return <div className={`${surfaceClass} flex max-w-xl flex-col gap-6 p-4`}>{children}</div>;
}

type SampleInputs = {
  readonly firstTemplate: string;
  readonly tone?: TemplateFieldInputTone;
  readonly note?: ReactNode;
  readonly isDisabled?: boolean;
};

function Description({ firstTemplate, ...inputs }: SampleInputs) {
  const [template, setTemplate] = useState(firstTemplate);
  return (
    <TemplateFieldInput
      label="摘要の書式"
      accessibleName="売上の行の摘要の書式"
      template={template}
      fieldChoices={FIELD_CHOICES}
      onTemplateChange={setTemplate}
      showsFieldBank
      fieldBankLabel="差し込む項目（押すと、カーソルの位置に入ります）"
      sometimesEmptyLegend="点線の項目は、売上によっては空欄になります。"
      {...inputs}
    />
  );
}

function SubAccount({ firstTemplate, ...inputs }: SampleInputs) {
  const [template, setTemplate] = useState(firstTemplate);
  return (
    <TemplateFieldInput
      label={
        <>
          補助科目 <span className="font-normal text-ink-faint">任意</span>
        </>
      }
      accessibleName="売上の行の補助科目"
      template={template}
      fieldChoices={FIELD_CHOICES.slice(0, 1)}
      onTemplateChange={setTemplate}
      showsFieldBank={false}
      {...inputs}
    />
  );
}
