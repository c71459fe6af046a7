import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import { QUESTION_PHOTO_SIZE_CLASS } from '#screens/kit/photos/sameItemReviewClasses.ts';
import {
  type ImportScreenSetup,
  SnapshotListingState,
  TitleMatch,
} from '#screens/server/imports/listingSnapshots.ts';
import { priceOfCounterpart } from './questionNotes.ts';
import type { SameItemQuestion } from './sameItemAnswers.ts';
import {
  type Counterpart,
  CounterpartKind,
  type CounterpartListing,
} from './sameItemReviewPlan.ts';
import {
  priceDifferenceText,
  questionListingCounterpartHeading,
  SAME_ITEM_WORDS,
} from './sameItemWords.ts';

type Platforms = ImportScreenSetup['platforms'];

type Side = {
  readonly heading: string;
  readonly title: string;
  readonly price: number | null;
  readonly imageUrl: string | null;
  readonly statusText: string;
  readonly markText: string | null;
};

/** Both things beside each other, with what speaks for and against one item. */
export function SameItemQuestionSides({
  listing,
  counterpart,
  platforms,
}: SameItemQuestion & { readonly platforms: Platforms }) {
  const counterpartPrice = priceOfCounterpart(counterpart);
  const titleMatch =
    counterpart.kind === CounterpartKind.PRODUCT
      ? counterpart.product.titleMatch
      : counterpart.listing.titleMatch;
  const isPriceSame = counterpartPrice === listing.price;
  return (
    <div className="flex flex-col gap-3">
      <div className="grid grid-cols-2 gap-3">
        <SideCard
          side={{
            ...listingSideOf(listing, platforms),
            heading: SAME_ITEM_WORDS.questionListingHeading,
          }}
        />
        <SideCard side={counterpartSideOf(counterpart, platforms)} />
      </div>
      <div className="flex flex-wrap gap-2">
        {titleMatch && <Chip text={TITLE_MATCH_TEXTS[titleMatch]} />}
        {counterpartPrice !== null && (
          <Chip
            text={
              isPriceSame
                ? SAME_ITEM_WORDS.priceSame
                : priceDifferenceText(Math.abs(counterpartPrice - listing.price))
            }
            className={
              isPriceSame ? 'bg-success-ground text-success' : 'bg-warning-ground text-warning'
            }
          />
        )}
      </div>
    </div>
  );
}

function SideCard({
  side: { heading, imageUrl, markText, price, statusText, title },
}: {
  readonly side: Side;
}) {
  return (
    <section aria-label={heading} className="flex min-w-0 flex-col gap-1.5 text-sm">
      <h3 className="text-xs font-medium text-ink-faint">{heading}</h3>
      <ListingPhoto imageUrl={imageUrl} sizeClass={QUESTION_PHOTO_SIZE_CLASS} />
      <p className="font-medium wrap-anywhere">{title}</p>
      <p className="min-h-6 text-base font-semibold">
        <YenAmount amount={price} />
      </p>
      <p className="text-xs text-ink-faint">{statusText}</p>
      {markText !== null && <p className="text-xs font-medium text-warning">{markText}</p>}
    </section>
  );
}

function Chip({ text, className }: { readonly text: string; readonly className?: string }) {
  return (
    <span
      className={cn('rounded-md bg-fill px-2 py-1 text-xs font-medium text-ink-soft', className)}
    >
      {text}
    </span>
  );
}

function counterpartSideOf(counterpart: Counterpart, platforms: Platforms): Side {
  if (counterpart.kind === CounterpartKind.LISTING) {
    return listingSideOf(counterpart.listing, platforms);
  }
  const {
    coverImageUrl,
    isPreviouslyLinkedProduct,
    listedPlatformCodes = [],
    name,
    price,
    stockQuantity,
  } = counterpart.product;
  const listedText =
    listedPlatformCodes.length > 0
      ? `${listedPlatformCodes.map((code) => platformNameOf(code, platforms)).join('・')}に出品中`
      : SAME_ITEM_WORDS.notListedAnywhere;
  return {
    heading: SAME_ITEM_WORDS.questionProductHeading,
    title: name,
    price: price ?? null,
    imageUrl: coverImageUrl ?? null,
    statusText: stockQuantity === undefined ? listedText : `在庫 ${stockQuantity}・${listedText}`,
    markText: isPreviouslyLinkedProduct ? SAME_ITEM_WORDS.previouslyLinkedMark : null,
  };
}

function listingSideOf(
  {
    firstImageUrl,
    listingState,
    platformCode,
    price,
    title,
  }: Pick<
    CounterpartListing,
    'firstImageUrl' | 'listingState' | 'platformCode' | 'price' | 'title'
  >,
  platforms: Platforms,
): Side {
  const platformName = platformNameOf(platformCode, platforms);
  return {
    heading: questionListingCounterpartHeading(platformName),
    title,
    price,
    imageUrl: firstImageUrl,
    statusText:
      listingState === SnapshotListingState.PAUSED
        ? `${platformName}・公開停止中`
        : `${platformName}に出品中`,
    markText: null,
  };
}

const TITLE_MATCH_TEXTS: Readonly<Record<TitleMatch, string>> = {
  [TitleMatch.SAME]: SAME_ITEM_WORDS.titleSame,
  [TitleMatch.HEAD_SAME]: SAME_ITEM_WORDS.titleHeadSame,
  [TitleMatch.WORDS_CONTAINED]: SAME_ITEM_WORDS.titleWordsContained,
};
