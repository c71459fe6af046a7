import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type LinkTargetProduct,
  linkVariationOptionsOf,
} from '#screens/server/imports/linkVariationPlan.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { SalesScreenErrorNumber } from './salesScreenErrorNumber.ts';

/** Which variation of a product was sold. */
export type LinkVariationChoice = {
  /** Null while the seller has to choose. */
  readonly variationId: number | null;
  /** Empty where there is nothing to choose. */
  readonly options: ReturnType<typeof linkVariationOptionsOf>;
  readonly notice: CustomerNotice | null;
};

export function linkVariationChoiceOf(
  { variations }: LinkTargetProduct,
  chosenVariationId: number | null,
): LinkVariationChoice {
  const [onlyVariation, ...others] = variations;
  if (!onlyVariation) {
    const notice = noticeOfError(SalesScreenErrorNumber.LINK_TARGET_WITHOUT_VARIATION);
    return { variationId: null, options: [], notice };
  }
  if (others.length === 0) {
    return { variationId: onlyVariation.variationId, options: [], notice: null };
  }
  const chosen = variations.find(({ variationId }) => variationId === chosenVariationId);
  return {
    variationId: chosen?.variationId ?? null,
    options: linkVariationOptionsOf(variations),
    notice: null,
  };
}
