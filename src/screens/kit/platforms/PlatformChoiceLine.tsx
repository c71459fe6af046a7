import { createContext, type ReactNode, useContext, useId } from 'react';
import {
  nextChosenOf,
  type PlatformChoiceLineActionKind,
  PlatformChoiceListShape,
} from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { onlyFirstPress } from '#screens/kit/basics/pressRules.ts';
import {
  CLASSES_OF_SHAPE,
  PlatformLineActionButton,
  PlatformLineChevron,
  PlatformLineTexts,
  type PlatformLineTextsInputs,
} from './platformChoiceLineParts.tsx';

/** A press on the line shows more of the marketplace. */
export type PlatformChoiceDetailOpening = {
  readonly accessibleName: string;
  readonly onOpen: () => void;
};

export type PlatformChoiceLineAction = {
  readonly kind: PlatformChoiceLineActionKind;
  readonly onAct: () => void;
};

type PlatformChoiceLineInputs = PlatformLineTextsInputs & {
  /** Null when the marketplace can't be chosen on this line. */
  readonly onChosenChange: ((isChosen: boolean) => void) | null;
  readonly detailOpening?: PlatformChoiceDetailOpening;
  /** Aligns a line without a check box with lines that have one. */
  readonly isCheckboxColumnReserved?: boolean;
  readonly lineAction?: PlatformChoiceLineAction;
  /** Stands in the place of the action. */
  readonly lineMenu?: ReactNode;
};

const EnclosingShape = createContext(PlatformChoiceListShape.FRAMED);

export function PlatformChoiceLineList({
  groupLabel,
  shape = PlatformChoiceListShape.FRAMED,
  children,
}: {
  readonly groupLabel: string;
  readonly shape?: PlatformChoiceListShape;
  /** The lines. */
  readonly children: ReactNode;
}) {
  return (
    <EnclosingShape value={shape}>
      <fieldset
        aria-label={groupLabel}
        data-platform-choice-list-shape={shape}
        className={cn('min-w-0', CLASSES_OF_SHAPE[shape].list)}
      >
        {children}
      </fieldset>
    </EnclosingShape>
  );
}

export function PlatformChoiceLine({
  onChosenChange,
  detailOpening,
  isCheckboxColumnReserved = false,
  lineAction,
  lineMenu,
  ...texts
}: PlatformChoiceLineInputs) {
  const { choice, statusText } = texts;
  const { platformCode, platformName } = choice.platform;
  const shape = useContext(EnclosingShape);
  const classes = CLASSES_OF_SHAPE[shape];
  const checkboxId = useId();
  const descriptionId = useId();
  const describedBy = statusText || choice.unavailableReason ? descriptionId : undefined;
  const hasTrailing = Boolean(lineMenu ?? lineAction);
  const columnClass = cn('flex shrink-0 items-center justify-center', classes.checkboxColumn);
  const bodyClass = cn(
    'flex min-w-0 flex-1 items-center gap-3 py-2 pr-3 text-left text-sm',
    onChosenChange === null && !isCheckboxColumnReserved && 'pl-4',
    classes.body,
  );

  const checkbox = onChosenChange && (
    <Checkbox
      id={checkboxId}
      aria-label={platformName}
      aria-describedby={describedBy}
      aria-disabled={Boolean(choice.unavailableReason)}
      checked={choice.isChosen}
      // Chosen lines may stand apart from the others: another one has come to where the press was.
      onClick={onlyFirstPress(() => {
        const isChosen = nextChosenOf(choice);
        if (isChosen !== null) onChosenChange(isChosen);
      })}
      className="aria-disabled:cursor-not-allowed aria-disabled:opacity-50"
    />
  );
  const bodyTexts = <PlatformLineTexts {...texts} shape={shape} descriptionId={descriptionId} />;

  const drawBody = () => {
    if (detailOpening) {
      return (
        <button
          type="button"
          aria-label={detailOpening.accessibleName}
          aria-describedby={describedBy}
          data-platform-choice-body=""
          onClick={() => detailOpening.onOpen()}
          className={cn(
            bodyClass,
            focusRingInsideClass,
            'transition-colors duration-100 hover:bg-hover active:bg-fill',
          )}
        >
          {bodyTexts}
          {!hasTrailing && <PlatformLineChevron className={classes.chevron} />}
        </button>
      );
    }
    return checkbox ? (
      <label htmlFor={checkboxId} data-platform-choice-body="" className={bodyClass}>
        {bodyTexts}
      </label>
    ) : (
      <div data-platform-choice-body="" className={bodyClass}>
        {bodyTexts}
      </div>
    );
  };

  return (
    <div
      data-platform-choice={platformCode}
      className={cn(
        'flex',
        checkbox && !detailOpening && 'transition-colors duration-100 hover:bg-hover',
        classes.line,
      )}
    >
      {/* Apart from the body: choosing a marketplace brings details, and the next press may be under way. */}
      {checkbox ? (
        <label htmlFor={checkboxId} className={columnClass}>
          {checkbox}
        </label>
      ) : (
        isCheckboxColumnReserved && <span aria-hidden="true" className={columnClass} />
      )}
      {drawBody()}
      {hasTrailing && (
        <div className="flex shrink-0 items-center pr-2">
          {lineMenu ??
            (lineAction && (
              <PlatformLineActionButton {...lineAction} platformName={platformName} />
            ))}
          {detailOpening && (
            // For the pointer only: the keyboard and assistive technology have the body.
            <button
              type="button"
              aria-hidden="true"
              tabIndex={-1}
              onClick={() => detailOpening.onOpen()}
              className={cn('h-11 items-center px-1', classes.chevron)}
            >
              <PlatformLineChevron />
            </button>
          )}
        </div>
      )}
    </div>
  );
}
