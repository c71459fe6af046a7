import { useId } from 'react';
import { MemoChangeMethod } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { TagsAndMemoForm } from '../bulkTagsAndMemoFormPolicy.ts';
import { type BulkFieldsInputs, choiceOf, optionsOfTexts } from './bulkFields.tsx';

const MEMO_METHOD_TEXTS: Readonly<Record<MemoChangeMethod, string>> = {
  APPEND: '追記する',
  REPLACE: '上書きする',
};

export function TagsAndMemoFields(inputs: BulkFieldsInputs<TagsAndMemoForm>) {
  const { form, isDisabled, onChange } = inputs;
  return (
    <div className="flex flex-col gap-4">
      <AddedTags {...inputs} />
      <RemovableTags {...inputs} />
      <div className="flex flex-col gap-2">
        <SelectField
          label="メモ"
          value={form.memoMethod}
          options={optionsOfTexts(MEMO_METHOD_TEXTS)}
          isDisabled={isDisabled}
          onChange={(value) => {
            const memoMethod = choiceOf(MemoChangeMethod, value);
            if (memoMethod) onChange({ ...form, memoMethod });
          }}
        />
        <Textarea
          aria-label="メモ"
          value={form.memoText}
          disabled={isDisabled}
          onChange={(event) => onChange({ ...form, memoText: event.target.value })}
        />
        <p className="text-xs text-ink-faint">メモを空にしたままなら、メモは変えません。</p>
      </div>
    </div>
  );
}

/** A field of several lines: pasted into a single one, tags from a list would become one tag. */
function AddedTags({ form, isDisabled, onChange }: BulkFieldsInputs<TagsAndMemoForm>) {
  const label = 'タグを足す';
  const fieldId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={fieldId} className={fieldLabelClass}>
        {label}
      </label>
      <div className="flex items-center gap-1.5">
        <Textarea
          id={fieldId}
          value={form.tagNamesToAddText}
          disabled={isDisabled}
          onChange={(event) => onChange({ ...form, tagNamesToAddText: event.target.value })}
          className="min-h-8 py-1 leading-5.5 pointer-coarse:min-h-11 pointer-coarse:py-2"
        />
        <InfoHint label={label}>「、」「,」か改行で区切ると、いくつでも足せます。</InfoHint>
      </div>
    </div>
  );
}

function RemovableTags({ context, form, isDisabled, onChange }: BulkFieldsInputs<TagsAndMemoForm>) {
  const captionId = useId();
  const tags = context.counts?.tags ?? [];
  const { tagNamesToRemove } = form;
  return (
    <fieldset aria-labelledby={captionId} className="flex min-w-0 flex-col gap-2">
      <span id={captionId} className={fieldLabelClass}>
        タグを外す
      </span>
      {tags.length === 0 && <p className="text-sm text-ink-soft">外せるタグがありません。</p>}
      <div className="flex max-h-40 flex-wrap gap-x-4 gap-y-2 overflow-y-auto empty:hidden">
        {tags.map(({ name, tagId }) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the check box in it is a control
          <label key={tagId} className="flex min-w-0 items-center gap-2 text-sm wrap-anywhere">
            <Checkbox
              checked={tagNamesToRemove.includes(name)}
              disabled={isDisabled}
              onCheckedChange={(isChecked) =>
                onChange({
                  ...form,
                  tagNamesToRemove: isChecked
                    ? [...tagNamesToRemove, name]
                    : tagNamesToRemove.filter((one) => one !== name),
                })
              }
            />
            {name}
          </label>
        ))}
      </div>
    </fieldset>
  );
}
