import * as z from 'zod/mini';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ListingVariationsReading,
  noticeOfError,
} from '#screens/session/executorRequests/executorRequestResult.ts';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

export const platformTraits = record({
  platformCode: z.string(),
  /** One page shows several variations. */
  hasVariants: z.boolean(),
  hasQuantity: z.boolean(),
});
export type PlatformTraits = RecordOf<typeof platformTraits>;

export type LinkTargetProduct = {
  readonly productId: number;
  readonly name: string;
  /** No listing can be linked to a bundle. */
  readonly isBundle?: boolean;
  readonly variations: readonly {
    readonly variationId: number;
    readonly name: string | null;
    readonly stock: number;
    /** Accounts with a listing of the variation. Missing where nothing depends on them. */
    readonly listedAccountIds?: readonly number[];
  }[];
};

export type LinkVariation = {
  /** The item id of a listing whose marketplace has no variations. */
  readonly externalVariantId: string;
  readonly variationId: number;
};

export type LinkVariationQuestion = {
  readonly externalVariantId: string;
  readonly platformVariationName: string | null;
  readonly options: readonly { readonly variationId: number; readonly label: string }[];
  readonly initialVariationId: number | null;
};

export enum LinkVariationPlanKind {
  FIXED = 'FIXED',
  ASK = 'ASK',
  CANNOT_LINK = 'CANNOT_LINK',
}

export type LinkVariationPlan =
  | {
      readonly kind: LinkVariationPlanKind.FIXED;
      readonly linkVariations: readonly LinkVariation[];
    }
  | {
      readonly kind: LinkVariationPlanKind.ASK;
      readonly questions: readonly LinkVariationQuestion[];
      readonly hint: string | null;
    }
  | { readonly kind: LinkVariationPlanKind.CANNOT_LINK; readonly notice: CustomerNotice };

export type LinkVariationSettlement =
  | { readonly isSettled: true; readonly linkVariations: readonly LinkVariation[] }
  | { readonly isSettled: false; readonly notice: CustomerNotice };

/** For a reading that threw. */
export const LISTING_VARIATIONS_NOT_READ: ListingVariationsReading = {
  isRead: false,
  failureNotice: noticeOfError(ImportScreenErrorNumber.LISTING_VARIATIONS_NOT_READ),
};

export function planLinkVariationQuestions({
  externalItemId,
  listingVariations,
  targetProduct,
  traits,
}: {
  readonly externalItemId: string;
  readonly traits: Pick<PlatformTraits, 'hasVariants'>;
  readonly targetProduct: LinkTargetProduct;
  readonly listingVariations: ListingVariationsReading | null;
}): LinkVariationPlan {
  const { variations } = targetProduct;
  const options = linkVariationOptionsOf(variations);
  if (!traits.hasVariants) {
    const [onlyVariation, ...others] = variations;
    if (onlyVariation && others.length === 0) {
      const { variationId } = onlyVariation;
      return {
        kind: LinkVariationPlanKind.FIXED,
        linkVariations: [{ externalVariantId: externalItemId, variationId }],
      };
    }
    const question = {
      externalVariantId: externalItemId,
      platformVariationName: null,
      options,
      initialVariationId: null,
    };
    return { kind: LinkVariationPlanKind.ASK, questions: [question], hint: null };
  }
  if (!listingVariations?.isRead) {
    const notice = variationsNotReadNoticeOf(listingVariations);
    return { kind: LinkVariationPlanKind.CANNOT_LINK, notice };
  }
  const questions = listingVariations.variations.map(({ externalVariationId, variationName }) => ({
    externalVariantId: externalVariationId,
    platformVariationName: variationName,
    options,
    initialVariationId:
      variations.find(({ name }) => name !== null && name.trim() === variationName?.trim())
        ?.variationId ?? null,
  }));
  const isVariationMissing = questions.some(
    ({ initialVariationId }) => initialVariationId === null,
  );
  return {
    kind: LinkVariationPlanKind.ASK,
    questions,
    hint: isVariationMissing
      ? '紐付ける商品に無い種類は、先に種類を追加してから選んでください。'
      : null,
  };
}

export function linkVariationOptionsOf(variations: LinkTargetProduct['variations']) {
  return variations.map(({ name, stock, variationId }) => ({
    variationId,
    label: `${name ?? '名前なし'}（在庫 ${stock}）`,
  }));
}

export function settleLinkVariations(
  questions: readonly LinkVariationQuestion[],
  chosenVariationIds: ReadonlyMap<string, number | null>,
): LinkVariationSettlement {
  const linkVariations = questions.flatMap(({ externalVariantId }) => {
    const variationId = chosenVariationIds.get(externalVariantId) ?? null;
    return variationId === null ? [] : [{ externalVariantId, variationId }];
  });
  if (linkVariations.length < questions.length) {
    return notSettled(noticeOfError(ImportScreenErrorNumber.LINK_VARIATION_NOT_CHOSEN));
  }
  const chosenIds = new Set(linkVariations.map(({ variationId }) => variationId));
  return chosenIds.size < linkVariations.length
    ? notSettled(noticeOfError(ImportScreenErrorNumber.LINK_VARIATION_CHOSEN_TWICE))
    : { isSettled: true, linkVariations };
}

export function variationsNotReadNoticeOf(
  reading: ListingVariationsReading | null,
): CustomerNotice {
  return reading && !reading.isRead
    ? reading.failureNotice
    : noticeOfError(ImportScreenErrorNumber.LISTING_VARIATIONS_NOT_READ);
}

const notSettled = (notice: CustomerNotice): LinkVariationSettlement => ({
  isSettled: false,
  notice,
});
