import { ChevronDownIcon } from 'lucide-react';
import { useInRouterContext } from 'react-router';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  controlClass,
  fieldLabelClass,
  selectBesideNameWidthClass,
  selectSizeClass,
} from '#screens/kit/basics/controlClasses.ts';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { CONTENT_TEMPLATES_SECTION_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import {
  type ChoosableContentTemplate,
  contentTemplateChoicesOf,
  contentTemplateIdOfChoice,
} from './contentTemplateChoices.ts';

const CHOOSER_LABEL = '商品テンプレート';

type ContentTemplateChooserInputs = {
  readonly contentTemplates: readonly ChoosableContentTemplate[];
  readonly chosenContentTemplateId: number | null;
  readonly isDisabled: boolean;
  readonly onChoose: (contentTemplateId: number | null) => void;
};

export function ContentTemplateChooser({
  contentTemplates,
  chosenContentTemplateId,
  isDisabled,
  onChoose,
  label = CHOOSER_LABEL,
}: ContentTemplateChooserInputs & { readonly label?: string }) {
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <SelectField
        label={label}
        value={String(chosenContentTemplateId ?? '')}
        options={contentTemplateChoicesOf(contentTemplates).map((choice) => ({
          value: choice.optionValue,
          label: choice.label,
        }))}
        isDisabled={isDisabled}
        onChange={(optionValue) => onChoose(contentTemplateIdOfChoice(optionValue))}
      />
      <ContentTemplateEditingLink className="self-start" />
    </div>
  );
}

export function ContentTemplateChooserBesideName(inputs: ContentTemplateChooserInputs) {
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
      <span aria-hidden="true" className={fieldLabelClass}>
        {CHOOSER_LABEL}
      </span>
      <TemplateSelect
        {...inputs}
        className={cn(
          controlClass,
          selectSizeClass.medium,
          selectBesideNameWidthClass,
          'disabled:opacity-50',
        )}
      />
    </div>
  );
}

/** Opens its choices wherever it is pressed. */
export function ContentTemplateChoiceLine({
  className,
  ...inputs
}: ContentTemplateChooserInputs & { readonly className?: string }) {
  const chosenValue = String(inputs.chosenContentTemplateId ?? '');
  const chosen = contentTemplateChoicesOf(inputs.contentTemplates).find(
    ({ optionValue }) => optionValue === chosenValue,
  );
  return (
    <div
      className={cn(
        'relative flex min-h-11 items-center justify-between gap-3 px-3 text-sm',
        'has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-inset has-disabled:opacity-50',
        className,
      )}
    >
      <span aria-hidden="true" className="shrink-0">
        {CHOOSER_LABEL}
      </span>
      <span aria-hidden="true" className="flex min-w-0 items-center gap-1 text-ink-soft">
        <span className="min-w-0 wrap-anywhere">{chosen?.label}</span>
        <ChevronDownIcon className="size-4 shrink-0 text-mark" />
      </span>
      <TemplateSelect {...inputs} className="absolute inset-0 size-full opacity-0" />
    </div>
  );
}

/** Only the main window has the settings to lead to. */
export function ContentTemplateEditingLink({ className }: { readonly className?: string }) {
  if (!useInRouterContext()) return null;
  return (
    <LinkConfirmingLeaving
      to={CONTENT_TEMPLATES_SECTION_PATH_IN_FRAME}
      className={cn(buttonLinkClass, 'text-xs', className)}
    >
      商品テンプレートを直す
    </LinkConfirmingLeaving>
  );
}

function TemplateSelect({
  contentTemplates,
  chosenContentTemplateId,
  isDisabled,
  onChoose,
  className,
}: ContentTemplateChooserInputs & { readonly className: string }) {
  return (
    <select
      aria-label={CHOOSER_LABEL}
      value={String(chosenContentTemplateId ?? '')}
      disabled={isDisabled}
      onChange={(event) => onChoose(contentTemplateIdOfChoice(event.target.value))}
      className={className}
    >
      {contentTemplateChoicesOf(contentTemplates).map(({ optionValue, label }) => (
        <option key={optionValue} value={optionValue}>
          {label}
        </option>
      ))}
    </select>
  );
}
