import { type ComponentProps, useId, useState } from 'react';
import {
  EventOperationPress,
  eventOperationPressOf,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { showUnavailableReason, UnavailableReasonText } from './unavailableReason.tsx';

export type OperationButtonInputs = Omit<ComponentProps<'button'>, 'onClick' | 'type'> & {
  /** The button waits for the promise, if it gives one. */
  readonly onPress: () => unknown;
  /** Why the operation can't be carried out now. */
  readonly unavailableReason?: string;
  /** What the operation depends on may have changed. A press waits for this, and then does what can be done. */
  readonly review?: () => Promise<unknown>;
  readonly isSending?: boolean;
};

/** Stays pressable while its operation can't be carried out, and then tells why. */
export function OperationButton({
  onPress,
  unavailableReason = '',
  review,
  isSending = false,
  className,
  ...attributes
}: OperationButtonInputs) {
  const reasonId = useId();
  const [isRunning, setIsRunning] = useState(false);
  const isBusy = isSending || isRunning;
  const press = eventOperationPressOf({ isSending: isBusy, unavailableReason });
  const latest = useLatestValue({ onPress, unavailableReason });
  const waitFor = async (running: unknown) => {
    if (!(running instanceof Promise)) return;
    setIsRunning(true);
    await running.finally(() => setIsRunning(false));
  };
  const startOrTellReason = async () => {
    if (review) await waitFor(review());
    const { current } = latest;
    if (current.unavailableReason) showUnavailableReason(current.unavailableReason);
    else await waitFor(current.onPress());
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
          if (detail <= 1 && !isBusy) void startOrTellReason();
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
