import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';

const FOUR = [1, 2, 3, 4];

/** Stands in for a product that is read for the first time. */
export function ProductScreenLoadingShape() {
  return (
    // biome-ignore lint/a11y/useSemanticElements: no element says that something is being read
    <div role="group" aria-busy="true" aria-label="商品を読み込み中">
      <div aria-hidden="true" className="flex flex-col gap-4">
        <div className={cn(surfaceClass, 'flex flex-col gap-3 p-4')}>
          <div className="flex gap-2 overflow-x-auto">
            {FOUR.map((photo) => (
              <Skeleton key={photo} className="size-22 shrink-0" />
            ))}
          </div>
          <Skeleton className="h-4 w-24" />
          <Skeleton className="h-17" />
          <div className="flex gap-3">
            <Skeleton className="h-12 flex-1" />
            <Skeleton className="h-12 w-38" />
          </div>
        </div>
        <div className={surfaceClass}>
          <p className="px-4 pt-4 pb-2 text-sm font-semibold text-ink-soft">出品先</p>
          {FOUR.map((destination) => (
            <div key={destination} className="flex h-15 items-center gap-3 px-4">
              <Skeleton className="size-5.5 shrink-0" />
              <Skeleton className="size-8 shrink-0" />
              <Skeleton className="h-4 w-[45%]" />
            </div>
          ))}
        </div>
      </div>
    </div>
  );
}
