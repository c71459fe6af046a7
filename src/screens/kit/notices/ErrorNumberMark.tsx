import { cn } from '#screens/kit/basics/cn.ts';

type ErrorNumberMarkInputs = {
  readonly errorNumber: string;
  /** For a gap before the mark. */
  readonly className?: string;
};

export function ErrorNumberMark({ errorNumber, className }: ErrorNumberMarkInputs) {
  return (
    <span
      data-error-number-mark=""
      className={cn('font-mono text-2xs whitespace-nowrap text-ink-faint', className)}
    >
      エラー番号 {errorNumber}
    </span>
  );
}
