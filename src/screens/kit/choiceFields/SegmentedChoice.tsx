import { choiceIndexAfterKeystrokeOf } from '#screens/catalogue/choices/choiceKeystrokePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

type SegmentedChoiceInputs<Value extends string = string> = {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly chosenValue: Value;
  readonly onChoose: (value: Value) => void;
  readonly isDisabled?: boolean;
};

/** A few options side by side. The arrow keys choose, and the focus goes with the choice. */
export function SegmentedChoice<Value extends string>({
  label,
  options,
  chosenValue,
  onChoose,
  isDisabled = false,
}: SegmentedChoiceInputs<Value>) {
  const chosenIndex = Math.max(
    options.findIndex((option) => option.value === chosenValue),
    0,
  );
  const choose = (index: number) => {
    const option = options[index];
    if (option && option.value !== chosenValue && !isDisabled) onChoose(option.value);
  };
  return (
    <div
      role="radiogroup"
      aria-label={label}
      aria-disabled={isDisabled}
      data-segmented-choice=""
      className="flex min-h-8 w-fit max-w-full gap-0.5 rounded-lg bg-fill p-0.5 aria-disabled:opacity-50 pointer-coarse:min-h-12"
    >
      {options.map((option, index) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio can't be drawn as a segment
        <button
          key={option.value}
          type="button"
          role="radio"
          aria-checked={option.value === chosenValue}
          tabIndex={index === chosenIndex ? 0 : -1}
          onClick={() => choose(index)}
          onKeyDown={(event) => {
            const nextIndex = choiceIndexAfterKeystrokeOf(event.key, chosenIndex, options.length);
            if (nextIndex === null || isDisabled) return;
            event.preventDefault();
            choose(nextIndex);
            const nextSegment = event.currentTarget.parentElement?.children[nextIndex];
            if (nextSegment instanceof HTMLElement) nextSegment.focus();
          }}
          className={cn(
            'min-w-0 rounded-md px-3 py-1 text-sm text-ink-soft transition-colors duration-100 hover:text-ink aria-checked:bg-white aria-checked:font-semibold aria-checked:text-ink aria-checked:shadow-sm',
            focusRingClass,
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
