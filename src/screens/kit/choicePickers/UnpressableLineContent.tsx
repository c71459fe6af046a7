import type { ReactNode } from 'react';
import { SummaryLineShape } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  SIDE_ROOM_CLASS_OF_SHAPE,
  useSummaryLineFrameLook,
} from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';

/** For a field in an unpressable line: the free room, but no wider than a text reads with ease. */
export const UNPRESSABLE_LINE_FIELD_WIDTH_CLASS = 'max-w-[36rem] min-w-0 flex-1';

type UnpressableLineContentInputs = {
  readonly label: string;
  /** After the label, such as the mark of a required setting. */
  readonly labelMark?: ReactNode;
  /** Under the line. */
  readonly note?: ReactNode;
  /** Beside the label: a field, or a short guide. */
  readonly children?: ReactNode;
};

/** A line that looks like the picker lines around it, but opens nothing. */
export function UnpressableLineContent({
  label,
  labelMark,
  note,
  children,
}: UnpressableLineContentInputs) {
  const { lineShape, unpressableLineClass } = useSummaryLineFrameLook();
  return (
    <fieldset aria-label={label} className="min-w-0">
      <div className={unpressableLineClass}>
        <ChoiceLineLabel label={label} labelMark={labelMark} />
        <div
          className={cn(
            'flex min-w-0 flex-1 items-center',
            !isValueAfterLabel(lineShape) && 'justify-end',
          )}
        >
          {children}
        </div>
      </div>
      {note && <ChoiceLineNote isUnderValue={Boolean(children)}>{note}</ChoiceLineNote>}
    </fieldset>
  );
}

/** The labels of these shapes are a column of their own, and the values another. */
export function isValueAfterLabel(shape: SummaryLineShape): boolean {
  return shape === SummaryLineShape.FLUSH_WIDE || shape === SummaryLineShape.PANEL;
}

export function ChoiceLineLabel({
  label,
  labelMark,
}: Pick<UnpressableLineContentInputs, 'label' | 'labelMark'>) {
  const { lineShape, restingNameWeightClass } = useSummaryLineFrameLook();
  return (
    <span
      data-choice-line-label=""
      className={cn(
        'flex shrink-0 flex-wrap items-center gap-x-2 gap-y-0.5',
        restingNameWeightClass,
        LABEL_CLASS_OF_SHAPE[lineShape],
      )}
    >
      {label}
      {labelMark}
    </span>
  );
}

export function ChoiceLineNote({
  id,
  isUnderValue,
  children,
}: {
  readonly id?: string;
  /** Where the values are a column, the note stands in it. */
  readonly isUnderValue: boolean;
  readonly children: ReactNode;
}) {
  const { lineShape } = useSummaryLineFrameLook();
  return (
    <div
      id={id}
      data-choice-line-note=""
      className={cn(
        'flex flex-col gap-1 pb-3 text-xs text-ink-faint',
        SIDE_ROOM_CLASS_OF_SHAPE[lineShape],
        isUnderValue && VALUE_START_CLASS_OF_SHAPE[lineShape],
      )}
    >
      {children}
    </div>
  );
}

const LABEL_CLASS_OF_SHAPE: Readonly<Record<SummaryLineShape, string>> = {
  [SummaryLineShape.BOXED]: 'max-w-1/2 font-normal',
  [SummaryLineShape.FLUSH_PHONE]: 'max-w-[60%]',
  [SummaryLineShape.FLUSH_WIDE]: 'w-38',
  [SummaryLineShape.PANEL]: 'w-35',
};

/** The room at the side, the label and the gap after it. */
const VALUE_START_CLASS_OF_SHAPE: Partial<Record<SummaryLineShape, string>> = {
  [SummaryLineShape.FLUSH_WIDE]: 'pl-45',
  [SummaryLineShape.PANEL]: 'pl-41',
};
