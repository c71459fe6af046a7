import { type ComponentProps, useId } from 'react';
import { cn } from '#renderer/screenComponents/basics/cn.ts';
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
  unavailableReason,
  isSending = false,
  className,
  ...attributes
}: OperationButtonInputs) {
  const reasonId = useId();
  return (
    <>
      <button
        type="button"
        aria-disabled={isSending || Boolean(unavailableReason)}
        aria-busy={isSending}
        aria-describedby={unavailableReason ? reasonId : undefined}
        onClick={() => {
          if (isSending) return;
          if (unavailableReason) showUnavailableReason(unavailableReason);
          else onPress();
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
