import type { ComponentProps } from 'react';
import type { PickerOpening } from './PickerSurface.tsx';

type PickerButtonInputs = Omit<ComponentProps<'button'>, 'onClick' | 'type'> & {
  readonly opening: PickerOpening;
  readonly onOpenChange: (isOpen: boolean) => void;
  /** The seller has yet to settle the value. */
  readonly isUndecided: boolean;
};

/** Opens and closes a picker. */
export function PickerButton({
  opening,
  onOpenChange,
  isUndecided,
  ...attributes
}: PickerButtonInputs) {
  return (
    <button
      type="button"
      data-choice-picker=""
      data-picker-tone={isUndecided ? 'attention' : undefined}
      aria-haspopup="dialog"
      aria-expanded={opening.isOpen}
      // The second click of a double click would close it again.
      onClick={({ detail }) => detail < 2 && onOpenChange(!opening.isOpen)}
      {...attributes}
    />
  );
}
