import { useState } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';

/** Tells that it is sending, and keeps its window open, until the operation has ended. */
export function SendingButton({
  label,
  isDisabled = false,
  askFirst,
  onPress,
}: {
  readonly label: string;
  readonly isDisabled?: boolean;
  /** Nothing is sent unless it gives true. */
  readonly askFirst?: () => Promise<boolean>;
  readonly onPress: () => Promise<void>;
}) {
  const [isSending, setIsSending] = useState(false);
  useWindowClosingHold(isSending);
  const send = async () => {
    if (askFirst && !(await askFirst())) return;
    setIsSending(true);
    await onPress().finally(() => setIsSending(false));
  };
  return (
    <OperationButton
      disabled={isDisabled && !isSending}
      isSending={isSending}
      onPress={send}
      className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
    >
      {isSending ? '送っています…' : label}
    </OperationButton>
  );
}
