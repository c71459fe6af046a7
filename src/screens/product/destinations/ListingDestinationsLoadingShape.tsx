import { createPortal } from 'react-dom';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { useListingDecidingBandSlotElement } from './ListingDecidingBandSlot.tsx';

/** Stands in for the marketplaces and their band while the product is read for the first time. */
export function ListingDestinationsLoadingShape() {
  const slotElement = useListingDecidingBandSlotElement();
  const band = (
    <div
      aria-hidden="true"
      className="flex flex-wrap items-center gap-x-4 gap-y-2 border-t border-line bg-white px-4 py-2.5 pointer-coarse:min-h-16"
    >
      <Skeleton className="h-5 min-w-32 grow" />
      <Skeleton className="h-9 min-w-28 grow" />
    </div>
  );
  return (
    <div aria-hidden="true" className={cn(edgeToEdgeSectionClass, 'overflow-clip')}>
      <p className={cn(edgeToEdgeSectionHeadingClass, 'min-h-8')}>出品先</p>
      {LISTING_SCREEN_PLATFORM_CODES.map((platformCode) => (
        <div
          key={platformCode}
          className="flex h-13.75 items-center gap-3 border-line px-4 not-first:border-t"
        >
          <Skeleton className="size-4" />
          <Skeleton className="size-7" />
          <Skeleton className="h-4 w-2/5" />
        </div>
      ))}
      {slotElement ? createPortal(band, slotElement) : band}
    </div>
  );
}
