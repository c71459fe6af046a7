import { CheckIcon, PlusIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { templateFieldCodesOf } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { keepTemplateFieldFocus } from './templateFieldChip.ts';
import { type TemplateFieldChoice, useTemplateFieldEditing } from './useTemplateFieldEditing.ts';

export enum TemplateFieldInputTone {
  PLAIN = 'PLAIN',
  WARNING = 'WARNING',
  REFUSED = 'REFUSED',
}

type TemplateFieldInputInputs = {
  readonly label: ReactNode;
  readonly accessibleName: string;
  readonly template: string;
  readonly fieldChoices: readonly TemplateFieldChoice[];
  readonly onTemplateChange: (template: string) => void;
  /** The buttons that insert fields. */
  readonly showsFieldBank: boolean;
  readonly fieldBankLabel?: string;
  /** Explains the dashed frame of fields that are sometimes empty. */
  readonly sometimesEmptyLegend?: string;
  readonly tone?: TemplateFieldInputTone;
  readonly note?: ReactNode;
  readonly describedById?: string;
  readonly isDisabled?: boolean;
};

/** A line of text with fields, such as the name of the marketplace, that are filled in later. */
export function TemplateFieldInput({
  label,
  accessibleName,
  template,
  fieldChoices,
  onTemplateChange,
  showsFieldBank,
  fieldBankLabel,
  sometimesEmptyLegend,
  tone = TemplateFieldInputTone.PLAIN,
  note,
  describedById,
  isDisabled = false,
}: TemplateFieldInputInputs) {
  const noteId = useId();
  const { box, insertField, boxEvents } = useTemplateFieldEditing({
    template,
    fieldChoices,
    onTemplateChange,
  });
  const hasNote = Boolean(note);
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <div className="text-xs font-semibold">{label}</div>
      {/* biome-ignore lint/a11y/useSemanticElements: an input can't hold the fields */}
      <div
        ref={box}
        role="textbox"
        // Focused by a press, a disabled box would still take Backspace and what is pasted.
        tabIndex={isDisabled ? undefined : 0}
        contentEditable={isDisabled ? false : 'plaintext-only'}
        suppressContentEditableWarning
        spellCheck={false}
        aria-multiline="false"
        aria-label={accessibleName}
        aria-invalid={tone === TemplateFieldInputTone.REFUSED}
        aria-disabled={isDisabled}
        aria-describedby={[hasNote && noteId, describedById].filter(Boolean).join(' ') || undefined}
        data-template-field=""
        data-placeholder="文字を入力するか、下の項目を押してください"
        {...boxEvents}
        className={cn(
          'w-full rounded-lg border bg-white px-3 py-1.5 text-sm leading-6 wrap-anywhere [word-break:normal] whitespace-pre-wrap outline-none transition-[border-color,box-shadow] duration-100 focus:ring-3 aria-disabled:cursor-not-allowed aria-disabled:opacity-50 pointer-coarse:text-base pointer-coarse:leading-7',
          'empty:before:text-ink-faint empty:before:content-[attr(data-placeholder)]',
          showsFieldBank
            ? 'min-h-13 pointer-coarse:min-h-15'
            : 'min-h-9 py-1.25 pointer-coarse:min-h-11 pointer-coarse:py-1.75',
          CLASS_OF_TONE[tone],
        )}
      />
      {hasNote && (
        <div id={noteId} className="text-xs">
          {note}
        </div>
      )}
      {showsFieldBank && (
        <FieldBank
          label={fieldBankLabel}
          sometimesEmptyLegend={sometimesEmptyLegend}
          fieldChoices={fieldChoices}
          template={template}
          isDisabled={isDisabled}
          onInsert={insertField}
        />
      )}
    </div>
  );
}

const CLASS_OF_TONE: Readonly<Record<TemplateFieldInputTone, string>> = {
  [TemplateFieldInputTone.PLAIN]:
    'border-mark hover:border-ink-faint focus:border-accent focus:ring-accent/20',
  [TemplateFieldInputTone.WARNING]: 'border-warning focus:ring-warning/15',
  [TemplateFieldInputTone.REFUSED]: 'border-danger focus:ring-danger/15',
};

function FieldBank({
  label,
  sometimesEmptyLegend,
  fieldChoices,
  template,
  isDisabled,
  onInsert,
}: {
  readonly label: string | undefined;
  readonly sometimesEmptyLegend: string | undefined;
  readonly fieldChoices: readonly TemplateFieldChoice[];
  readonly template: string;
  readonly isDisabled: boolean;
  readonly onInsert: (fieldCode: string) => void;
}) {
  const labelId = useId();
  const inTemplateId = useId();
  const codesInTemplate = templateFieldCodesOf(
    template,
    fieldChoices.map((choice) => choice.fieldCode),
  );
  const hasSometimesEmpty = fieldChoices.some((choice) => choice.isSometimesEmpty);
  return (
    <fieldset aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1.5 pt-1">
      <span id={labelId} className="text-xs text-ink-faint">
        {label}
      </span>
      <span id={inTemplateId} className="sr-only">
        書式に入っています
      </span>
      <div className="flex flex-wrap gap-1.5">
        {fieldChoices.map(({ fieldCode, fieldName, isSometimesEmpty }) => {
          const isInTemplate = codesInTemplate.includes(fieldCode);
          const Mark = isInTemplate ? CheckIcon : PlusIcon;
          return (
            <button
              key={fieldCode}
              type="button"
              disabled={isDisabled}
              aria-disabled={isInTemplate}
              aria-describedby={isInTemplate ? inTemplateId : undefined}
              data-in-template={isInTemplate}
              onMouseDown={keepTemplateFieldFocus}
              onClick={() => {
                if (!isInTemplate) onInsert(fieldCode);
              }}
              className={cn(
                'inline-flex min-h-8 items-center gap-1 rounded-lg border bg-accent-ground px-2.5 text-xs font-medium text-accent transition duration-100 not-aria-disabled:hover:border-accent motion-safe:not-aria-disabled:active:scale-97 disabled:pointer-events-none disabled:opacity-40 aria-disabled:cursor-default aria-disabled:opacity-40 pointer-coarse:min-h-9',
                isSometimesEmpty ? 'border-dashed border-accent' : 'border-accent-line',
                focusRingClass,
              )}
            >
              <Mark aria-hidden="true" className="size-3.5 shrink-0" />
              {fieldName}
            </button>
          );
        })}
      </div>
      {hasSometimesEmpty && sometimesEmptyLegend && (
        <p className="flex items-center gap-1.5 text-xs text-ink-faint">
          <span
            aria-hidden="true"
            className="h-3.5 w-5 shrink-0 rounded-sm border border-dashed border-accent bg-accent-ground"
          />
          {sometimesEmptyLegend}
        </p>
      )}
    </fieldset>
  );
}
