import type { ReactNode } from 'react';
import {
  SummaryLineShape,
  SummaryPlacement,
  SummaryTone,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { useSummaryLineFrameLook } from './summaryLineFrameLook.tsx';

export type SummaryLineTextsInputs = {
  readonly label: ReactNode;
  readonly description?: ReactNode;
  /** The short value of what the line opens. */
  readonly summary?: ReactNode;
  readonly summaryTone?: SummaryTone;
  readonly summaryPlacement?: SummaryPlacement;
};

export function SummaryLineTexts({
  label,
  description,
  summary,
  summaryTone = SummaryTone.PLAIN,
  summaryPlacement = SummaryPlacement.BESIDE_LABEL,
  labelClass,
}: SummaryLineTextsInputs & { readonly labelClass: string }) {
  const { lineShape, restingNameWeightClass } = useSummaryLineFrameLook();
  const classes = summary ? classesOf(summaryPlacement, lineShape) : CLASSES_WITHOUT_SUMMARY;
  return (
    <span className={cn('flex min-w-0 flex-1', classes.both)}>
      <span className={cn('flex min-w-0 flex-col gap-0.5', classes.labelArea)}>
        <span className={cn(restingNameWeightClass, labelClass)}>{label}</span>
        {description && <span className="text-xs text-ink-faint">{description}</span>}
      </span>
      {summary && (
        <span
          data-summary-tone={summaryTone}
          className={cn('min-w-0', CLASS_OF_TONE[summaryTone], classes.summary)}
        >
          {typeof summary === 'string' ? wholeCounts(summary) : summary}
        </span>
      )}
    </span>
  );
}

const CLASS_OF_TONE: Readonly<Record<SummaryTone, string>> = {
  [SummaryTone.PLAIN]: 'text-ink-faint',
  [SummaryTone.ATTENTION]: 'font-semibold text-warning',
  [SummaryTone.DANGER]: 'text-danger',
};

type TextClasses = Readonly<Record<'both' | 'labelArea' | 'summary', string>>;

const CLASSES_WITHOUT_SUMMARY: TextClasses = { both: '', labelArea: 'flex-1', summary: '' };

function classesOf(placement: SummaryPlacement, shape: SummaryLineShape): TextClasses {
  const beside = BESIDE_CLASSES_OF_SHAPE[shape];
  switch (placement) {
    case SummaryPlacement.BESIDE_LABEL:
      return {
        both: 'items-center gap-3',
        labelArea: beside.labelArea,
        summary: cn(beside.summary, 'truncate'),
      };
    case SummaryPlacement.BESIDE_LABEL_WRAPPING:
      return {
        both: 'items-center gap-3',
        labelArea: beside.labelArea,
        summary: beside.summary,
      };
    case SummaryPlacement.BELOW_LABEL_ON_NARROW:
      return {
        both: 'flex-col gap-0.5 @placement/summary-line:flex-row @placement/summary-line:items-center @placement/summary-line:gap-3',
        labelArea: '@placement/summary-line:flex-1',
        summary:
          'text-xs @placement/summary-line:max-w-[45%] @placement/summary-line:truncate @placement/summary-line:text-right @placement/summary-line:text-sm',
      };
    case SummaryPlacement.BELOW_LABEL_TWO_LINES:
      return { both: 'flex-col gap-0.5', labelArea: '', summary: 'line-clamp-2 text-xs' };
  }
}

const BESIDE_CLASSES_OF_SHAPE: Readonly<Record<SummaryLineShape, Omit<TextClasses, 'both'>>> = {
  [SummaryLineShape.BOXED]: { labelArea: 'flex-1', summary: 'max-w-[60%] text-right' },
  [SummaryLineShape.FLUSH_PHONE]: { labelArea: 'max-w-[60%]', summary: 'flex-1 text-right' },
  [SummaryLineShape.FLUSH_WIDE]: { labelArea: 'w-38 shrink-0', summary: 'flex-1' },
  [SummaryLineShape.PANEL]: { labelArea: 'w-35 shrink-0', summary: 'flex-1' },
};
