import type { ImportOrderResult } from '#screens/listingLinks/linkOrder.ts';
import { bundleImportItemOf } from '#screens/server/imports/importItems.ts';
import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type BundleAssignmentQuestion,
  type BundleGroup,
  BundlePlanKind,
  defaultSourceListingIdOf,
  describeBundlePreview,
  planBundle,
  settleBundleAssignments,
  variationListingsOf,
} from '../linking/bundlePlan.ts';

export type BundleAnswers = {
  readonly excludedListingIds: ReadonlySet<number>;
  readonly chosenSourceListingId: number | null;
  /** By the id of the listing that is assigned to the variation. */
  readonly chosenVariationIds: ReadonlyMap<number, string | null>;
};

type BundleOrderQuestions = {
  readonly sourceListingId: number | null;
  readonly assignmentQuestions: readonly BundleAssignmentQuestion[];
  readonly chosenVariationIds: ReadonlyMap<number, string | null>;
  readonly previewText: string | null;
  readonly result: ImportOrderResult;
};

const NOTHING_YET: ImportOrderResult = { item: null, notice: null };

/** What has to be asked before the listings become one product, with what the answers come to. */
export function bundleOrderQuestionsOf(
  group: Omit<BundleGroup, 'variationSourceVariations'> & {
    /** Undefined while they are being read. */
    readonly variationSourceVariations: ListingVariationsReading | null | undefined;
  },
  answers: BundleAnswers,
): BundleOrderQuestions {
  const { listings, platforms, variationSourceVariations = null } = group;
  const plannedGroup = { ...group, variationSourceVariations };
  const plan = planBundle(plannedGroup);
  const isPlanned = plan.kind === BundlePlanKind.PLANNED;
  const assignmentQuestions = isPlanned ? plan.assignmentQuestions : [];
  const chosenVariationIds = new Map(
    assignmentQuestions.map(({ listingSnapshotId, options }) => {
      // The group may have taken its variations from another listing when this was chosen.
      const chosen = options.find(
        ({ externalVariationId }) =>
          externalVariationId === answers.chosenVariationIds.get(listingSnapshotId),
      );
      const [onlyOption = null, ...others] = options;
      const answer = chosen ?? (others.length === 0 ? onlyOption : null);
      return [listingSnapshotId, answer?.externalVariationId ?? null];
    }),
  );
  const chosenSource = listings.find(
    ({ listingSnapshotId }) => listingSnapshotId === answers.chosenSourceListingId,
  );
  const sourceListingId =
    chosenSource?.listingSnapshotId ?? defaultSourceListingIdOf(listings, platforms);
  const isReadingVariations =
    group.variationSourceVariations === undefined && variationListingsOf(group).length === 1;

  const resultOf = (): ImportOrderResult => {
    if (listings.length < 2 || sourceListingId === null || isReadingVariations) return NOTHING_YET;
    if (!isPlanned) return { item: null, notice: plan.notice };
    const settlement = settleBundleAssignments(assignmentQuestions, chosenVariationIds);
    if (!settlement.isSettled) return { item: null, notice: settlement.notice };
    const item = bundleImportItemOf({
      listings,
      sourceListingId,
      variationSourceListingId: plan.variationSourceListingId,
      assignedExternalVariantIds: settlement.assignedExternalVariantIds,
    });
    return { item, notice: null };
  };
  return {
    sourceListingId,
    assignmentQuestions,
    chosenVariationIds,
    previewText:
      isPlanned && sourceListingId !== null
        ? describeBundlePreview(plannedGroup, sourceListingId)
        : null,
    result: resultOf(),
  };
}
