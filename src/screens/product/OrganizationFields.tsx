import { ArrowDownIcon, ArrowUpIcon, XIcon } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import {
  MAX_TAG_NAME_LENGTH,
  type OrganizationChange,
  type OrganizationSectionValues,
  pinToggleChangeOf,
  TagAdditionKind,
  tagAdditionOf,
  tagRemovalChangeOf,
  VariationMoveDirection,
  variationMoveChangeOf,
} from '#screens/catalogue/product/productOrganization.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass, focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Textarea } from '#screens/kit/basics/Input.tsx';

type OrganizationFieldsInputs = {
  readonly values: OrganizationSectionValues;
  readonly memo: {
    readonly text: string;
    readonly isEditing: boolean;
    readonly enterText: (text: string) => void;
    /** Saves the memo, by its button. */
    readonly leave: () => void;
  };
  readonly isBusy: boolean;
  readonly onChange: (change: OrganizationChange) => void;
  /** The server takes all tags at once, so the change is made from those that it has by then. */
  readonly onTagsChange: (changeOf: TagsChanging) => void;
};

export type TagsChanging = (tagNames: readonly string[]) => OrganizationChange | null;

export function OrganizationFields(inputs: OrganizationFieldsInputs) {
  const { values, memo, isBusy, onChange } = inputs;
  const id = useId();
  return (
    <div className="flex flex-col gap-4">
      <p className="text-xs text-ink-faint">
        ピン留め・メモ・タグ・種類の並びは、フリマには送りません。ピン留めした商品は、商品一覧の先頭に並びます。
      </p>
      <div className="flex items-center gap-2">
        <Checkbox
          id={`${id}-pin`}
          checked={values.isPinned}
          disabled={isBusy}
          onCheckedChange={() => onChange(pinToggleChangeOf(values.isPinned))}
        />
        <label htmlFor={`${id}-pin`} className="text-sm">
          ピン留め
        </label>
      </div>
      <div className="flex flex-col items-start gap-1">
        <label htmlFor={`${id}-memo`} className={fieldLabelClass}>
          メモ
        </label>
        <Textarea
          id={`${id}-memo`}
          value={memo.text}
          disabled={isBusy}
          onChange={(event) => memo.enterText(event.target.value)}
        />
        <button
          type="button"
          disabled={isBusy || !memo.isEditing}
          onClick={memo.leave}
          className={cn(buttonSecondaryClass, buttonSizeClass.small, 'mt-1')}
        >
          メモを保存
        </button>
      </div>
      <Tags {...inputs} />
      {values.variations.length > 1 && <VariationOrder {...inputs} />}
    </div>
  );
}

function Tags({ values: { tagNames }, isBusy, onTagsChange }: OrganizationFieldsInputs) {
  const [text, setText] = useState('');
  const addition = tagAdditionOf(tagNames, text);
  const isTooLong = addition.kind === TagAdditionKind.TOO_LONG;
  const isAddable = !isTooLong && addition.kind !== TagAdditionKind.EMPTY;

  const add = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy || !isAddable) return;
    if (addition.kind === TagAdditionKind.ADD) {
      onTagsChange((latestTagNames) => {
        const latestAddition = tagAdditionOf(latestTagNames, text);
        return latestAddition.kind === TagAdditionKind.ADD ? latestAddition.change : null;
      });
    }
    setText('');
  };
  const remove = (tagName: string) =>
    onTagsChange((latestTagNames) => tagRemovalChangeOf(latestTagNames, tagName));
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className={cn(fieldLabelClass, 'mb-1')}>タグ</legend>
      {tagNames.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {tagNames.map((tagName) => (
            <li
              key={tagName}
              className="flex min-w-0 items-center gap-1 rounded-full bg-fill py-0.5 pr-1 pl-3 text-sm"
            >
              <span className="min-w-0 wrap-anywhere">{tagName}</span>
              <button
                type="button"
                aria-label={`タグ「${tagName}」を外す`}
                data-touch-hit-area=""
                disabled={isBusy}
                onClick={() => remove(tagName)}
                className={cn(
                  'relative rounded-full p-1 text-ink-soft hover:bg-pressed disabled:opacity-40',
                  focusRingClass,
                )}
              >
                <XIcon aria-hidden="true" className="size-3.5" />
              </button>
            </li>
          ))}
        </ul>
      )}
      <form onSubmit={add} className="flex max-w-md gap-2">
        <Input
          aria-label="タグの名前"
          aria-invalid={isTooLong}
          value={text}
          disabled={isBusy}
          onChange={(event) => setText(event.target.value)}
        />
        <button
          type="submit"
          disabled={isBusy || !isAddable}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'shrink-0')}
        >
          タグを付ける
        </button>
      </form>
      {isTooLong && (
        <p role="status" className="text-xs text-danger">
          タグの名前は {MAX_TAG_NAME_LENGTH} 文字までです。
        </p>
      )}
    </fieldset>
  );
}

const MOVES = [
  { direction: VariationMoveDirection.UPWARD, word: '上へ', Icon: ArrowUpIcon },
  { direction: VariationMoveDirection.DOWNWARD, word: '下へ', Icon: ArrowDownIcon },
];

function VariationOrder({ values: { variations }, isBusy, onChange }: OrganizationFieldsInputs) {
  return (
    <fieldset className="min-w-0">
      <legend className={fieldLabelClass}>種類の並び</legend>
      <ol className="divide-y divide-line">
        {variations.map(({ variationId, name }) => {
          const shownName = name ?? '（種類名なし）';
          return (
            <li key={variationId} className="flex items-center gap-1 py-1 text-sm">
              <span className="min-w-0 flex-1 wrap-anywhere">{shownName}</span>
              {MOVES.map(({ direction, word, Icon }) => {
                const change = variationMoveChangeOf(variations, variationId, direction);
                return (
                  <button
                    key={word}
                    type="button"
                    aria-label={`${shownName}を${word}`}
                    disabled={isBusy || !change}
                    onClick={() => change && onChange(change)}
                    className={buttonQuietClass}
                  >
                    <Icon aria-hidden="true" />
                  </button>
                );
              })}
            </li>
          );
        })}
      </ol>
    </fieldset>
  );
}
