import { ChevronRightIcon } from 'lucide-react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { NoticeText } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import type { BulkItemTone, BulkOperationDetailLine } from '../bulkOperationDetail.ts';

/** What became of each product. */
export function BulkOperationDetailList({
  lines,
}: {
  readonly lines: readonly BulkOperationDetailLine[];
}) {
  return (
    <ul className={cn(surfaceClass, 'divide-y divide-line')}>
      {lines.map((line) => (
        <li key={line.bulkOperationItemId} className="flex flex-col gap-0.5 px-4 py-3">
          <TargetName line={line} />
          <p className={cn('text-xs', CLASS_OF_TONE[line.tone])}>
            {line.notice ? <NoticeText notice={line.notice} /> : line.stateLabel}
          </p>
        </li>
      ))}
    </ul>
  );
}

function TargetName({
  line: { screenPath, targetName },
}: {
  readonly line: BulkOperationDetailLine;
}) {
  const name = (
    <span className="line-clamp-2 text-sm leading-6 font-medium wrap-anywhere">{targetName}</span>
  );
  if (screenPath === null) return name;
  return (
    <LinkConfirmingLeaving
      to={screenPath}
      className={cn(
        '-mx-2 flex items-center justify-between gap-2 rounded-lg px-2 hover:bg-hover active:bg-fill pointer-coarse:-my-2.5 pointer-coarse:py-2.5',
        focusRingClass,
      )}
    >
      {name}
      <ChevronRightIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
    </LinkConfirmingLeaving>
  );
}

const CLASS_OF_TONE: Readonly<Record<BulkItemTone, string>> = {
  neutral: 'text-ink-soft',
  success: 'text-success',
  warning: 'text-warning',
  danger: 'text-danger',
};
