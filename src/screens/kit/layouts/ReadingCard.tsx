import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Skeleton } from './Skeleton.tsx';

/** Stands where cards and lists will be, until they are read. */
export function ReadingCard({
  text,
  lineCount = 5,
}: {
  readonly text: string;
  readonly lineCount?: number;
}) {
  return (
    <div data-reading-card="" className={cn(surfaceClass, 'w-full')}>
      <p role="status" className="px-4 pt-3 text-sm text-ink-faint">
        {text}
      </p>
      <div aria-hidden="true" className="divide-y divide-line">
        {Array.from({ length: lineCount }, (_, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
          <div key={position} className="flex flex-col gap-2 px-4 py-3">
            <Skeleton className="h-3 w-[60%]" />
            <Skeleton className="h-3 w-[34%]" />
          </div>
        ))}
      </div>
    </div>
  );
}
