import { describeSimilarExistingProduct } from '#screens/server/imports/linkCandidateTexts.ts';
import {
  type ListingSnapshot,
  proposedBundleGroupOf,
} from '#screens/server/imports/listingSnapshots.ts';

type Candidates = Pick<ListingSnapshot, 'similarExistingProducts' | 'similarListingSnapshots'>;

export type SimilarCandidatesQuestion = {
  readonly text: string;
  readonly similarProducts: readonly ReturnType<typeof describeSimilarExistingProduct>[];
  /** What can be gathered with the listing into one product. */
  readonly bundlePartners: readonly ListingSnapshot[];
  readonly linkChoiceLabel: string;
  readonly bundleChoiceLabel: string;
  readonly newProductChoiceLabel: string;
};

export function hasSimilarCandidates({
  similarExistingProducts,
  similarListingSnapshots,
}: Candidates): boolean {
  return similarExistingProducts.length > 0 || similarListingSnapshots.length > 0;
}

export function hasPreviouslyLinkedProduct({
  similarExistingProducts,
}: Pick<Candidates, 'similarExistingProducts'>): boolean {
  return similarExistingProducts.some(({ isPreviouslyLinkedProduct }) => isPreviouslyLinkedProduct);
}

/** Null also for a listing that was linked before: another question is asked about it. */
export function similarCandidatesQuestionOf(
  listing: ListingSnapshot,
  shownListings: readonly ListingSnapshot[],
): SimilarCandidatesQuestion | null {
  if (!hasSimilarCandidates(listing) || hasPreviouslyLinkedProduct(listing)) return null;
  const [, ...bundlePartners] = proposedBundleGroupOf(listing, shownListings);
  return {
    text: '似ている商品があります。同じ物なら紐付けるかまとめてください（1 つの商品として扱われ、売れたらもう一方も自動で取り下がります）。色違い・同型の別の商品なら「新しい商品にする」を選んでください。',
    similarProducts: listing.similarExistingProducts.map(describeSimilarExistingProduct),
    bundlePartners,
    linkChoiceLabel: 'この商品に紐付ける',
    bundleChoiceLabel: 'ほかの出品とまとめる',
    newProductChoiceLabel: '新しい商品にする',
  };
}
