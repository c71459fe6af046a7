import { cn } from '#screens/kit/basics/cn.ts';
import { edgeToEdgeSectionClass } from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import {
  OVERVIEW_COLUMNS_CLASS,
  OVERVIEW_FIELDS_CLASS,
  OVERVIEW_PLACE_CLASS,
  OVERVIEW_SURFACE_FROM_WIDE_CLASS,
  SHOWN_FROM_WIDE_OVERVIEW_CLASS,
} from '#screens/kit/photos/overviewClasses.ts';
import {
  PHOTO_STRIP_LIST_CLASS,
  PHOTO_STRIP_TILE_CLASS,
} from '#screens/kit/photos/PhotoStripParts.tsx';
import { BackToList } from './ProductHeadingBand.tsx';
import { TopBandForm, useTopBandForm } from './topBandForm.tsx';

// Grey shapes stand in for a product that is read for the first time, each in the place of what will be there.

const PHOTOS = [1, 2, 3];
const DETAIL_LINES = [1, 2];

export function ProductScreenLoadingShape() {
  return (
    // biome-ignore lint/a11y/useSemanticElements: no element says that something is being read
    <div
      role="group"
      aria-busy="true"
      aria-label="商品を読み込み中"
      className={OVERVIEW_PLACE_CLASS}
    >
      <div
        aria-hidden="true"
        className={cn(OVERVIEW_SURFACE_FROM_WIDE_CLASS, OVERVIEW_COLUMNS_CLASS)}
      >
        <div className="flex min-w-0 flex-col gap-2">
          <div className={SHOWN_FROM_WIDE_OVERVIEW_CLASS}>
            <Skeleton className="mb-7.5 aspect-square" />
          </div>
          <div className={PHOTO_STRIP_LIST_CLASS}>
            {PHOTOS.map((photo) => (
              <Skeleton key={photo} className={cn(PHOTO_STRIP_TILE_CLASS, 'aspect-square')} />
            ))}
          </div>
        </div>
        <div className={OVERVIEW_FIELDS_CLASS}>
          <FieldShape className="h-14.5" />
          <div className="grid grid-cols-2 gap-4 pt-0.5">
            <FieldShape className="h-8 pointer-coarse:h-11" />
            <FieldShape className="h-8 pointer-coarse:h-11" />
          </div>
          <div className={SHOWN_FROM_WIDE_OVERVIEW_CLASS}>
            <FieldShape className="h-25" />
            <div className="h-8" />
          </div>
        </div>
      </div>
    </div>
  );
}

/** The way back is there from the start, and the steps to other products stay where they are. */
export function ProductHeadingLoadingShape() {
  const form = useTopBandForm();
  switch (form) {
    case TopBandForm.HEADING_WITH_STATUS:
    case TopBandForm.WHOLE_BAND:
      return (
        <div className="flex min-w-0 flex-1 basis-56 items-center gap-2">
          <BackToList />
          <Skeleton className="h-5 w-48" />
        </div>
      );
    case TopBandForm.MORE_OPERATIONS:
      return <span className="size-11 shrink-0 pointer-fine:size-8" />;
    case TopBandForm.HEADING_READ_ALOUD:
    case TopBandForm.STATUS_BESIDE_FRAME_TITLE:
      return null;
  }
}

export function ProductDetailsLoadingShape() {
  return (
    <div aria-hidden="true" className={cn(edgeToEdgeSectionClass, 'p-4')}>
      <Skeleton className="h-5 w-20" />
      {DETAIL_LINES.map((line) => (
        <div key={line} className="flex h-12 items-center gap-8">
          <Skeleton className="h-4 w-20" />
          <Skeleton className="h-4 w-1/2" />
        </div>
      ))}
    </div>
  );
}

function FieldShape({ className }: { readonly className: string }) {
  return (
    <div className="flex min-w-0 flex-col gap-0.5">
      <Skeleton className="my-0.5 h-4 w-12" />
      <Skeleton className={className} />
    </div>
  );
}
