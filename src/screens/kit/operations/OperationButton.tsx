import { type ComponentProps, useId } from 'react';
import {
  EventOperationPress,
  eventOperationPressOf,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { showUnavailableReason, UnavailableReasonText } from './unavailableReason.tsx';

export type OperationButtonInputs = Omit<ComponentProps<'button'>, 'onClick' | 'type'> & {
  readonly onPress: () => void;
  /** Why the operation can't be carried out now. */
  readonly unavailableReason?: string;
  readonly isSending?: boolean;
};

/** Stays pressable while its operation can't be carried out, and then tells why. */
export function OperationButton({
  onPress,
  unavailableReason = '',
  isSending = false,
  className,
  ...attributes
}: OperationButtonInputs) {
  const reasonId = useId();
  const press = eventOperationPressOf({ isSending, unavailableReason });
  return (
    <>
      <button
        type="button"
        aria-disabled={press !== EventOperationPress.START}
        aria-busy={isSending}
        aria-describedby={unavailableReason ? reasonId : undefined}
        onClick={() => {
          if (press === EventOperationPress.START) onPress();
          if (press === EventOperationPress.SHOW_UNAVAILABLE_REASON) {
            showUnavailableReason(unavailableReason);
          }
        }}
        className={cn(
          className,
          unavailableReason && 'cursor-not-allowed opacity-40',
          isSending && 'cursor-wait opacity-40',
        )}
        {...attributes}
      />
      {unavailableReason && <UnavailableReasonText id={reasonId} reason={unavailableReason} />}
    </>
  );
}
