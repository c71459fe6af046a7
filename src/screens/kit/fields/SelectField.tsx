import { cn } from '#screens/kit/basics/cn.ts';
import {
  controlClass,
  fieldLabelClass,
  selectSizeClass,
} from '#screens/kit/basics/controlClasses.ts';

export type SelectFieldOption = {
  readonly value: string;
  readonly label: string;
  /** Neighbours with the same one are drawn as a group. */
  readonly groupLabel?: string;
};

type SelectFieldInputs = {
  readonly label: string;
  /** Where the label says too little by itself. Has to contain the label's words. */
  readonly accessibleName?: string;
  readonly value: string;
  readonly options: readonly SelectFieldOption[];
  readonly isDisabled?: boolean;
  readonly onChange: (value: string) => void;
  /** The text of the empty choice; without it there is none. */
  readonly placeholder?: string;
};

export function SelectField({
  label,
  accessibleName,
  value,
  options,
  isDisabled = false,
  onChange,
  placeholder,
}: SelectFieldInputs) {
  const isUnchosen = placeholder !== undefined && value === '';
  return (
    <label className="flex min-w-0 flex-col gap-1">
      <span className={fieldLabelClass}>{label}</span>
      <select
        aria-label={accessibleName}
        value={value}
        disabled={isDisabled}
        onChange={(event) => onChange(event.target.value)}
        className={cn(
          controlClass,
          selectSizeClass.medium,
          'w-full disabled:opacity-50',
          // The choice still to be made reads like the placeholder of a text field.
          isUnchosen && 'text-ink-faint *:text-ink',
        )}
      >
        {placeholder !== undefined && <option value="">{placeholder}</option>}
        {/* Without this option, a value no longer offered would look like the first one. */}
        {!isUnchosen && !options.some((option) => option.value === value) && (
          <option value={value} hidden />
        )}
        {runsOfOneGroup(options).map(({ groupLabel, members }) =>
          groupLabel ? (
            <optgroup key={members[0]?.value} label={groupLabel}>
              {members.map(optionOf)}
            </optgroup>
          ) : (
            members.map(optionOf)
          ),
        )}
      </select>
    </label>
  );
}

function optionOf({ value, label }: SelectFieldOption) {
  return (
    <option key={value} value={value}>
      {label}
    </option>
  );
}

type OptionRun = { readonly groupLabel: string | undefined; readonly members: SelectFieldOption[] };

function runsOfOneGroup(options: readonly SelectFieldOption[]): readonly OptionRun[] {
  const runs: OptionRun[] = [];
  for (const option of options) {
    const last = runs.at(-1);
    if (last && last.groupLabel === option.groupLabel) last.members.push(option);
    else runs.push({ groupLabel: option.groupLabel, members: [option] });
  }
  return runs;
}
