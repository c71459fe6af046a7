import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { type ImportItem, linkImportItemOf } from '#screens/server/imports/importItems.ts';
import {
  type LinkTargetProduct,
  type LinkVariationPlan,
  LinkVariationPlanKind,
  type LinkVariationQuestion,
  type LinkVariationSettlement,
  planLinkVariationQuestions,
  settleLinkVariations,
} from '#screens/server/imports/linkVariationPlan.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  type RestockInput,
  settleZeroStockAnswers,
  type ZeroStockQuestion,
  zeroStockQuestionsOf,
} from '#screens/server/imports/zeroStockQuestions.ts';
import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';

export type LinkedListing = Pick<
  ListingSnapshot,
  'platformAccountId' | 'platformCode' | 'externalItemId' | 'title' | 'listingState'
>;

/** A listing that the seller wants linked to a product. */
export type LinkOrder = { readonly listing: LinkedListing; readonly productId: number };

export type LinkAnswers = {
  /** By the marketplace's variation; null once the seller has taken a choice back. */
  readonly chosenVariationIds: ReadonlyMap<string, number | null>;
  readonly restockInputs: ReadonlyMap<number, RestockInput>;
};

/** An item to start, or why there is none yet. */
export type ImportOrderResult =
  | { readonly item: ImportItem; readonly notice: null }
  | { readonly item: null; readonly notice: CustomerNotice | null };

export type LinkOrderQuestions = {
  readonly variationQuestions: readonly LinkVariationQuestion[];
  readonly hint: string | null;
  readonly chosenVariationIds: ReadonlyMap<string, number | null>;
  readonly zeroStockQuestions: readonly ZeroStockQuestion[];
  readonly result: ImportOrderResult;
};

/** What has to be asked before the listing can be linked, with what the answers come to. */
export function linkOrderQuestionsOf(
  { listing, productId }: LinkOrder,
  facts: {
    readonly hasVariants: boolean;
    readonly targetProduct: LinkTargetProduct;
    readonly listingVariations: ListingVariationsReading | null;
  },
  answers: LinkAnswers,
): LinkOrderQuestions {
  const { hasVariants, targetProduct, listingVariations } = facts;
  const plan = planLinkVariationQuestions({
    externalItemId: listing.externalItemId,
    traits: { hasVariants },
    targetProduct,
    listingVariations,
  });
  const isAsking = plan.kind === LinkVariationPlanKind.ASK;
  const variationQuestions = isAsking ? plan.questions : [];
  const chosenVariationIds = new Map(
    variationQuestions.map(({ externalVariantId, initialVariationId }) => {
      const chosenId = answers.chosenVariationIds.get(externalVariantId);
      return [externalVariantId, chosenId === undefined ? initialVariationId : chosenId];
    }),
  );
  const settlement = settlementOf(plan, chosenVariationIds);
  const zeroStockQuestions = settlement.isSettled
    ? zeroStockQuestionsOf(listing.listingState, settlement.linkVariations, targetProduct)
    : [];
  const stockSettlement = settleZeroStockAnswers(zeroStockQuestions, answers.restockInputs);
  const resultOf = (): ImportOrderResult => {
    if (!settlement.isSettled) return { item: null, notice: settlement.notice };
    if (!stockSettlement.isSettled) return { item: null, notice: stockSettlement.notice };
    const { linkVariations } = settlement;
    return {
      item: linkImportItemOf(listing, productId, linkVariations, stockSettlement.answers),
      notice: null,
    };
  };
  return {
    variationQuestions,
    hint: isAsking ? plan.hint : null,
    chosenVariationIds,
    zeroStockQuestions,
    result: resultOf(),
  };
}

function settlementOf(
  plan: LinkVariationPlan,
  chosenVariationIds: ReadonlyMap<string, number | null>,
): LinkVariationSettlement {
  switch (plan.kind) {
    case LinkVariationPlanKind.FIXED:
      return { isSettled: true, linkVariations: plan.linkVariations };
    case LinkVariationPlanKind.ASK:
      return settleLinkVariations(plan.questions, chosenVariationIds);
    case LinkVariationPlanKind.CANNOT_LINK:
      return { isSettled: false, notice: plan.notice };
  }
}
