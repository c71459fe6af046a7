import { CircleCheckIcon, InfoIcon, type LucideIcon, TriangleAlertIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';

export enum SnapshotRemarkTone {
  /** A point to check. */
  CHECK = 'CHECK',
  /** An answered question. */
  ANSWERED = 'ANSWERED',
  /** A warning. */
  NOTICE = 'NOTICE',
}

export type SnapshotListingLineInputs = {
  readonly title: string;
  readonly imageUrl: string | null;
  readonly priceElement: ReactNode;
  readonly platform: PicturedPlatform;
  /** Beside the marketplace's logo. */
  readonly caption: string;
  readonly remarkTexts: readonly string[];
  readonly remarkTone?: SnapshotRemarkTone;
  /** Why the line can't be selected. */
  readonly reasonText?: string;
  /** The line is joined with its neighbours. */
  readonly isGrouped?: boolean;
  readonly isCurrent?: boolean;
  /** Such as a check box. Not shown where the whole line is pressed. */
  readonly leading?: ReactNode;
  readonly onPress?: () => void;
};

const contentClass = 'flex w-full items-start gap-3 px-4 py-3 text-left @pane/screen:items-center';

/** A listing as it was read from a marketplace. Stands in a list. */
export function SnapshotListingLine({
  isGrouped = false,
  isCurrent = false,
  leading,
  onPress,
  ...texts
}: SnapshotListingLineInputs) {
  const hasLeading = Boolean(leading) && !onPress;
  return (
    <li
      aria-current={!onPress && isCurrent ? true : undefined}
      className={cn(
        // The hairline above a line begins where the texts do.
        'relative before:absolute before:top-0 before:right-0 before:h-px before:bg-line first:before:hidden',
        hasLeading ? 'before:left-[9.25rem]' : 'before:left-[5.75rem]',
        isCurrent && 'bg-accent-ground',
        isGrouped &&
          'after:pointer-events-none after:absolute after:inset-y-0 after:left-0 after:w-[3px] after:bg-accent-line',
      )}
    >
      {onPress ? (
        <button
          type="button"
          onClick={onPress}
          className={cn(
            contentClass,
            'transition-colors duration-100 hover:bg-ink/4 active:bg-ink/8',
            focusRingInsideClass,
          )}
        >
          <ListingContent {...texts} />
        </button>
      ) : (
        <div className={contentClass}>
          {hasLeading && (
            <div className="flex h-16 w-11 shrink-0 items-center justify-center">{leading}</div>
          )}
          <ListingContent {...texts} />
        </div>
      )}
    </li>
  );
}

function ListingContent({
  title,
  imageUrl,
  priceElement,
  platform,
  caption,
  remarkTexts,
  remarkTone = SnapshotRemarkTone.NOTICE,
  reasonText,
}: Omit<SnapshotListingLineInputs, 'isGrouped' | 'isCurrent' | 'leading' | 'onPress'>) {
  const { icon: RemarkIcon, className: remarkClass } = LOOK_OF_REMARK_TONE[remarkTone];
  return (
    <>
      <ListingPhoto imageUrl={imageUrl} sizeClass="size-16" />
      <div className="grid min-w-0 flex-1 gap-x-4 gap-y-1 wrap-anywhere @pane/screen:grid-cols-[minmax(0,1fr)_14rem_6rem] @pane/screen:items-center">
        <div className="line-clamp-2 text-sm font-medium">{title}</div>
        <div className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1 @pane/screen:contents">
          <span className="text-base font-semibold tabular-nums @pane/screen:col-start-3 @pane/screen:row-start-1 @pane/screen:text-right">
            {priceElement}
          </span>
          <span className="flex min-w-0 items-center gap-1.5 text-xs text-ink-faint @pane/screen:col-start-2 @pane/screen:row-start-1">
            <span aria-hidden="true" className="flex">
              <PlatformLogo platform={platform} isDecorative />
            </span>
            <span className="min-w-0">{caption}</span>
          </span>
        </div>
        {remarkTexts.map((text, position) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: the same remark may stand twice
            key={position}
            data-remark-tone={remarkTone}
            className={cn('col-span-full flex items-start gap-1 text-xs', remarkClass)}
          >
            <RemarkIcon aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
            <span>{wholeCounts(text)}</span>
          </div>
        ))}
        {reasonText && (
          <div data-bulk-unselectable-reason="" className="col-span-full text-xs text-ink-faint">
            {wholeCounts(reasonText)}
          </div>
        )}
      </div>
    </>
  );
}

const LOOK_OF_REMARK_TONE: Readonly<
  Record<SnapshotRemarkTone, { readonly icon: LucideIcon; readonly className: string }>
> = {
  [SnapshotRemarkTone.CHECK]: { icon: InfoIcon, className: 'text-accent' },
  [SnapshotRemarkTone.ANSWERED]: { icon: CircleCheckIcon, className: 'text-success' },
  [SnapshotRemarkTone.NOTICE]: { icon: TriangleAlertIcon, className: 'text-warning' },
};
