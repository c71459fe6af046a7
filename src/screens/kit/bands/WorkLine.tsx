import { ChevronRightIcon, XIcon } from 'lucide-react';
import {
  shownWorkLineOperationsOf,
  WorkLineOpeningTargetKind,
  WorkLineTone,
} from '#screens/catalogue/bands/workProgressPolicy.ts';
import {
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { WorkLineMark } from './WorkLineMark.tsx';

export type WorkLineOpeningTarget =
  | {
      readonly kind: WorkLineOpeningTargetKind.SCREEN;
      readonly screenPath: string;
      /** Runs when the link is followed at once, without a question about unsaved work. */
      readonly onFollow?: () => void;
    }
  | { readonly kind: WorkLineOpeningTargetKind.PRESS; readonly onPress: () => void };

export type WorkLineOpening = {
  /** For a narrow line. */
  readonly label: string;
  readonly wideLabel: string;
  /** Null when the line opens nothing. */
  readonly target: WorkLineOpeningTarget | null;
};

export type WorkLineOperation = {
  readonly label: string;
  readonly onPress: () => void;
  readonly isPrimary?: boolean;
  readonly isDanger?: boolean;
  readonly isWideOnly?: boolean;
  readonly isSending?: boolean;
};

export type WorkLineInputs = {
  readonly lineLabel: string;
  readonly tone: WorkLineTone;
  readonly title: string;
  readonly titleCount?: string | number | null;
  readonly supplement?: string | null;
  readonly isBoxed?: boolean;
  /** From 0 to 100. */
  readonly progressPercent?: number | null;
  readonly progressLabel?: string | null;
  readonly opening: WorkLineOpening;
  readonly operations?: readonly WorkLineOperation[];
  readonly dismissal?: { readonly label: string; readonly onDismiss: () => void } | null;
};

/** Sums up work that runs or has just ended, in one line. */
export function WorkLine(inputs: WorkLineInputs) {
  const { lineLabel, tone, title, isBoxed = false, progressPercent, opening, dismissal } = inputs;
  const isAttention = tone === WorkLineTone.ATTENTION;
  return (
    <section
      aria-label={lineLabel}
      data-work-line={tone}
      className={cn(
        '@container relative',
        isAttention ? 'bg-warning-ground' : 'bg-white',
        isBoxed && 'overflow-hidden rounded-lg inset-ring',
        isBoxed && (isAttention ? 'inset-ring-warning-line' : 'inset-ring-line'),
      )}
    >
      {typeof progressPercent === 'number' && (
        <div
          role="progressbar"
          aria-label={inputs.progressLabel ?? title}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={progressPercent}
          className={cn('absolute inset-x-0 h-0.5', isBoxed ? 'bottom-0' : 'top-0')}
        >
          <div
            className="h-full bg-accent transition-[width] duration-300"
            style={{ width: `${progressPercent}%` }}
          />
        </div>
      )}
      <div
        data-work-line-row=""
        className="flex min-h-12 flex-wrap items-center gap-x-3 gap-y-2 px-3 py-2 @placement:min-h-10 @placement:py-1"
      >
        <div
          data-work-line-opening=""
          className="relative flex min-w-0 shrink grow basis-[12em] items-center gap-2"
        >
          <span
            data-work-line-mark-box=""
            className="flex size-6 shrink-0 items-center justify-center"
          >
            <WorkLineMark tone={tone} progressPercent={progressPercent ?? null} />
          </span>
          <WorkLineText {...inputs} />
          {opening.target && (
            <>
              <span
                className={cn(
                  'ml-auto inline-flex shrink-0 items-center gap-0.5 text-sm whitespace-nowrap',
                  isAttention ? 'font-semibold text-warning' : 'font-medium text-accent',
                )}
              >
                <span data-opening-label="narrow" className="@placement:hidden">
                  {opening.label}
                </span>
                <span data-opening-label="wide" className="hidden @placement:inline">
                  {opening.wideLabel}
                </span>
                <ChevronRightIcon aria-hidden="true" className="size-4" />
              </span>
              <OpeningCover name={`${title}\u3000${opening.wideLabel}`} target={opening.target} />
            </>
          )}
        </div>
        <Operations operations={shownWorkLineOperationsOf(inputs.operations)} />
        {dismissal && (
          <button
            type="button"
            aria-label={dismissal.label}
            onClick={dismissal.onDismiss}
            className={cn(buttonQuietClass, 'hidden size-8 p-0 @placement:inline-flex')}
          >
            <XIcon aria-hidden="true" />
          </button>
        )}
      </div>
    </section>
  );
}

/** Lies over the opening area, so that the texts beneath it can still be announced. */
function OpeningCover({
  name,
  target,
}: {
  readonly name: string;
  readonly target: WorkLineOpeningTarget;
}) {
  const className = cn('absolute inset-0 rounded-lg', focusRingClass);
  switch (target.kind) {
    case WorkLineOpeningTargetKind.SCREEN:
      return (
        <LinkConfirmingLeaving
          to={target.screenPath}
          aria-label={name}
          data-touch-hit-area=""
          onClick={(event) => {
            if (!event.defaultPrevented) target.onFollow?.();
          }}
          className={className}
        />
      );
    case WorkLineOpeningTargetKind.PRESS:
      return (
        <button
          type="button"
          aria-label={name}
          data-touch-hit-area=""
          onClick={target.onPress}
          className={className}
        />
      );
  }
}

function WorkLineText({ tone, title, titleCount, supplement, progressPercent }: WorkLineInputs) {
  // A progress that moves all the time is not announced.
  const isAnnounced = typeof progressPercent !== 'number' || tone === WorkLineTone.WAITING;
  return (
    <span
      role={isAnnounced ? 'status' : undefined}
      data-work-line-text=""
      className="flex min-w-0 flex-col @placement:flex-row @placement:items-baseline @placement:gap-2"
    >
      <span
        data-work-line-title=""
        className="text-sm font-semibold @placement:flex @placement:min-w-0 @placement:whitespace-pre"
      >
        {/* On a wide line a long title is cut, never its count. */}
        <span className="@placement:truncate">{title}</span>
        {titleCount !== undefined && titleCount !== null && (
          <span
            data-work-line-title-count=""
            className="font-medium whitespace-nowrap text-ink-faint tabular-nums @placement:whitespace-pre"
          >{` ${titleCount}`}</span>
        )}
      </span>
      {supplement && (
        <span
          data-work-line-supplement=""
          className={cn(
            // On a wide line the supplement gets what the title leaves.
            'truncate text-xs tabular-nums @placement:flex-1',
            tone === WorkLineTone.ATTENTION ? 'text-warning' : 'text-ink-faint',
          )}
        >
          {supplement}
        </span>
      )}
    </span>
  );
}

function Operations({ operations }: { readonly operations: readonly WorkLineOperation[] }) {
  if (operations.length === 0) return null;
  const isWideOnly = operations.every((operation) => operation.isWideOnly);
  return (
    <div
      data-work-line-operations=""
      className={cn(
        'w-full gap-2 @placement:flex @placement:w-auto',
        isWideOnly ? 'hidden' : 'flex',
      )}
    >
      {operations.map((operation) => (
        <button
          key={operation.label}
          type="button"
          data-work-line-operation=""
          disabled={operation.isSending}
          aria-busy={operation.isSending}
          onClick={operation.onPress}
          className={cn(
            lookOf(operation),
            buttonSizeClass.medium,
            'flex-1 @placement:flex-none',
            operation.isWideOnly && 'hidden @placement:inline-flex',
          )}
        >
          {operation.label}
        </button>
      ))}
    </div>
  );
}

function lookOf({ isPrimary, isDanger }: WorkLineOperation): string {
  if (isPrimary) return buttonPrimaryClass;
  return isDanger ? buttonSecondaryDangerClass : buttonSecondaryClass;
}
