import type { ReactNode } from 'react';
import { ProductPhotoShape, type TradeNameTag } from '#screens/catalogue/trades/tradeNameTag.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { ProductPhotoBox } from '#screens/kit/photos/ProductPhotoBox.tsx';
import { TradeBadge, TradeNameTagSize, TradePlatformAndPrice } from './TradeNameTagParts.tsx';

export type TradeNameTagLineInputs = {
  readonly nameTag: TradeNameTag;
  readonly isUnread: boolean;
  /** Ends the second line. */
  readonly metaEnd: ReactNode;
  readonly thirdLine?: ReactNode;
  readonly onPhotoUnreadable: (photoUrl: string) => void;
};

const lineClass = 'grid grid-cols-[4.5rem_minmax(0,1fr)] items-center gap-3';
const photoSizeClass = 'size-18';

/** A trade in the list of trades. */
export function TradeNameTagLine({
  nameTag,
  isUnread,
  metaEnd,
  thirdLine,
  onPhotoUnreadable,
}: TradeNameTagLineInputs) {
  return (
    <div className={lineClass}>
      <ProductPhotoBox
        photo={nameTag.photo}
        sizeClass={photoSizeClass}
        onPhotoUnreadable={onPhotoUnreadable}
      />
      <div className="flex min-w-0 flex-col gap-1">
        <div
          data-trade-item-name=""
          className={cn(
            'line-clamp-2 text-sm wrap-anywhere',
            isUnread ? 'font-bold' : 'font-medium',
          )}
        >
          {nameTag.itemName}
        </div>
        <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
          <TradePlatformAndPrice nameTag={nameTag} size={TradeNameTagSize.LINE} />
          {nameTag.isTradeBadgeShownInLine && <TradeBadge badge={nameTag.tradeBadge} />}
          <div className="ml-auto shrink-0">{metaEnd}</div>
        </div>
        {thirdLine}
      </div>
    </div>
  );
}

/** Stands in for the list of trades while it is being read. */
export function TradeNameTagLinesLoading() {
  return (
    <ul aria-hidden="true">
      {BAR_WIDTHS_OF_LINES.map((barWidths) => (
        <li key={barWidths[0]} className={cn(lineClass, 'px-4 py-3')}>
          <ProductPhotoBox
            photo={{ shape: ProductPhotoShape.LOADING }}
            sizeClass={photoSizeClass}
            onPhotoUnreadable={() => {}}
          />
          <div className="flex flex-col gap-2">
            {barWidths.map((width) => (
              <Skeleton key={width} className={cn('h-3', width)} />
            ))}
          </div>
        </li>
      ))}
    </ul>
  );
}

const BAR_WIDTHS_OF_LINES = [
  ['w-[68%]', 'w-[42%]', 'w-[80%]'],
  ['w-[54%]', 'w-[36%]', 'w-[70%]'],
  ['w-[74%]', 'w-[40%]', 'w-[62%]'],
  ['w-[60%]', 'w-[44%]', 'w-[76%]'],
  ['w-[66%]', 'w-[38%]', 'w-[58%]'],
] as const;
