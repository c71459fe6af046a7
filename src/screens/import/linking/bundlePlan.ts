import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type PlatformTraits,
  variationsNotReadNoticeOf,
} from '#screens/server/imports/linkVariationPlan.ts';
import { type ListingSnapshot, platformOrderOf } from '#screens/server/imports/listingSnapshots.ts';
import {
  type ListingVariationsReading,
  noticeOfError,
} from '#screens/session/executorRequests/executorRequestResult.ts';

type BundledListing = Pick<
  ListingSnapshot,
  'listingSnapshotId' | 'platformAccountId' | 'platformCode' | 'externalItemId' | 'title'
>;

/** Listings that shall become one product. */
export type BundleGroup = {
  readonly listings: readonly BundledListing[];
  /** In the seller's order. */
  readonly platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  readonly traits: readonly PlatformTraits[];
  /** The variations of the one listing that shows several on its page; null without such a listing. */
  readonly variationSourceVariations: ListingVariationsReading | null;
};

/** Asks which variation a listing stands for. */
export type BundleAssignmentQuestion = {
  readonly listingSnapshotId: number;
  readonly label: string;
  readonly options: readonly { readonly externalVariationId: string; readonly label: string }[];
};

export enum BundlePlanKind {
  PLANNED = 'PLANNED',
  CANNOT_BUNDLE = 'CANNOT_BUNDLE',
}

type BundlePlan =
  | {
      readonly kind: BundlePlanKind.PLANNED;
      readonly variationSourceListingId: number | null;
      readonly assignmentQuestions: readonly BundleAssignmentQuestion[];
    }
  | { readonly kind: BundlePlanKind.CANNOT_BUNDLE; readonly notice: CustomerNotice };

type BundleAssignmentSettlement =
  | { readonly isSettled: true; readonly assignedExternalVariantIds: ReadonlyMap<number, string> }
  | { readonly isSettled: false; readonly notice: CustomerNotice };

export function planBundle(group: BundleGroup): BundlePlan {
  const { listings, platforms, variationSourceVariations } = group;
  const [variationListing, ...others] = variationListingsOf(group);
  if (!variationListing) {
    return {
      kind: BundlePlanKind.PLANNED,
      variationSourceListingId: null,
      assignmentQuestions: [],
    };
  }
  if (others.length > 0) {
    return cannotBundle(noticeOfError(ImportScreenErrorNumber.BUNDLE_WITH_TWO_VARIATION_LISTINGS));
  }
  if (!variationSourceVariations?.isRead) {
    return cannotBundle(variationsNotReadNoticeOf(variationSourceVariations));
  }
  const options = variationSourceVariations.variations.map(
    ({ externalVariationId, variationName }) => ({
      externalVariationId,
      label: variationName ?? NAMELESS_VARIATION,
    }),
  );
  return {
    kind: BundlePlanKind.PLANNED,
    variationSourceListingId: variationListing.listingSnapshotId,
    assignmentQuestions: listings
      .filter((listing) => listing !== variationListing)
      .map((listing) => ({
        listingSnapshotId: listing.listingSnapshotId,
        label: bundledListingLabelOf(listing, platforms),
        options,
      })),
  };
}

/** The listings whose marketplace shows several variations on one page. */
export function variationListingsOf<Listing extends Pick<BundledListing, 'platformCode'>>({
  listings,
  traits,
}: {
  readonly listings: readonly Listing[];
  readonly traits: readonly PlatformTraits[];
}): readonly Listing[] {
  return listings.filter(({ platformCode }) =>
    traits.some((one) => one.platformCode === platformCode && one.hasVariants),
  );
}

/** The listing whose content the product gets unless the seller chooses another one. */
export function defaultSourceListingIdOf(
  listings: BundleGroup['listings'],
  platforms: BundleGroup['platforms'],
): number | null {
  const [first] = listings.toSorted(
    (one, other) =>
      platformOrderOf(platforms, one.platformCode) -
        platformOrderOf(platforms, other.platformCode) ||
      one.listingSnapshotId - other.listingSnapshotId,
  );
  return first?.listingSnapshotId ?? null;
}

/** What product the group makes. */
export function describeBundlePreview(group: BundleGroup, sourceListingId: number): string {
  const { listings, platforms } = group;
  const source = listings.find(({ listingSnapshotId }) => listingSnapshotId === sourceListingId);
  const sourceName = source ? platformNameOf(source.platformCode, platforms) : '';
  return `この組で作る商品: ${varietyTextOf(group)}。タイトル・説明・写真・価格は${sourceName}の出品のもの。在庫は取り込んだ後に変えられます。`;
}

export function settleBundleAssignments(
  questions: readonly BundleAssignmentQuestion[],
  chosenVariationIds: ReadonlyMap<number, string | null>,
): BundleAssignmentSettlement {
  const assignedExternalVariantIds = new Map<number, string>();
  for (const { listingSnapshotId } of questions) {
    const variationId = chosenVariationIds.get(listingSnapshotId) ?? null;
    if (variationId === null) {
      const notice = noticeOfError(ImportScreenErrorNumber.BUNDLE_VARIATION_NOT_ASSIGNED);
      return { isSettled: false, notice };
    }
    assignedExternalVariantIds.set(listingSnapshotId, variationId);
  }
  return { isSettled: true, assignedExternalVariantIds };
}

export function bundledListingLabelOf(
  { platformCode, title }: Pick<BundledListing, 'platformCode' | 'title'>,
  platforms: BundleGroup['platforms'],
): string {
  return `${platformNameOf(platformCode, platforms)}: ${title}`;
}

const NAMELESS_VARIATION = '名前の無い種類';

function varietyTextOf(group: BundleGroup): string {
  const { platforms, variationSourceVariations } = group;
  const [variationListing] = variationListingsOf(group);
  if (!variationListing || !variationSourceVariations?.isRead) return '種類 1 つ（在庫 1）';
  const variations = variationSourceVariations.variations.map(
    ({ quantity, variationName }) => `${variationName ?? NAMELESS_VARIATION}（在庫 ${quantity}）`,
  );
  const platformName = platformNameOf(variationListing.platformCode, platforms);
  return `種類 ${variations.join('・')}（${platformName}の出品から）`;
}

const cannotBundle = (notice: CustomerNotice): BundlePlan => ({
  kind: BundlePlanKind.CANNOT_BUNDLE,
  notice,
});
