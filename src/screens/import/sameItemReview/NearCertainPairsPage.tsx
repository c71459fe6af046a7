import { CheckIcon } from 'lucide-react';
import { DecidingBandArrangement } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { DecidingOperationBand } from '#screens/kit/bands/DecidingOperationBand.tsx';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { accentSelectedClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import {
  PAIR_CARD_GRID_CLASS,
  PAIR_CARD_SHAPE_CLASS,
  PAIR_PHOTO_SIZE_CLASS,
  PAIR_TEXT_AREA_CLASS,
  PAIR_TITLE_LINES_CLASS,
  REVIEW_SIDE_PADDING_CLASS,
} from '#screens/kit/photos/sameItemReviewClasses.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { ReviewStepHead } from './ReviewStepHead.tsx';
import { ReviewStage } from './reviewStages.ts';
import { listingIdentityTextOf, type NearCertainPair } from './sameItemReviewPlan.ts';
import {
  pairPageMergeText,
  pairPageProgressText,
  pairPageSelectionText,
  SAME_ITEM_WORDS,
} from './sameItemWords.ts';

/** Pairs of listings that look like one item; the seller ticks those that are. */
export function NearCertainPairsPage({
  pairs,
  pageIndex,
  pageCount,
  pairCount,
  platforms,
  selectedLeftTexts,
  onToggle,
  onSelectPage,
  onMerge,
  onSkipPage,
  onPreviousPage,
  onSkipAll,
}: {
  readonly pairs: readonly NearCertainPair[];
  readonly pageIndex: number;
  readonly pageCount: number;
  /** On all pages. */
  readonly pairCount: number;
  readonly platforms: ImportScreenSetup['platforms'];
  /** Tells the selected pairs by their left listings. */
  readonly selectedLeftTexts: ReadonlySet<string>;
  readonly onToggle: (leftText: string) => void;
  readonly onSelectPage: (isAll: boolean) => void;
  readonly onMerge: () => unknown;
  readonly onSkipPage: () => unknown;
  /** Null on the first step. */
  readonly onPreviousPage: (() => unknown) | null;
  readonly onSkipAll: () => unknown;
}) {
  const selectedCount = selectedLeftTexts.size;
  const isAllSelected = selectedCount === pairs.length;
  return (
    <section
      data-review-stage={ReviewStage.PAIR_PAGE}
      aria-label={SAME_ITEM_WORDS.pairPageTitle}
      className="flex flex-col gap-3 pt-4 @pane/screen:pt-6"
    >
      <div className={cn(REVIEW_SIDE_PADDING_CLASS, 'flex flex-col gap-2')}>
        <ReviewStepHead
          title={SAME_ITEM_WORDS.pairPageTitle}
          progressText={pairPageProgressText(pageIndex + 1, pageCount, pairCount)}
          onSkipAll={onSkipAll}
        />
        <p className="text-sm leading-6 text-ink-soft">
          {SAME_ITEM_WORDS.pairPageLead}
          <InfoHint label={SAME_ITEM_WORDS.pairPageTitle}>
            {SAME_ITEM_WORDS.pairPageLeadHint}
          </InfoHint>
        </p>
        <div className="flex flex-wrap items-center gap-3">
          <button
            type="button"
            onClick={() => onSelectPage(!isAllSelected)}
            className={cn(buttonSecondaryClass, buttonSizeClass.small)}
          >
            {isAllSelected
              ? SAME_ITEM_WORDS.pairPageUnselectAll
              : SAME_ITEM_WORDS.pairPageSelectAll}
          </button>
          <span role="status" className="text-xs text-ink-faint tabular-nums">
            {pairPageSelectionText(selectedCount, pairs.length)}
          </span>
        </div>
      </div>
      <ul aria-label="同一商品の組" className={PAIR_CARD_GRID_CLASS}>
        {pairs.map((pair) => {
          const leftText = listingIdentityTextOf(pair.leftListing);
          return (
            <li key={leftText} className="flex">
              <PairCard
                pair={pair}
                platforms={platforms}
                isSelected={selectedLeftTexts.has(leftText)}
                onToggle={() => onToggle(leftText)}
              />
            </li>
          );
        })}
      </ul>
      <DecidingOperationBand
        status={{ text: SAME_ITEM_WORDS.pairPageBand, hintText: SAME_ITEM_WORDS.pairPageBandHint }}
        arrangement={DecidingBandArrangement.STACKED}
        secondaryOperations={[
          ...(onPreviousPage
            ? [{ label: SAME_ITEM_WORDS.pairPagePrevious, onPress: onPreviousPage }]
            : []),
          { label: SAME_ITEM_WORDS.pairPageSkip, onPress: onSkipPage },
        ]}
        primaryOperation={{
          label: pairPageMergeText(selectedCount),
          unavailableReason:
            selectedCount === 0 ? SAME_ITEM_WORDS.pairPageNothingSelected : undefined,
          onPress: onMerge,
        }}
      />
    </section>
  );
}

function PairCard({
  pair: { leftListing, rightListing },
  platforms,
  isSelected,
  onToggle,
}: {
  readonly pair: NearCertainPair;
  readonly platforms: ImportScreenSetup['platforms'];
  readonly isSelected: boolean;
  readonly onToggle: () => void;
}) {
  const { price, title } = leftListing;
  const sides = [leftListing, rightListing].map(
    ({ firstImageUrl, listingSnapshotId, platformCode }) => ({
      listingSnapshotId,
      firstImageUrl,
      platform: { platformCode, platformName: platformNameOf(platformCode, platforms) },
    }),
  );
  const platformNames = sides.map(({ platform }) => platform.platformName).join('と');
  return (
    <label
      className={cn(
        surfaceClass,
        PAIR_CARD_SHAPE_CLASS,
        'relative w-full p-3 hover:border-line-strong has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-offset-2',
        isSelected && accentSelectedClass,
      )}
    >
      <span className="flex gap-1.5">
        {sides.map(({ firstImageUrl, listingSnapshotId, platform }) => (
          <ListingPhoto
            key={listingSnapshotId}
            imageUrl={firstImageUrl}
            sizeClass={PAIR_PHOTO_SIZE_CLASS}
            platform={platform}
          />
        ))}
      </span>
      <span className={PAIR_TEXT_AREA_CLASS}>
        <span className={cn(PAIR_TITLE_LINES_CLASS, 'text-sm wrap-anywhere')}>{title}</span>
        <span className="block font-semibold">
          <YenAmount amount={price} />
        </span>
      </span>
      {isSelected && (
        <CheckIcon
          aria-hidden="true"
          className="absolute top-2 right-2 size-5 rounded-full bg-accent p-0.5 text-white"
        />
      )}
      <input
        type="checkbox"
        aria-label={`${title}、${price}円、${platformNames}`}
        checked={isSelected}
        onChange={onToggle}
        className="absolute inset-0 size-full cursor-pointer opacity-0"
      />
    </label>
  );
}
