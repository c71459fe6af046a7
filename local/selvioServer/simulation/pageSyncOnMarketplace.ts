import { decidePageSyncSending } from '#executor/jobs/pageSync/pageSyncSendingPolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  type ClaimedPageSync,
  ContentItem,
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  type PageSyncToSend,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  PageSyncReleaseReason,
  type PageSyncReport,
  PageSyncReportKind,
  PageSyncTaskFailureKind,
} from '#executor/jobs/shared/pageSyncReport.ts';
import {
  type Listing,
  ListingEnding,
  ListingState,
  type Marketplace,
  OrderState,
  type Variant,
} from './marketplace.ts';

/** A shop deletes no product with open orders. */
const REFUSED: PageSyncReport = {
  kind: PageSyncReportKind.RELEASED,
  releaseReason: PageSyncReleaseReason.TRANSIENT_FAILURE,
  lastFailure: {
    failureKind: PageSyncTaskFailureKind.TRANSIENT,
    errorNumber: 'E-JOB-1',
    platformMessage: null,
  },
  sentPageOperation: null,
};

/** Does to a listing what the server wants, as the executor decides it. */
export function syncPage(
  marketplace: Marketplace,
  { listingPage, pageSyncToSend }: ClaimedPageSync,
): PageSyncReport {
  const listing = marketplace.listingOf(listingPage.externalItemId);
  const { ENDED, SOLD } = ListingState;
  if (listing.state === SOLD || listing.state === ENDED) {
    const { ABSENT, SOLD: SEEN_SOLD } = PageObservationKind;
    return {
      kind: PageSyncReportKind.PAGE_OBSERVED,
      observationKind: listing.state === SOLD ? SEEN_SOLD : ABSENT,
    };
  }
  if (listing.state === ListingState.HELD) {
    const bundleHold = marketplace.holdOf(listing);
    const { HELD_FOR_BUNDLE } = PageObservationKind;
    return { kind: PageSyncReportKind.PAGE_OBSERVED, observationKind: HELD_FOR_BUNDLE, bundleHold };
  }
  const variants = variantsOf(marketplace, listing, listingPage);
  const reading = readingOf(marketplace, variants, pageSyncToSend);
  const plan = decidePageSyncSending(pageSyncToSend, reading, false);
  const finished = {
    kind: PageSyncReportKind.FINISHED,
    shouldSendAgain: false,
    sentPageOperation: plan.pageOperationToSend,
    sentQuantities: plan.quantitiesToSend,
    isContentSent: plan.isContentSent,
    pricesReadBeforeSending: plan.priceComparison?.pricesReadBeforeSending ?? null,
    listingFieldsReadBeforeSending: null,
    contentIssue: null,
    addedVariations: [],
    removedVariationIds: plan.variationIdsToRemove,
  } as const;
  const { hasQuantity } = marketplace.platform;
  if (plan.pageOperationToSend === DesiredPageAction.END) {
    if (hasQuantity && !pageSyncToSend.shouldDeleteProduct) {
      for (const variant of listing.variants) variant.quantity = 0;
      return finished;
    }
    if (hasQuantity && hasOpenOrder(marketplace, listing)) return REFUSED;
    marketplace.end(listing, ListingEnding.SELVIO);
    return finished;
  }
  if (plan.pageOperationToSend === DesiredPageAction.RESUME) listing.state = ListingState.OPEN;
  const addedVariations = plan.variationIdsToAdd.map((variationId) => {
    const variant = joinedVariantOf(marketplace, listing, Number(variationId));
    variants.set(variationId, variant);
    return { variationId, externalVariantId: variant.externalVariantId };
  });
  changeListing(listing, variants, plan);
  return { ...finished, addedVariations };
}

type VariantsById = Map<string, Variant | undefined>;

/** As Selvio knows them, which may have been told something wrong. */
function variantsOf(
  { platform }: Marketplace,
  { variants }: Listing,
  { listedVariations }: ClaimedPageSync['listingPage'],
): VariantsById {
  return new Map(
    listedVariations.map(({ externalVariantId, variationId }) => [
      variationId,
      platform.hasVariants
        ? variants.find((one) => one.externalVariantId === externalVariantId)
        : variants[0],
    ]),
  );
}

const hasOpenOrder = ({ orders }: Marketplace, listing: Listing): boolean =>
  orders.some((order) => order.listing === listing && order.state === OrderState.IN_PROGRESS);

function readingOf(
  { orders, platform: { hasQuantity } }: Marketplace,
  variants: VariantsById,
  { tradesAppliedToStock }: PageSyncToSend,
): PageReadingBeforeSending {
  const applied = tradesAppliedToStock.map(({ externalSaleId }) => externalSaleId);
  const piecesOrdered = (variant: Variant): number =>
    orders
      .filter((order) => order.variant === variant && order.state === OrderState.IN_PROGRESS)
      .filter(({ externalSaleId }) => !applied.includes(externalSaleId))
      .reduce((sum, { quantity }) => sum + quantity, 0);
  const seen = [...variants].flatMap(([variationId, variant]) =>
    variant ? [{ variationId, variant }] : [],
  );
  return {
    variationReadings: seen.map(({ variant, variationId }) => ({
      variationId,
      quantity: hasQuantity ? variant.quantity : null,
      price: variant.price,
    })),
    quantitiesInOrdersNotYetApplied: hasQuantity
      ? seen.map(({ variant, variationId }) => ({ variationId, quantity: piecesOrdered(variant) }))
      : [],
    observedListingFields: null,
    variationIdsGone: [...variants].flatMap(([variationId, variant]) =>
      variant ? [] : [variationId],
    ),
  };
}

function joinedVariantOf(marketplace: Marketplace, listing: Listing, variationId: number): Variant {
  const joined = listing.variants.find((one) => one.variationId === variationId);
  if (joined) return joined;
  const variant = marketplace.newVariant({ variationId, price: 0, quantity: 0 });
  listing.variants = [...listing.variants, variant];
  return variant;
}

function changeListing(listing: Listing, variants: VariantsById, plan: PageSyncSendingPlan): void {
  for (const { quantity, variationId } of plan.quantitiesToSend) {
    const variant = variants.get(variationId);
    if (variant) variant.quantity = quantity;
  }
  const removed = plan.variationIdsToRemove.map((variationId) => variants.get(variationId));
  listing.variants = listing.variants.filter((variant) => !removed.includes(variant));
  for (const value of plan.contentToSendOnPage?.pageItemValues ?? []) {
    if (value.item === ContentItem.TITLE) listing.title = value.title;
  }
  for (const { itemValues, variationId } of plan.contentToSendOnPage?.variations ?? []) {
    const variant = variants.get(variationId);
    for (const value of itemValues) {
      if (variant && value.item === ContentItem.PRICE) variant.price = value.price;
    }
  }
}
