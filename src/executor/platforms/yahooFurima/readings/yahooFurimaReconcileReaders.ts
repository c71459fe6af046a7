import { pointListedTimeOrNullOf } from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type {
  LookedUpPage,
  ObservedPrice,
  ReconcileListingSeen,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  listingFieldsReadFromItemDetail,
  lookedUpListingDetailsFromItemDetail,
  shippingReadFromItemDetail,
} from '#executor/platforms/yahooFurima/listing/yahooFurimaListingOnPage.ts';
import {
  bundleSourceExternalItemIdsOf,
  checkedPageStateOf,
  finiteNumberOf,
  readItemDetail,
  timestampOf,
} from './yahooFurimaAnswerReaders.ts';
import {
  imageReferencesOfSellingItem,
  readSellingListPageOf,
  type SellingListPageSeen,
} from './yahooFurimaListReaders.ts';

const OBSERVATION_BY_SELL_STATUS: ReadonlyMap<unknown, PageObservationKind> = new Map([
  ['OPEN', PageObservationKind.OPEN],
  ['CLOSE', PageObservationKind.STOPPED],
]);

export function readReconcileSellingListPage(
  bodyText: string,
): SellingListPageSeen<ReconcileListingSeen> | null {
  return readSellingListPageOf(bodyText, (item) => {
    const externalItemId = nonEmptyTextOf(item.id);
    const { title } = item;
    const observationKind = OBSERVATION_BY_SELL_STATUS.get(item.sellStatus);
    if (externalItemId === null || typeof title !== 'string' || !observationKind) return null;
    return {
      externalItemId,
      observationKind,
      observedPrices: observedPricesOf(externalItemId, item.price),
      reactionIndicators: {
        likeCount: finiteNumberOf(item.likeCount),
        viewCount: finiteNumberOf(item.viewCount),
        commentCount: null,
      },
      expiryTimeClue: null,
      title,
      listedTimeRange: pointListedTimeOrNullOf(timestampOf(item.openTime)),
      imageReferencesOnPlatform: imageReferencesOfSellingItem(item),
    };
  });
}

export function lookedUpPageOf(externalItemId: string, bodyText: string): LookedUpPage | null {
  const pageState = checkedPageStateOf(bodyText);
  const itemDetail = readItemDetail(bodyText);
  if (!pageState || !itemDetail) return null;
  const listingDetails = lookedUpListingDetailsFromItemDetail(bodyText);
  const bundleSourceExternalItemIds = bundleSourceExternalItemIdsOf(bodyText);
  const isPriceObserved =
    bundleSourceExternalItemIds !== null ||
    pageState.observationKind === PageObservationKind.OPEN ||
    pageState.observationKind === PageObservationKind.STOPPED;
  return {
    pageState,
    observedPrices: isPriceObserved ? observedPricesOf(externalItemId, itemDetail.price) : [],
    expiryTimeClue: null,
    crossListingMark: null,
    observedListingFields: listingFieldsReadFromItemDetail(bodyText),
    observedShipping: shippingReadFromItemDetail(bodyText),
    ...(listingDetails && { listingDetails }),
    ...(bundleSourceExternalItemIds && { bundleSourceExternalItemIds }),
  };
}

function observedPricesOf(externalVariantId: string, value: unknown): readonly ObservedPrice[] {
  const price = finiteNumberOf(value);
  return price === null ? [] : [{ externalVariantId, price }];
}
