import { type ReactNode, useId } from 'react';
import type { QuestionCardPosition } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';

type QuestionCardInputs = {
  readonly position: Pick<QuestionCardPosition, 'ordinal' | 'totalCount'>;
  readonly title: string;
  readonly children: ReactNode;
};

/** One question of a row of like questions. */
export function QuestionCard({ position, title, children }: QuestionCardInputs) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={cn(surfaceClass, 'flex flex-col gap-4 p-4')}>
      <div className="flex items-baseline justify-between gap-3">
        <h3 id={titleId} className="min-w-0 text-sm leading-6 font-semibold">
          {title}
        </h3>
        <span className="shrink-0 text-xs text-ink-faint tabular-nums">
          {position.ordinal} 件目 / {position.totalCount} 件
        </span>
      </div>
      {children}
    </section>
  );
}
