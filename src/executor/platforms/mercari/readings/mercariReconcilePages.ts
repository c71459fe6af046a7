import { pointListedTimeOrNullOf } from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type {
  LookedUpPage,
  ObservedPrice,
  ReconcileListingSeen,
  ShippingRead,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  conditionOfMercariItemCondition,
  originPrefectureOfMercariShippingFromArea,
  shippingDurationOfMercariCode,
  shippingPayerOfMercariCode,
} from '#executor/platforms/mercari/listing/mercariListingCodes.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import {
  type MercariItemReading,
  pageObservationOfMercariItem,
  readMercariItem,
} from './mercariItemReading.ts';
import { listedItemObservationKindOf, readMercariSellingListPageBy } from './mercariListPages.ts';
import { dateOfUnixSeconds } from './mercariListPositions.ts';

type ListingDetails = NonNullable<LookedUpPage['listingDetails']>;

type MercariLookup = {
  readonly itemReading: MercariItemReading;
  readonly listingDetails: ListingDetails | null;
  readonly observedShipping: ShippingRead;
};

export function readMercariReconcileListPage(
  body: unknown,
  sellerId: string,
): ReturnType<typeof readMercariSellingListPageBy<ReconcileListingSeen>> {
  return readMercariSellingListPageBy(body, sellerId, reconcileListingSeenOf);
}

/** From the answer to the item detail request. */
export function readMercariLookup(body: unknown): MercariLookup | null {
  const itemReading = readMercariItem(body);
  return (
    itemReading && {
      itemReading,
      listingDetails: listingDetailsOfMercariItem(body),
      observedShipping: shippingOfMercariItem(body),
    }
  );
}

/** Null for a cancelled item, and for one in a state that Selvio doesn't know. */
export function lookedUpPageOfMercariItem(
  { itemReading, listingDetails, observedShipping }: MercariLookup,
  externalItemId: string,
): LookedUpPage | null {
  const observationKind = pageObservationOfMercariItem(itemReading);
  if (!observationKind || observationKind === PageObservationKind.ABSENT) return null;
  return {
    pageState: { observationKind },
    observedPrices: observedPricesOf(externalItemId, itemReading.price),
    expiryTimeClue: null,
    crossListingMark: null,
    observedListingFields: null,
    observedShipping,
    ...(listingDetails && { listingDetails }),
  };
}

export function listingDetailsOfMercariItem(body: unknown): ListingDetails | null {
  const title = nonEmptyTextOf(fieldOf(body, ['data', 'name']));
  if (title === null) return null;
  const description = fieldOf(body, ['data', 'description']);
  return {
    title,
    description: typeof description === 'string' ? description.replace(/\r\n?/g, '\n') : null,
    condition: conditionOfMercariItemCondition(idAt(body, 'item_condition')),
    shipping: shippingOfMercariItem(body),
    listedAt: dateOfUnixSeconds(fieldOf(body, ['data', 'created'])),
  };
}

function shippingOfMercariItem(body: unknown): ShippingRead {
  return {
    payer: shippingPayerOfMercariCode(idAt(body, 'shipping_payer')),
    duration: shippingDurationOfMercariCode(idAt(body, 'shipping_duration')),
    originPrefecture: originPrefectureOfMercariShippingFromArea(idAt(body, 'shipping_from_area')),
  };
}

function idAt(body: unknown, key: string): string | null {
  return idTextOf(fieldOf(body, ['data', key, 'id']));
}

function reconcileListingSeenOf(item: unknown): ReconcileListingSeen | null {
  const externalItemId = idTextOf(fieldOf(item, ['id']));
  const title = nonEmptyTextOf(fieldOf(item, ['name']));
  const observationKind = listedItemObservationKindOf(item);
  if (externalItemId === null || title === null || !observationKind) return null;
  return {
    externalItemId,
    observationKind,
    observedPrices: observedPricesOf(externalItemId, integerOf(fieldOf(item, ['price']))),
    reactionIndicators: {
      likeCount: integerOf(fieldOf(item, ['num_likes'])),
      viewCount: integerOf(fieldOf(item, ['item_pv'])),
      commentCount: integerOf(fieldOf(item, ['num_comments'])),
    },
    expiryTimeClue: null,
    title,
    listedTimeRange: pointListedTimeOrNullOf(dateOfUnixSeconds(fieldOf(item, ['created']))),
    imageReferencesOnPlatform: null,
  };
}

/** An item's only variant has the item's id. */
function observedPricesOf(
  externalVariantId: string,
  price: number | null,
): readonly ObservedPrice[] {
  return price === null ? [] : [{ externalVariantId, price }];
}
