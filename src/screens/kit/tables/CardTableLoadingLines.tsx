import {
  CardTableForm,
  CardTableItemLook,
  loadingLineCountOf,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';

export type CardTableLoadingLinesInputs = {
  readonly itemLook: CardTableItemLook;
  readonly form: CardTableForm;
  readonly columnCount: number;
  readonly cellClassName: string;
};

/** Stands in for the rows while their subjects are being read. */
export function CardTableLoadingLines({
  itemLook,
  form,
  columnCount,
  cellClassName,
}: CardTableLoadingLinesInputs) {
  const isLinedCard =
    itemLook === CardTableItemLook.LINED_WITH_PHOTO && form === CardTableForm.CARD;
  return Array.from({ length: loadingLineCountOf(itemLook) }, (_, position) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
    <tr key={position} data-card-loading="" className={cn(form === CardTableForm.CARD && 'block')}>
      <td colSpan={columnCount} className={cellClassName}>
        {isLinedCard ? <LinedCardShape /> : <Skeleton className="h-10 w-full" />}
      </td>
    </tr>
  ));
}

function LinedCardShape() {
  return (
    <div data-card-loading-shape="" className="flex gap-3">
      <Skeleton className="size-20 shrink-0" />
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        {['w-[92%]', 'w-[56%]', 'w-[34%]'].map((width) => (
          <Skeleton key={width} data-card-loading-text="" className={cn('h-3', width)} />
        ))}
        <div className="flex gap-1.5">
          {['1', '2', '3', '4', '5'].map((mark) => (
            <Skeleton key={mark} data-card-loading-mark="" className="size-4" />
          ))}
        </div>
      </div>
    </div>
  );
}
