import {
  CameraIcon,
  ChevronRightIcon,
  ImagesIcon,
  type LucideIcon,
  ScissorsIcon,
  Undo2Icon,
} from 'lucide-react';
import type { CSSProperties } from 'react';
import {
  DecidingBandArrangement,
  DecidingBandPinning,
  DecidingOperationIcon,
  type DecidingProgress,
  DecidingStatusTone,
  progressPercentOf,
  shownSecondaryOperationsOf,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';

export type DecidingOperation = {
  readonly label: string;
  /** The operation is held until the promise ends, if it gives one. */
  readonly onPress: () => unknown;
  /** Why the operation can't be carried out now. */
  readonly unavailableReason?: string;
  /** The reason may just have passed: `onPress` looks again, and tells what still stands in the way. */
  readonly isReasonLookedInto?: boolean;
  readonly isSending?: boolean;
  readonly icon?: DecidingOperationIcon;
};

export type DecidingStatus = {
  readonly text: string;
  readonly hintText?: string;
  readonly supplement?: string;
  readonly tone?: DecidingStatusTone;
  readonly supplementTone?: DecidingStatusTone;
  /** The status opens something. */
  readonly onPress?: () => void;
};

export type DecidingOperationBandInputs = {
  readonly status?: DecidingStatus | null;
  readonly primaryOperation: DecidingOperation;
  readonly secondaryOperations?: readonly DecidingOperation[];
  readonly arrangement?: DecidingBandArrangement;
  readonly pinning?: DecidingBandPinning;
  readonly progress?: DecidingProgress | null;
};

/** The band with which the seller decides and moves on. */
export function DecidingOperationBand({
  status,
  primaryOperation,
  secondaryOperations,
  arrangement = DecidingBandArrangement.SIDE_BY_SIDE,
  pinning = DecidingBandPinning.NARROW_SCREEN_BOTTOM,
  progress,
}: DecidingOperationBandInputs) {
  const isColumn = arrangement === DecidingBandArrangement.OPERATIONS_STACKED;
  const isRow = arrangement === DecidingBandArrangement.SIDE_BY_SIDE;
  const isAtEndOfWideBand = isRow && !status;
  const primary = (
    <OperationOfBand
      key="primary"
      operation={primaryOperation}
      place="primary"
      className={cn(
        'font-semibold',
        isColumn
          ? columnButtonClass
          : 'min-w-28 grow-[999] pointer-coarse:min-h-12 pointer-coarse:min-w-31 pointer-coarse:text-base',
        isAtEndOfWideBand && '@pane:grow-0',
      )}
    />
  );
  const secondaries = shownSecondaryOperationsOf(secondaryOperations).map((operation) => (
    <OperationOfBand
      key={operation.label}
      operation={operation}
      place="secondary"
      className={cn(
        isColumn ? ['font-semibold', columnButtonClass] : secondaryButtonClass,
        isAtEndOfWideBand && '@pane:grow-0',
      )}
    />
  ));
  return (
    <div
      data-deciding-operation-band=""
      data-arrangement={arrangement}
      className={cn(
        // The screen keeps room for the band, not for what stands in it.
        '[&_button]:-scroll-mb-20',
        '@container relative border-t border-line bg-white/90 px-4 py-2.5 backdrop-blur-md less-transparency:bg-white less-transparency:backdrop-blur-none pointer-coarse:min-h-16',
        pinning === DecidingBandPinning.NARROW_SCREEN_BOTTOM &&
          'sticky bottom-0 z-band @pane/screen:relative @pane/screen:z-auto',
      )}
      style={progress ? progressStyleOf(progress) : undefined}
    >
      {progress && (
        <div className="absolute -top-px left-0 h-0.5 w-(--deciding-progress-percent) bg-accent transition-[width] duration-300 ease-out" />
      )}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        {status && <Status status={status} hasOwnLine={!isRow} />}
        <div
          className={cn(
            'flex grow gap-2',
            isColumn ? 'flex-col' : 'flex-wrap',
            isAtEndOfWideBand && '@pane:justify-end',
          )}
        >
          {isColumn ? [primary, ...secondaries] : [...secondaries, primary]}
        </div>
      </div>
    </div>
  );
}

/** Grows only on a line without the primary operation. */
const secondaryButtonClass = 'grow pointer-coarse:min-h-12';
const columnButtonClass = 'w-full pointer-coarse:min-h-13 pointer-coarse:text-base';

function progressStyleOf(progress: DecidingProgress): CSSProperties {
  const style: Record<`--${string}`, string> = {
    '--deciding-progress-percent': `${progressPercentOf(progress)}%`,
  };
  return style;
}

const ICON: Readonly<Record<DecidingOperationIcon, LucideIcon>> = {
  [DecidingOperationIcon.CAMERA]: CameraIcon,
  [DecidingOperationIcon.PHOTO_LIBRARY]: ImagesIcon,
  [DecidingOperationIcon.SPLIT]: ScissorsIcon,
  [DecidingOperationIcon.RESTORE]: Undo2Icon,
};

function OperationOfBand({
  operation: { label, icon, ...pressing },
  place,
  className,
}: {
  readonly operation: DecidingOperation;
  readonly place: 'primary' | 'secondary';
  readonly className: string;
}) {
  const Icon = icon && ICON[icon];
  return (
    <OperationButton
      {...pressing}
      data-deciding-operation={place}
      className={cn(
        place === 'primary' ? buttonPrimaryClass : buttonSecondaryClass,
        buttonSizeClass.large,
        className,
      )}
    >
      {Icon && <Icon aria-hidden="true" className="size-4" />}
      {label}
    </OperationButton>
  );
}

const STATUS_CLASS: Readonly<Record<DecidingStatusTone, string>> = {
  [DecidingStatusTone.PLAIN]: 'text-sm text-ink-soft',
  [DecidingStatusTone.ATTENTION]: 'text-base font-semibold text-warning',
  [DecidingStatusTone.DANGER]: 'text-base font-semibold text-danger',
};

const SUPPLEMENT_CLASS: Readonly<Record<DecidingStatusTone, string>> = {
  [DecidingStatusTone.PLAIN]: 'text-ink-faint',
  [DecidingStatusTone.ATTENTION]: 'text-warning',
  [DecidingStatusTone.DANGER]: 'text-danger',
};

function Status({
  status: {
    text,
    hintText,
    supplement,
    tone = DecidingStatusTone.PLAIN,
    supplementTone = DecidingStatusTone.PLAIN,
    onPress,
  },
  hasOwnLine,
}: {
  readonly status: DecidingStatus;
  readonly hasOwnLine: boolean;
}) {
  const hint = hintText && <InfoHint label={text}>{hintText}</InfoHint>;
  const texts = (
    <span className="min-w-0 grow">
      <span className={cn(STATUS_CLASS[tone], phraseWrappingTextClass)}>{wholeCounts(text)}</span>
      {!onPress && hint}
      {supplement && (
        <span className={cn('block text-xs', SUPPLEMENT_CLASS[supplementTone])}>
          {wholeCounts(supplement)}
        </span>
      )}
    </span>
  );
  // Takes the room that the operations leave, which themselves grow only on a line of their own.
  const placeClass = cn(
    'flex min-w-32 grow-[999] items-center',
    hasOwnLine ? 'basis-full @pane:basis-32' : 'basis-32',
  );
  if (!onPress) {
    return (
      <div data-deciding-status="" className={placeClass}>
        {texts}
      </div>
    );
  }
  // The hint is a button too, and so stands beside the status.
  return (
    <div className={placeClass}>
      <button
        type="button"
        data-deciding-status=""
        onClick={onPress}
        className={cn(
          '-mx-2 flex min-w-0 grow items-center gap-2 rounded-lg px-2 py-1 text-left transition-colors duration-100 hover:bg-fill active:bg-pressed pointer-coarse:min-h-12',
          focusRingClass,
        )}
      >
        {texts}
        <ChevronRightIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
      </button>
      {hint}
    </div>
  );
}
