import { type ComponentProps, useId, useState } from 'react';
import {
  EventOperationPress,
  eventOperationPressOf,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { showUnavailableReason, UnavailableReasonText } from './unavailableReason.tsx';

export type OperationButtonInputs = Omit<ComponentProps<'button'>, 'onClick' | 'type'> & {
  /** The button waits for the promise, if it gives one. */
  readonly onPress: () => unknown;
  /** Why the operation can't be carried out now. */
  readonly unavailableReason?: string;
  /** The reason may just have passed: `onPress` looks again, and tells what still stands in the way. */
  readonly isReasonLookedInto?: boolean;
  readonly isSending?: boolean;
};

/** Stays pressable while its operation can't be carried out, and then tells why. */
export function OperationButton({
  onPress,
  unavailableReason = '',
  isReasonLookedInto = false,
  isSending = false,
  className,
  ...attributes
}: OperationButtonInputs) {
  const reasonId = useId();
  const [isRunning, setIsRunning] = useState(false);
  const isBusy = isSending || isRunning;
  const press = eventOperationPressOf({ isSending: isBusy, unavailableReason });
  const start = async () => {
    const running = onPress();
    if (!(running instanceof Promise)) return;
    setIsRunning(true);
    await running.finally(() => setIsRunning(false));
  };
  return (
    <>
      <button
        type="button"
        aria-disabled={press !== EventOperationPress.START}
        aria-busy={isBusy}
        aria-describedby={unavailableReason ? reasonId : undefined}
        onClick={({ detail }) => {
          // A double click is one press, however soon the first click has ended its work.
          if (detail > 1 || isBusy) return;
          if (unavailableReason && !isReasonLookedInto) showUnavailableReason(unavailableReason);
          else void start();
        }}
        className={cn(
          className,
          unavailableReason && 'cursor-not-allowed opacity-40',
          isBusy && 'cursor-wait opacity-40',
        )}
        {...attributes}
      />
      {unavailableReason && <UnavailableReasonText id={reasonId} reason={unavailableReason} />}
    </>
  );
}
