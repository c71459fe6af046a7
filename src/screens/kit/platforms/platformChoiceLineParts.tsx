import { ChevronRightIcon, ExternalLinkIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  type PlatformChoice,
  type PlatformChoiceLineActionKind,
  PlatformChoiceListShape,
  PlatformChoiceStatusTone,
  platformChoiceLineActionWordsOf,
} from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { buttonLinkClass, buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformLogo } from './PlatformLogo.tsx';

export type PlatformLineTextsInputs = {
  readonly choice: PlatformChoice;
  readonly statusText?: string;
  readonly statusTone?: PlatformChoiceStatusTone;
  readonly isUnavailableReasonVisuallyHidden?: boolean;
  /** Stands in the place of the logo. */
  readonly platformMark?: ReactNode;
};

type ShapeClasses = Readonly<
  Record<'list' | 'line' | 'checkboxColumn' | 'body' | 'name' | 'status' | 'chevron', string>
>;

export const CLASSES_OF_SHAPE: Readonly<Record<PlatformChoiceListShape, ShapeClasses>> = {
  [PlatformChoiceListShape.FRAMED]: {
    list: linedSurfaceClass,
    line: '',
    checkboxColumn: 'w-11',
    body: 'min-h-12 pointer-coarse:min-h-13',
    name: '',
    status: '',
    chevron: 'flex',
  },
  [PlatformChoiceListShape.LINED]: {
    list: 'border-y border-line',
    line: 'relative not-first:before:absolute not-first:before:inset-x-0 not-first:before:top-0 not-first:before:h-px not-first:before:bg-line pointer-coarse:before:left-4',
    checkboxColumn: 'w-12 pointer-coarse:w-13.5',
    body: 'min-h-13 pointer-coarse:min-h-15',
    name: 'truncate font-medium',
    status: '',
    chevron: 'hidden pointer-coarse:flex',
  },
};

const CLASS_OF_STATUS_TONE: Readonly<Record<PlatformChoiceStatusTone, string>> = {
  [PlatformChoiceStatusTone.PLAIN]: 'text-ink-faint',
  [PlatformChoiceStatusTone.ON_SALE]: 'font-medium text-success',
  [PlatformChoiceStatusTone.ATTENTION]: 'font-semibold text-warning',
  [PlatformChoiceStatusTone.DANGER]: 'font-semibold text-danger',
};

export function PlatformLineTexts({
  choice: { platform, unavailableReason },
  platformMark,
  statusText,
  statusTone = PlatformChoiceStatusTone.PLAIN,
  isUnavailableReasonVisuallyHidden = false,
  shape,
  descriptionId,
}: PlatformLineTextsInputs & {
  readonly shape: PlatformChoiceListShape;
  readonly descriptionId: string;
}) {
  const classes = CLASSES_OF_SHAPE[shape];
  return (
    <>
      <span aria-hidden="true" className="flex shrink-0">
        {platformMark ?? <PlatformLogo platform={platform} isDecorative />}
      </span>
      <span className="flex min-w-0 flex-1 flex-col">
        <span data-platform-choice-name="" className={classes.name}>
          {platform.platformName}
        </span>
        {(statusText || unavailableReason) && (
          <span id={descriptionId} className="flex min-w-0 flex-col text-xs">
            {statusText && (
              <span className={cn(CLASS_OF_STATUS_TONE[statusTone], classes.status)}>
                {statusText}
              </span>
            )}
            {unavailableReason && (
              <span className={isUnavailableReasonVisuallyHidden ? 'sr-only' : 'text-ink-faint'}>
                {unavailableReason}
              </span>
            )}
          </span>
        )}
      </span>
    </>
  );
}

export function PlatformLineActionButton({
  kind,
  onAct,
  platformName,
}: {
  readonly kind: PlatformChoiceLineActionKind;
  readonly onAct: () => void;
  readonly platformName: string;
}) {
  const words = platformChoiceLineActionWordsOf(kind, platformName);
  return (
    <button
      type="button"
      data-platform-choice-line-action={kind}
      aria-label={words.accessibleName}
      title={words.hint ?? undefined}
      onClick={() => onAct()}
      className={words.visibleText === null ? cn(buttonQuietClass, 'size-7 p-0') : buttonLinkClass}
    >
      {words.visibleText ?? <ExternalLinkIcon aria-hidden="true" />}
    </button>
  );
}

export function PlatformLineChevron({ className }: { readonly className?: string }) {
  return (
    <ChevronRightIcon
      aria-hidden="true"
      data-platform-choice-chevron=""
      className={cn('size-4 shrink-0 text-mark', className)}
    />
  );
}
