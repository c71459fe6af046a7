import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  ImportScreenSetup,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import { type SameItemAnswerState, sameItemGroupsOf } from '../sameItemReview/sameItemAnswers.ts';
import { allCounterpartsOf, listingIdentityTextOf } from '../sameItemReview/sameItemReviewPlan.ts';
import {
  type SameItemSettlement,
  similarProductsOf,
} from '../sameItemReview/sameItemSettlement.ts';
import {
  lineAnsweredBundleText,
  lineAnsweredLinkText,
  lineHasSameTitleListingText,
  SAME_ITEM_WORDS,
} from '../sameItemReview/sameItemWords.ts';
import {
  hasPreviouslyLinkedProduct,
  hasSimilarCandidates,
} from '../similarCandidates/similarCandidatesQuestion.ts';
import type { SnapshotListingView } from '../snapshots/snapshotDescriptions.ts';

export type ImportListingLine = {
  readonly listingSnapshotId: number;
  readonly title: string;
  readonly price: number;
  readonly firstImageUrl: string | null;
  readonly platform: ImportScreenSetup['platforms'][number];
  readonly caption: string;
  /** Why the seller is asked before the listing is imported. */
  readonly checkTexts: readonly string[];
  readonly isPressable: boolean;
  readonly selectionBlockedReason: string | null;
  readonly isSelectable: boolean;
};

export function describeImportListingLine(
  view: SnapshotListingView,
  listing: ListingSnapshot,
  shownListings: readonly ListingSnapshot[],
  platforms: ImportScreenSetup['platforms'],
): ImportListingLine {
  const { accountName, isOnPreviousList, platformName, stateLabel } = view;
  return {
    listingSnapshotId: listing.listingSnapshotId,
    title: listing.title,
    price: listing.price,
    firstImageUrl: listing.firstImageUrl,
    platform: { platformCode: listing.platformCode, platformName },
    caption: [
      accountName === null ? platformName : `${platformName}（${accountName}）`,
      ...(stateLabel === null ? [] : [stateLabel]),
      ...(isOnPreviousList ? ['前回の一覧'] : []),
    ].join('・'),
    checkTexts: listing.isImported ? [] : checkTextsOf(listing, shownListings, platforms),
    isPressable: view.canStartOne,
    selectionBlockedReason: view.bulkUnselectableReason,
    isSelectable: view.isSelectableForBulk,
  };
}

/** What the seller's answers will do with each listing, by its identity text. */
export function answeredLineTextsOf(
  state: SameItemAnswerState,
  { deferredListingIdentityTexts }: Pick<SameItemSettlement, 'deferredListingIdentityTexts'>,
  platforms: ImportScreenSetup['platforms'],
): ReadonlyMap<string, string> {
  const { reviewPlan } = state;
  const products = similarProductsOf(reviewPlan);
  const deferredTexts = new Set(deferredListingIdentityTexts);
  const decidedTexts = new Set(
    reviewPlan.facts.targets
      .filter((target) => allCounterpartsOf(reviewPlan, target).length > 0)
      .map(listingIdentityTextOf)
      .filter((text) => !deferredTexts.has(text)),
  );
  return new Map(
    sameItemGroupsOf(state).flatMap(({ listings, productId }) =>
      listings
        .filter((listing) => decidedTexts.has(listingIdentityTextOf(listing)))
        .map((listing): [string, string] => {
          const others = listings.filter((one) => one !== listing);
          const platformNames = new Set(
            others.map(({ platformCode }) => platformNameOf(platformCode, platforms)),
          );
          const textOf = () => {
            if (productId !== null) {
              const productName = products.get(productId)?.name;
              return lineAnsweredLinkText(productName ?? String(productId));
            }
            return others.length === 0
              ? SAME_ITEM_WORDS.lineAnsweredNewProduct
              : lineAnsweredBundleText([...platformNames].join('・'));
          };
          return [listingIdentityTextOf(listing), textOf()];
        }),
    ),
  );
}

function checkTextsOf(
  listing: ListingSnapshot,
  shownListings: readonly ListingSnapshot[],
  platforms: ImportScreenSetup['platforms'],
): readonly string[] {
  if (!hasSimilarCandidates(listing)) return [];
  if (hasPreviouslyLinkedProduct(listing)) return [SAME_ITEM_WORDS.lineHasPreviouslyLinkedProduct];
  if (listing.similarExistingProducts.length > 0) return [SAME_ITEM_WORDS.lineHasSameTitleProduct];
  const platformCode = listing.similarListingSnapshots
    .map(
      (entry) =>
        entry.platformCode ??
        shownListings.find((shown) => shown.listingSnapshotId === entry.listingSnapshotId)
          ?.platformCode,
    )
    .find((code) => code !== undefined);
  return platformCode === undefined
    ? []
    : [lineHasSameTitleListingText(platformNameOf(platformCode, platforms))];
}
