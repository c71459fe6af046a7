import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import { listingIdentityTextOf } from '../sameItemReview/sameItemReviewPlan.ts';
import { SAME_ITEM_WORDS } from '../sameItemReview/sameItemWords.ts';
import { hasSimilarCandidates } from '../similarCandidates/similarCandidatesQuestion.ts';

export enum ImportListSectionKind {
  CHECK_BEFORE_START = 'CHECK_BEFORE_START',
  IMPORT_AS_IS = 'IMPORT_AS_IS',
}

export type ImportListSection = {
  readonly kind: ImportListSectionKind;
  readonly headingText: string;
  readonly noteText: string | null;
  readonly listings: readonly ListingSnapshot[];
  /** Listings that resemble the one in the line above them. */
  readonly joinedWithPreviousIds: ReadonlySet<number>;
};

export function importListSectionsOf(
  listings: readonly ListingSnapshot[],
  answeredTexts: ReadonlyMap<string, string>,
): readonly ImportListSection[] {
  const isAnswered = (listing: ListingSnapshot) =>
    answeredTexts.has(listingIdentityTextOf(listing));
  const groups = similarListingGroupsOf(listings.filter(hasSimilarCandidates));
  const sections: readonly ImportListSection[] = [
    {
      ...sectionOf(
        ImportListSectionKind.CHECK_BEFORE_START,
        SAME_ITEM_WORDS.checkSectionHeading,
        groups.flat(),
      ),
      // The note announces questions: once all are answered, there are none to announce.
      noteText: groups.flat().every(isAnswered) ? null : SAME_ITEM_WORDS.checkSectionNote,
      joinedWithPreviousIds: new Set(
        groups.flatMap(([, ...followers]) =>
          followers.map(({ listingSnapshotId }) => listingSnapshotId),
        ),
      ),
    },
    sectionOf(
      ImportListSectionKind.IMPORT_AS_IS,
      SAME_ITEM_WORDS.plainSectionHeading,
      listings.filter((listing) => !hasSimilarCandidates(listing)),
    ),
  ];
  return sections.filter((section) => section.listings.length > 0);
}

const sectionOf = (
  kind: ImportListSectionKind,
  heading: string,
  listings: readonly ListingSnapshot[],
): ImportListSection => ({
  kind,
  headingText: `${heading} ${listings.length} 件`,
  noteText: null,
  listings,
  joinedWithPreviousIds: new Set(),
});

/** Each listing is followed by those that it resembles, and those by theirs. */
function similarListingGroupsOf(
  listings: readonly ListingSnapshot[],
): readonly (readonly ListingSnapshot[])[] {
  const unplaced = new Map(listings.map((listing) => [listing.listingSnapshotId, listing]));
  const groups: (readonly ListingSnapshot[])[] = [];
  for (const first of listings) {
    if (!unplaced.delete(first.listingSnapshotId)) continue;
    const group = [first];
    // The group grows while it is walked.
    for (const { similarListingSnapshots } of group) {
      for (const { listingSnapshotId } of similarListingSnapshots) {
        const similar = unplaced.get(listingSnapshotId);
        if (similar) group.push(similar);
        unplaced.delete(listingSnapshotId);
      }
    }
    groups.push(group);
  }
  return groups;
}
