import type { ListingForScreen } from '#executor/jobs/screenServices/listingLookupForScreen.ts';
import {
  type ListingUrlIdForScreen,
  ListingUrlIdForScreenKind,
} from '#executor/jobs/screenServices/listingUrlIdsForScreen.ts';
import {
  ListingVariationsReadingRefusal,
  PageLookupForScreenRefusal,
  type ScreenCallOutcome,
} from '#executor/jobs/screenServices/screenCallRefusals.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import {
  BundleListingNotReadReason,
  BundleListingObservedState,
} from '#executor/requests/bundleListingDetailsRequest.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ListingUrlIdNotReadReason } from '#executor/requests/listingUrlIdRequest.ts';
import {
  ListingVariationsNotReadReason,
  VARIATIONS_NOT_READ_ERRORS,
} from '#executor/requests/listingVariationsRequest.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import type { AnswerFields, AnswersByKind } from './executorRequestAnswers.ts';
import { notReadAnswerOf, notSucceededAnswerOf } from './notReadAnswers.ts';

const VARIATIONS_REFUSAL_ANSWERS = {
  [ListingVariationsReadingRefusal.ACCOUNT_NOT_CONFIRMED]: notReadAnswerOf(
    ListingVariationsNotReadReason.ACCOUNT_NOT_CONFIRMED,
    VARIATIONS_NOT_READ_ERRORS.ACCOUNT_NOT_CONFIRMED,
  ),
  [ListingVariationsReadingRefusal.VARIATIONS_READING_ABSENT]: notReadAnswerOf(
    ListingVariationsNotReadReason.VARIATIONS_READING_ABSENT,
    VARIATIONS_NOT_READ_ERRORS.VARIATIONS_READING_ABSENT,
  ),
} as const;

const LOOKUP_REFUSAL_ANSWERS = {
  [PageLookupForScreenRefusal.ACCOUNT_NOT_CONFIRMED]: notReadAnswerOf(
    BundleListingNotReadReason.ACCOUNT_NOT_CONFIRMED,
    AssemblyErrorNumber.ACCOUNT_NOT_CONFIRMED_FOR_BUNDLE_LISTING_DETAILS,
  ),
  [PageLookupForScreenRefusal.PAGE_LOOKUP_ABSENT]: notReadAnswerOf(
    BundleListingNotReadReason.PAGE_LOOKUP_ABSENT,
    AssemblyErrorNumber.PAGE_LOOKUP_ABSENT_FOR_BUNDLE_LISTING_DETAILS,
  ),
} as const;

/** In any other state nobody can buy the listing, now or later. */
const OBSERVED_STATES: Partial<Record<PageObservationKind, BundleListingObservedState>> = {
  [PageObservationKind.OPEN]: BundleListingObservedState.OPEN,
  [PageObservationKind.STOPPED]: BundleListingObservedState.PAUSED,
  [PageObservationKind.IN_DRAFTS]: BundleListingObservedState.PAUSED,
  [PageObservationKind.SOLD]: BundleListingObservedState.SOLD,
};

export const LISTING_READING_ANSWERS: AnswersByKind<
  | ExecutorRequestKind.READ_LISTING_VARIATIONS
  | ExecutorRequestKind.READ_BUNDLE_LISTING_DETAILS
  | ExecutorRequestKind.READ_LISTING_URL_ID
> = {
  [ExecutorRequestKind.READ_LISTING_VARIATIONS]: async ({ screenOperations }, request) => {
    const outcome = await screenOperations.readListingVariations(
      terminalIdOf(request.platformAccountId),
      { externalItemId: request.externalItemId, urlId: null },
    );
    if (!outcome.isCalled) {
      return { listingVariations: VARIATIONS_REFUSAL_ANSWERS[outcome.refusal] };
    }
    const { platformCallOutcome } = outcome;
    if (!platformCallOutcome.isSucceeded) {
      const reason = ListingVariationsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED;
      return { listingVariations: notSucceededAnswerOf(reason, platformCallOutcome.triage) };
    }
    const variations = platformCallOutcome.succeededValue.map(
      ({ externalVariationId, quantity, variationName }) => ({
        externalVariationId,
        variationName,
        quantity,
      }),
    );
    return { listingVariations: { isRead: true, variations } };
  },
  [ExecutorRequestKind.READ_BUNDLE_LISTING_DETAILS]: async ({ screenOperations }, request) => ({
    bundleListingDetails: bundleListingDetailsAnswerOfLookup(
      await screenOperations.lookUpListingForScreen(
        terminalIdOf(request.platformAccountId),
        request.externalItemId,
      ),
    ),
  }),
  [ExecutorRequestKind.READ_LISTING_URL_ID]: async ({ screenOperations }, request) => {
    const { externalItemId, platformAccountId, platformCode } = request;
    return {
      listingUrlId: listingUrlIdAnswerOfOutcome(
        await screenOperations.readListingUrlIdForScreen({
          platformAccountId: terminalIdOf(platformAccountId),
          platformCode,
          externalItemId,
        }),
      ),
    };
  },
};

