import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type LinkTargetProduct,
  type LinkVariation,
  LinkVariationPlanKind,
  type PlatformTraits,
  planLinkVariationQuestions,
} from '#screens/server/imports/linkVariationPlan.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  type RestockInput,
  settleZeroStockAnswers,
  type ZeroStockLinkAnswer,
  type ZeroStockQuestion,
  zeroStockQuestionsOf,
} from '#screens/server/imports/zeroStockQuestions.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  productIdOfCounterpart,
  type SameItemAnswerState,
  type SameItemQuestion,
  sameItemGroupsOf,
} from './sameItemAnswers.ts';
import {
  CounterpartKind,
  type CounterpartListing,
  listingIdentityTextOf,
} from './sameItemReviewPlan.ts';

export enum FollowUpKind {
  NONE = 'NONE',
  READ_LINK_TARGET = 'READ_LINK_TARGET',
  /** Which variation the listing is has to be chosen, and the review doesn't ask that. */
  NEEDS_ONE_BY_ONE = 'NEEDS_ONE_BY_ONE',
}

/** What has to happen before "the same item" counts. */
export type SameAnswerFollowUp =
  | { readonly kind: FollowUpKind.NONE | FollowUpKind.NEEDS_ONE_BY_ONE }
  | { readonly kind: FollowUpKind.READ_LINK_TARGET; readonly productId: number };

/** All that the server needs to link a listing to the product. */
export type ReadyLink = {
  readonly productId: number;
  readonly linkVariations: readonly LinkVariation[];
  readonly zeroStockAnswers: readonly ZeroStockLinkAnswer[];
};

/** By listing identity text. */
export type ReadyLinks = ReadonlyMap<string, ReadyLink>;

export enum LinkReadingKind {
  READY = 'READY',
  ZERO_STOCK = 'ZERO_STOCK',
  BLOCKED = 'BLOCKED',
  /** The listing would be the product's second one on its account. */
  ALREADY_LISTED = 'ALREADY_LISTED',
}

export type LinkReading =
  | { readonly kind: LinkReadingKind.READY; readonly readiness: ReadyLink }
  | { readonly kind: LinkReadingKind.ALREADY_LISTED; readonly productId: number }
  | {
      readonly kind: LinkReadingKind.ZERO_STOCK;
      readonly questions: readonly ZeroStockQuestion[];
      readonly product: LinkTargetProduct;
      /** Null until the seller has begun to answer. */
      readonly notice: CustomerNotice | null;
    }
  | {
      readonly kind: LinkReadingKind.BLOCKED;
      readonly notice: CustomerNotice;
      /** The listing can be linked by itself, outside the review. */
      readonly offersOneByOne: boolean;
    };

type LinkedListing = Pick<
  CounterpartListing,
  'platformAccountId' | 'externalItemId' | 'platformCode' | 'listingState'
>;

export function followUpOfSameAnswer(
  { counterpart, listing }: SameItemQuestion,
  traits: readonly PlatformTraits[],
  state: SameItemAnswerState,
): SameAnswerFollowUp {
  const hasVariants = (platformCode: string) => traitsOf(platformCode, traits).hasVariants;
  if (
    counterpart.kind === CounterpartKind.LISTING &&
    (hasVariants(listing.platformCode) || hasVariants(counterpart.listing.platformCode))
  ) {
    return { kind: FollowUpKind.NEEDS_ONE_BY_ONE };
  }
  // A counterpart listing that is to be linked to a product brings this listing there, too.
  const productId = productIdOfCounterpart(state, counterpart);
  return productId === null
    ? { kind: FollowUpKind.NONE }
    : { kind: FollowUpKind.READ_LINK_TARGET, productId };
}

