import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ContentTemplate,
  type ContentTemplateContent,
  type ContentTemplateForm,
  type ContentTemplateFormProblem,
  checkContentTemplateForm,
  contentTemplateFormOf,
  describeDescriptionLength,
  PROBLEM_TEXT_BY_FORM_PROBLEM,
  PRODUCT_NAME_PLACEHOLDER,
} from '#screens/catalogue/settings/contentTemplateForm.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Textarea } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { ContentTemplatePreviewBox } from './ContentTemplatePreviewBox.tsx';

type ContentTemplateEditingFormInputs = {
  /** Null for a new one. */
  readonly template: ContentTemplate | null;
  readonly isSending: boolean;
  readonly sendingNotice: CustomerNotice | null;
  readonly onSave: (content: ContentTemplateContent) => void;
  readonly onCancel: () => void;
};

export function ContentTemplateEditingForm({
  template,
  isSending,
  sendingNotice,
  onSave,
  onCancel,
}: ContentTemplateEditingFormInputs) {
  const [firstForm] = useState(() => contentTemplateFormOf(template));
  const [form, setForm] = useState(firstForm);
  const [problems, setProblems] = useState<readonly ContentTemplateFormProblem[]>([]);
  const titleFormatHelpId = useId();
  const nameField = useRef<HTMLInputElement>(null);
  // The form opens below the templates, perhaps out of view.
  useEffect(() => nameField.current?.focus(), []);
  useReportUnsavedWork(UnsavedWorkKind.SETTINGS_INPUT, isFormChanged(firstForm, form));

  const fieldOf = (name: keyof ContentTemplateForm) => ({
    value: form[name],
    // A saved form closes, and what was typed meanwhile would go with it.
    disabled: isSending,
    onChange: ({ target }: { readonly target: { readonly value: string } }) =>
      setForm({ ...form, [name]: target.value }),
  });
  const save = () => {
    const check = checkContentTemplateForm(form);
    setProblems(check.isReady ? [] : check.problems);
    if (check.isReady) onSave(check.content);
  };
  const descriptionLength = describeDescriptionLength(form);
  return (
    <div className="flex flex-col gap-4 border-t border-line pt-4">
      <LabelledField label="商品テンプレートの名前">
        <Input ref={nameField} placeholder="ゲームソフト用" {...fieldOf('name')} />
      </LabelledField>
      <div className="flex flex-col gap-1">
        <LabelledField label="タイトルの形">
          <Input
            placeholder={`【ゲーム】${PRODUCT_NAME_PLACEHOLDER} 動作確認済`}
            aria-describedby={titleFormatHelpId}
            {...fieldOf('titleFormat')}
          />
        </LabelledField>
        <p id={titleFormatHelpId} className="text-xs text-ink-faint">
          {PRODUCT_NAME_PLACEHOLDER} の所に、商品名が入ります。
        </p>
      </div>
      <LabelledField label="説明の先頭">
        <Textarea className="min-h-23" {...fieldOf('descriptionPrefix')} />
      </LabelledField>
      <LabelledField label="説明の末尾">
        <Textarea className="min-h-23" {...fieldOf('descriptionSuffix')} />
      </LabelledField>
      <p
        className={cn(
          'text-xs tabular-nums',
          descriptionLength.isOverLimit ? 'text-danger' : 'text-ink-faint',
        )}
      >
        説明の先頭と末尾 {descriptionLength.text}
      </p>
      <ContentTemplatePreviewBox form={form} />
      {problems.length > 0 && (
        <div role="alert" className="flex flex-col gap-1 text-xs text-danger">
          {problems.map((problem) => (
            <p key={problem}>{PROBLEM_TEXT_BY_FORM_PROBLEM[problem]}</p>
          ))}
        </div>
      )}
      {sendingNotice && <ScreenNoticeLine notice={sendingNotice} />}
      <div className="flex flex-wrap gap-2">
        <button
          type="button"
          disabled={isSending}
          onClick={save}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
        >
          保存
        </button>
        <button
          type="button"
          disabled={isSending}
          onClick={onCancel}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          やめる
        </button>
      </div>
    </div>
  );
}

function LabelledField({
  label,
  children,
}: {
  readonly label: string;
  readonly children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is the child
    <label className="flex min-w-0 flex-col gap-1">
      <span className={fieldLabelClass}>{label}</span>
      {children}
    </label>
  );
}

function isFormChanged(first: ContentTemplateForm, form: ContentTemplateForm): boolean {
  return JSON.stringify(form) !== JSON.stringify(first);
}