export function bundleListingDetailsAnswerOfLookup(
  lookup: ScreenCallOutcome<PageLookupForScreenRefusal, ListingForScreen>,
): AnswerFields<ExecutorRequestKind.READ_BUNDLE_LISTING_DETAILS>['bundleListingDetails'] {
  if (!lookup.isCalled) return LOOKUP_REFUSAL_ANSWERS[lookup.refusal];
  const { platformCallOutcome } = lookup;
  if (!platformCallOutcome.isSucceeded) {
    const reason = BundleListingNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED;
    return notSucceededAnswerOf(reason, platformCallOutcome.triage);
  }
  const { listingDetails, observedPrices, pageState, urlId } = platformCallOutcome.succeededValue;
  const observedState = OBSERVED_STATES[pageState.observationKind];
  // Without a title there is nothing that the seller could recognise.
  if (!observedState || !listingDetails?.title) {
    return notReadAnswerOf(
      BundleListingNotReadReason.DETAILS_NOT_IN_LOOKUP,
      AssemblyErrorNumber.BUNDLE_LISTING_DETAILS_NOT_IN_LOOKUP,
    );
  }
  const { condition, description, shipping, title } = listingDetails;
  const [onlyPrice = null, ...furtherPrices] = new Set(observedPrices.map(({ price }) => price));
  return {
    isRead: true,
    bundleListing: {
      observedState,
      ...(urlId && { urlId }),
      title,
      description,
      price: furtherPrices.length === 0 ? onlyPrice : null,
      condition,
      shipping: { ...shipping },
    },
  };
}

const URL_ID_NOT_READ_ANSWERS = {
  [ListingUrlIdForScreenKind.ACCOUNT_NOT_CONFIRMED]: {
    isRead: false,
    notReadReason: ListingUrlIdNotReadReason.ACCOUNT_NOT_CONFIRMED,
    errorNumber: AssemblyErrorNumber.ACCOUNT_NOT_CONFIRMED_FOR_LISTING_URL_ID.number,
  },
  [ListingUrlIdForScreenKind.NOT_IN_SELLING_LIST]: {
    isRead: false,
    notReadReason: ListingUrlIdNotReadReason.NOT_IN_SELLING_LIST,
    errorNumber: AssemblyErrorNumber.LISTING_NOT_IN_SELLING_LIST_FOR_URL_ID.number,
  },
  [ListingUrlIdForScreenKind.SELLING_LIST_NOT_READ_TO_END]: {
    isRead: false,
    notReadReason: ListingUrlIdNotReadReason.SELLING_LIST_NOT_READ_TO_END,
    errorNumber: AssemblyErrorNumber.SELLING_LIST_NOT_READ_TO_END_FOR_URL_ID.number,
  },
} as const;

export function listingUrlIdAnswerOfOutcome(
  outcome: ListingUrlIdForScreen,
): AnswerFields<ExecutorRequestKind.READ_LISTING_URL_ID>['listingUrlId'] {
  switch (outcome.kind) {
    case ListingUrlIdForScreenKind.IN_SELLING_LIST:
      return { isRead: true, urlId: outcome.urlId };
    case ListingUrlIdForScreenKind.URL_ID_NOT_KEPT_APART:
      return { isRead: true, urlId: null };
    case ListingUrlIdForScreenKind.PAGE_NOT_READ:
      return {
        isRead: false,
        notReadReason: ListingUrlIdNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED,
        errorNumber: outcome.triage.errorNumber,
      };
    default:
      return URL_ID_NOT_READ_ANSWERS[outcome.kind];
  }
}
