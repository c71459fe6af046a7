import { pointListedTimeOrNullOf } from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { LookedUpPage, ReconcileListingSeen } from '#executor/jobs/shared/reconcileRecords.ts';
import { allOrNothingOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { unchangedPriceOf } from '#executor/platforms/mercariShops/listing/shopsProductToResend.ts';
import { importedShippingOf, listingFieldsReadFromProduct } from './shopsImportReadings.ts';
import { createdAtOf, type ShopsListedProductsPage } from './shopsProductPageReaders.ts';
import type { ShopsProductSnapshot } from './shopsProductReaders.ts';

const OBSERVATION_KINDS: ReadonlyMap<
  string,
  PageObservationKind.OPEN | PageObservationKind.STOPPED
> = new Map([
  ['STATUS_OPENED', PageObservationKind.OPEN],
  ['STATUS_UNOPENED', PageObservationKind.STOPPED],
]);

/** Null when one product is in a state that is not known. */
export function reconcileListPageReadOf({ listedProducts, nextCursor }: ShopsListedProductsPage): {
  readonly listingsSeen: readonly ReconcileListingSeen[];
  readonly nextPagePosition: string | null;
} | null {
  const listingsSeen = allOrNothingOf(listedProducts, (product): ReconcileListingSeen | null => {
    const observationKind = OBSERVATION_KINDS.get(product.statusId);
    if (!observationKind) return null;
    const price = unchangedPriceOf(product);
    return {
      externalItemId: product.productId,
      observationKind,
      observedPrices: product.variantIds.map((externalVariantId) => ({ externalVariantId, price })),
      reactionIndicators: {
        likeCount: product.likeCount,
        viewCount: product.viewCount,
        commentCount: null,
      },
      expiryTimeClue: null,
      title: product.productName,
      listedTimeRange: pointListedTimeOrNullOf(createdAtOf(product)),
      imageReferencesOnPlatform: null,
    };
  });
  return listingsSeen && { listingsSeen, nextPagePosition: nextCursor };
}

export function lookedUpPageOf(product: ShopsProductSnapshot): LookedUpPage | null {
  const observationKind = OBSERVATION_KINDS.get(product.statusId);
  if (!observationKind) return null;
  const price = unchangedPriceOf(product);
  return {
    pageState: { observationKind },
    observedPrices: product.variants.map(({ variantId }) => ({
      externalVariantId: variantId,
      price,
    })),
    expiryTimeClue: null,
    crossListingMark: null,
    observedListingFields: listingFieldsReadFromProduct(product),
    observedShipping: importedShippingOf(product),
  };
}
