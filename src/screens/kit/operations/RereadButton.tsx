import { CheckIcon, RefreshCwIcon } from 'lucide-react';
import { useState } from 'react';
import { REREAD_BUTTON_LABEL } from '#screens/catalogue/bands/rereadAndSavedMarkPolicy.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ActionButton } from './ActionButton.tsx';

export enum RereadButtonForm {
  WORD_AND_MARK = 'WORD_AND_MARK',
  MARK_ONLY = 'MARK_ONLY',
}

export enum RereadMarkState {
  READY = 'READY',
  REREADING = 'REREADING',
  DONE = 'DONE',
}

export type RereadButtonInputs = {
  /** The button is busy until what this gives has ended. */
  readonly onReread: () => unknown;
  readonly className?: string;
  readonly form?: RereadButtonForm;
  /** The caller is reading already. */
  readonly isReading?: boolean;
  readonly isRereadDone?: boolean;
  readonly wordClassName?: string;
};

export function RereadButton({
  onReread,
  className,
  form = RereadButtonForm.WORD_AND_MARK,
  isReading = false,
  isRereadDone = false,
  wordClassName,
}: RereadButtonInputs) {
  const { isRereading, reread } = useRereading(onReread);
  const isBusy = isRereading || isReading;
  const isMarkOnly = form === RereadButtonForm.MARK_ONLY;
  return (
    <ActionButton
      busy={isBusy}
      onClick={reread}
      aria-label={isMarkOnly ? REREAD_BUTTON_LABEL : undefined}
      className={cn(CLASS_OF_FORM[form], className)}
    >
      <RereadMark state={markStateOf(isBusy, isMarkOnly && isRereadDone)} />
      {!isMarkOnly && <span className={wordClassName}>{REREAD_BUTTON_LABEL}</span>}
    </ActionButton>
  );
}

/** Only the mark in a narrow place, with the word in a wider one. */
export function RereadButtonWithMark({
  onReread,
  label = REREAD_BUTTON_LABEL,
}: {
  readonly onReread: () => unknown;
  readonly label?: string;
}) {
  const { isRereading, reread } = useRereading(onReread);
  return (
    <button
      type="button"
      disabled={isRereading}
      onClick={reread}
      className={cn(
        buttonSecondaryClass,
        buttonSizeClass.medium,
        'size-11 p-0 @placement:size-auto @placement:px-3 @placement:py-[calc(--spacing(1.5)-var(--frame-width))]',
      )}
    >
      <RereadMark state={markStateOf(isRereading, false)} />
      <span className="sr-only @placement:not-sr-only">{label}</span>
    </button>
  );
}

const CLASS_OF_FORM: Readonly<Record<RereadButtonForm, string>> = {
  [RereadButtonForm.WORD_AND_MARK]: cn(buttonSecondaryClass, buttonSizeClass.small),
  [RereadButtonForm.MARK_ONLY]: cn(buttonSecondaryClass, 'size-9 p-0'),
};

function useRereading(onReread: () => unknown) {
  const [isRereading, setIsRereading] = useState(false);
  const reread = async () => {
    setIsRereading(true);
    try {
      await onReread();
    } catch (failure) {
      console.error('[rereadButton] 読み直しが失敗した', failure);
    } finally {
      setIsRereading(false);
    }
  };
  return { isRereading, reread };
}

function markStateOf(isRereading: boolean, isDone: boolean): RereadMarkState {
  if (isRereading) return RereadMarkState.REREADING;
  return isDone ? RereadMarkState.DONE : RereadMarkState.READY;
}

function RereadMark({ state }: { readonly state: RereadMarkState }) {
  const Icon = state === RereadMarkState.DONE ? CheckIcon : RefreshCwIcon;
  return (
    <Icon
      data-reread-mark={state}
      aria-hidden="true"
      className={cn('size-4 text-mark', state === RereadMarkState.REREADING && 'animate-spin')}
    />
  );
}
