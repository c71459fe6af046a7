import {
  DifferingAttribute,
  type LinkCandidate,
  type LinkCandidates,
  type SimilarExistingProduct,
  SnapshotListingState,
  SnapshotSearchKind,
} from './listingSnapshots.ts';

/** What stands behind the candidate's marketplace and price. */
export function linkCandidateRemarksOf({
  listingState,
  isPreviouslyLinkedListing,
  differingAttributes,
}: Pick<
  LinkCandidate,
  'listingState' | 'isPreviouslyLinkedListing' | 'differingAttributes'
>): readonly string[] {
  return [
    listingState === SnapshotListingState.PAUSED ? '公開停止中' : null,
    isPreviouslyLinkedListing ? '前に紐付いていた出品' : null,
    differingAttributesText(differingAttributes),
  ].filter((remark) => remark !== null);
}

/** Null while there are candidates. */
export function linkCandidatesEmptinessOf({
  linkCandidates,
  searchKind,
}: LinkCandidates): string | null {
  if (linkCandidates.length > 0) return null;
  return searchKind === SnapshotSearchKind.EVERYTHING
    ? '紐付けられる出品がありません'
    : '見つかりませんでした';
}

export function describeSimilarExistingProduct({
  differingAttributes,
  isPreviouslyLinkedProduct,
  name,
  productId,
}: SimilarExistingProduct) {
  return {
    productId,
    name,
    badge: isPreviouslyLinkedProduct ? '前に紐付いていた商品' : null,
    differenceText: differingAttributesText(differingAttributes),
  };
}

export function differingAttributesText(
  differingAttributes: readonly DifferingAttribute[],
): string | null {
  const names = differingAttributes.map((attribute) => ATTRIBUTE_NAMES[attribute]);
  return names.length === 0 ? null : `${names.join('・')}が違います`;
}

const ATTRIBUTE_NAMES: Readonly<Record<DifferingAttribute, string>> = {
  [DifferingAttribute.MANAGEMENT_NUMBER]: '管理番号',
  [DifferingAttribute.COLOR]: '色',
  [DifferingAttribute.QUANTITY]: '数量',
  [DifferingAttribute.PRODUCT_CODE]: '品番',
};
