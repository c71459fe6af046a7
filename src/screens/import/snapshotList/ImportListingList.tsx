import { memo, useCallback } from 'react';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import {
  SnapshotListingLine,
  SnapshotRemarkTone,
} from '#screens/kit/tradesAndListings/SnapshotListingLine.tsx';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import { describeImportListingLine } from '../importList/importListingLine.ts';
import { listingIdentityTextOf } from '../sameItemReview/sameItemReviewPlan.ts';
import type { SnapshotListingView } from '../snapshots/snapshotDescriptions.ts';

type ImportListingListInputs = {
  readonly listings: readonly ListingSnapshot[];
  readonly viewById: ReadonlyMap<number, SnapshotListingView>;
  readonly shownListings: readonly ListingSnapshot[];
  readonly platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  /** Null where nothing can be selected. */
  readonly selection: ListingSelection | null;
  /** Null while nothing can be opened. */
  readonly onOpenListing: ((listing: ListingSnapshot) => void) | null;
  /** What the seller has decided, by the listing's identity. */
  readonly answeredTexts?: ReadonlyMap<string, string>;
  /** Listings that belong together with the line above them. */
  readonly joinedWithPreviousIds?: ReadonlySet<number>;
};

export type ListingSelection = {
  readonly selectedIds: ReadonlySet<number>;
  readonly onToggle: (listingSnapshotId: number) => void;
};

export function ImportListingList({
  listings,
  viewById,
  selection,
  onOpenListing,
  answeredTexts,
  joinedWithPreviousIds,
  ...facts
}: ImportListingListInputs) {
  const latestActions = useLatestValue({ onOpenListing, onToggle: selection?.onToggle });
  const open = useCallback(
    (listing: ListingSnapshot) => latestActions.current.onOpenListing?.(listing),
    [latestActions],
  );
  const toggle = useCallback(
    (listingSnapshotId: number) => latestActions.current.onToggle?.(listingSnapshotId),
    [latestActions],
  );
  if (listings.length === 0) return null;
  const isJoined = (listing: ListingSnapshot | undefined) =>
    listing !== undefined && joinedWithPreviousIds?.has(listing.listingSnapshotId) === true;
  return (
    <ul
      aria-label="フリマの出品"
      // A seller may have thousands of them.
      className="*:[contain-intrinsic-size:auto_5.5rem] *:[content-visibility:auto]"
    >
      {listings.map((listing, index) => {
        const view = viewById.get(listing.listingSnapshotId);
        return (
          view && (
            <Line
              {...facts}
              key={listing.listingSnapshotId}
              listing={listing}
              view={view}
              answeredText={answeredTexts?.get(listingIdentityTextOf(listing))}
              isGrouped={isJoined(listing) || isJoined(listings[index + 1])}
              isSelected={selection?.selectedIds.has(listing.listingSnapshotId) ?? null}
              onToggle={toggle}
              onOpen={onOpenListing && open}
            />
          )
        );
      })}
    </ul>
  );
}

/** Drawn anew only when it changes itself: one tick doesn't draw thousands of lines. */
const Line = memo(function Line({
  listing,
  view,
  shownListings,
  platforms,
  answeredText,
  isGrouped,
  isSelected,
  onToggle,
  onOpen,
}: Pick<ImportListingListInputs, 'shownListings' | 'platforms'> & {
  readonly listing: ListingSnapshot;
  readonly view: SnapshotListingView;
  readonly answeredText: string | undefined;
  readonly isGrouped: boolean;
  /** Null outside the select mode. */
  readonly isSelected: boolean | null;
  readonly onToggle: (listingSnapshotId: number) => void;
  readonly onOpen: ((listing: ListingSnapshot) => void) | null;
}) {
  const line = describeImportListingLine(view, listing, shownListings, platforms);
  const isSelecting = isSelected !== null;
  return (
    <SnapshotListingLine
      title={line.title}
      imageUrl={line.firstImageUrl}
      priceElement={<YenAmount amount={line.price} />}
      platform={line.platform}
      caption={line.caption}
      remarkTexts={answeredText === undefined ? line.checkTexts : [answeredText]}
      remarkTone={
        answeredText === undefined ? SnapshotRemarkTone.CHECK : SnapshotRemarkTone.ANSWERED
      }
      isGrouped={isGrouped}
      {...(isSelecting && {
        reasonText: line.selectionBlockedReason ?? undefined,
        leading: (
          <Checkbox
            aria-label={`${line.title}を選ぶ`}
            disabled={!line.isSelectable}
            checked={isSelected}
            onCheckedChange={() => onToggle(line.listingSnapshotId)}
          />
        ),
      })}
      {...(!isSelecting && line.isPressable && onOpen && { onPress: () => onOpen(listing) })}
    />
  );
});