export function linkReadinessOf(
  listing: LinkedListing,
  platformTraits: Pick<PlatformTraits, 'hasVariants'>,
  product: LinkTargetProduct,
  restockInputs: ReadonlyMap<number, RestockInput>,
): {
  readonly readiness:
    | ({ readonly isReady: true } & ReadyLink)
    | { readonly isReady: false; readonly notice: CustomerNotice };
  readonly zeroStockQuestions: readonly ZeroStockQuestion[];
} {
  const plan = planLinkVariationQuestions({
    externalItemId: listing.externalItemId,
    traits: platformTraits,
    targetProduct: product,
    listingVariations: null,
  });
  if (plan.kind !== LinkVariationPlanKind.FIXED) {
    const notice = noticeOfError(ImportScreenErrorNumber.LINK_NEEDS_ONE_BY_ONE);
    return { readiness: { isReady: false, notice }, zeroStockQuestions: [] };
  }
  const { linkVariations } = plan;
  const zeroStockQuestions = zeroStockQuestionsOf(listing.listingState, linkVariations, product);
  const settlement = settleZeroStockAnswers(zeroStockQuestions, restockInputs);
  return {
    readiness: settlement.isSettled
      ? {
          isReady: true,
          productId: product.productId,
          linkVariations,
          zeroStockAnswers: settlement.answers,
        }
      : { isReady: false, notice: settlement.notice },
    zeroStockQuestions,
  };
}

export function linkReadingOfProduct(
  listing: LinkedListing,
  product: LinkTargetProduct,
  traits: readonly PlatformTraits[],
  restockInputs: ReadonlyMap<number, RestockInput>,
): LinkReading {
  const { readiness, zeroStockQuestions } = linkReadinessOf(
    listing,
    traitsOf(listing.platformCode, traits),
    product,
    restockInputs,
  );
  if (isAlreadyListed(listing, product)) {
    return { kind: LinkReadingKind.ALREADY_LISTED, productId: product.productId };
  }
  if (readiness.isReady) {
    const { linkVariations, productId, zeroStockAnswers } = readiness;
    return {
      kind: LinkReadingKind.READY,
      readiness: { productId, linkVariations, zeroStockAnswers },
    };
  }
  const { notice } = readiness;
  return zeroStockQuestions.length > 0
    ? {
        kind: LinkReadingKind.ZERO_STOCK,
        questions: zeroStockQuestions,
        product,
        notice: restockInputs.size === 0 ? null : notice,
      }
    : { kind: LinkReadingKind.BLOCKED, notice, offersOneByOne: true };
}

/** With several variations, the listing may be one that the product doesn't have there yet. */
function isAlreadyListed(
  { platformAccountId }: LinkedListing,
  { variations }: LinkTargetProduct,
): boolean {
  const [onlyVariation, ...others] = variations;
  return (
    others.length === 0 && onlyVariation?.listedAccountIds?.includes(platformAccountId) === true
  );
}

/** Null also for a link that was made ready for another product. */
export function readyLinkOf(
  readyLinks: ReadyLinks,
  listing: Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>,
  productId: number,
): ReadyLink | null {
  const readyLink = readyLinks.get(listingIdentityTextOf(listing));
  return readyLink?.productId === productId ? readyLink : null;
}

/** What the seller said once about a product's empty stock holds for all listings linked to it. */
export function restockInputsOf(
  readyLinks: ReadyLinks,
  productId: number,
): ReadonlyMap<number, RestockInput> {
  return new Map(
    [...readyLinks.values()]
      .filter((readyLink) => readyLink.productId === productId)
      .flatMap(({ zeroStockAnswers }) => zeroStockAnswers)
      .map(({ choice, restockQuantity, variationId }) => [
        variationId,
        { choice, enteredStock: String(restockQuantity ?? '') },
      ]),
  );
}

export function listingsNeedingLinkReading(
  state: SameItemAnswerState,
  readyLinks: ReadyLinks,
): readonly { readonly listing: CounterpartListing; readonly productId: number }[] {
  return sameItemGroupsOf(state).flatMap(({ listings, productId }) =>
    productId === null
      ? []
      : listings
          .filter((listing) => !readyLinkOf(readyLinks, listing, productId))
          .map((listing) => ({ listing, productId })),
  );
}

const traitsOf = (platformCode: string, traits: readonly PlatformTraits[]) =>
  traits.find((one) => one.platformCode === platformCode) ?? { hasVariants: false };
