import type { OperationProgressBandView } from '#screens/catalogue/bands/workProgressPolicy.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';

export type OperationProgressBandInputs = {
  readonly label: string;
  readonly band: OperationProgressBandView;
  readonly cancelling?: {
    readonly onCancel: () => void;
    readonly isCancelling: boolean;
    /** What happens when the operation is stopped midway. */
    readonly hintText?: string;
  };
  /** Stands where the operation could be stopped. */
  readonly closingText?: string | null;
  /** While the stopped operation waits for the seller's answer. */
  readonly resuming?: {
    readonly stoppedText: string;
    readonly hintText: string;
    readonly continueLabel: string;
    readonly abortLabel: string;
    readonly isAnswering: boolean;
    readonly onContinue: () => void;
    readonly onAbort: () => void;
  };
  /** It stands on a card, which frames it already. */
  readonly isOnCard?: boolean;
};

/** Follows one operation over many items. */
export function OperationProgressBand({
  label,
  band,
  cancelling,
  closingText,
  resuming,
  isOnCard = false,
}: OperationProgressBandInputs) {
  const frameClass = 'rounded-lg border px-3 py-2.5';
  return (
    <div
      className={cn(
        'flex flex-col gap-2',
        resuming
          ? [frameClass, 'border-warning-line bg-warning-ground']
          : !isOnCard && [frameClass, 'border-line bg-white'],
      )}
    >
      <div className={cn('flex items-center gap-2', resuming || isOnCard ? 'text-sm' : 'text-xs')}>
        <div className="flex min-w-0 grow flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-medium">{label}</span>
          <span className="tabular-nums">{band.countText}</span>
          {resuming && (
            <span className="ml-auto font-semibold text-warning">{resuming.stoppedText}</span>
          )}
          {!resuming && band.waitingText && (
            <span className="text-warning">{band.waitingText}</span>
          )}
          {closingText && <span className="ml-auto text-xs text-ink-faint">{closingText}</span>}
        </div>
        {cancelling && !closingText && !band.isFinished && (
          <span className="flex shrink-0 items-center gap-1">
            <button
              type="button"
              disabled={cancelling.isCancelling}
              onClick={cancelling.onCancel}
              className={cn(buttonSecondaryDangerClass, buttonSizeClass.small)}
            >
              {cancelling.isCancelling ? '中止しています…' : '中止'}
            </button>
            {cancelling.hintText && (
              <InfoHint label="途中で止めたとき">{cancelling.hintText}</InfoHint>
            )}
          </span>
        )}
      </div>
      <div
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={band.percent}
        className={cn(
          'h-1.5 overflow-hidden rounded-full',
          resuming ? 'bg-warning-line' : 'bg-fill',
        )}
      >
        <div
          className={cn(
            'h-full rounded-full transition-[width] duration-300',
            resuming ? 'bg-warning' : band.isFinished ? 'bg-line-strong' : 'bg-accent',
          )}
          style={{ width: `${band.percent}%` }}
        />
      </div>
      {resuming && (
        <>
          <p className="text-xs">{wholeCounts(resuming.hintText)}</p>
          <div className="grid max-w-lg grid-cols-2 gap-2">
            <button
              type="button"
              disabled={resuming.isAnswering}
              onClick={resuming.onContinue}
              className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
            >
              {resuming.continueLabel}
            </button>
            <button
              type="button"
              disabled={resuming.isAnswering}
              onClick={resuming.onAbort}
              className={cn(buttonSecondaryDangerClass, buttonSizeClass.medium)}
            >
              {resuming.abortLabel}
            </button>
          </div>
        </>
      )}
    </div>
  );
}
