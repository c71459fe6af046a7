import {
  type ImportDetail,
  ImportedListingState,
  type ListingInSellingList,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  isJsonObject,
  type JsonObject,
  jsonObjectOf,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import {
  conditionOf,
  imageUrlsOf,
  listingFieldsReadFromItemDetail,
  readYahooFurimaListingOnPage,
  shippingReadFromItemDetail,
  uniformDescriptionOf,
} from '#executor/platforms/yahooFurima/listing/yahooFurimaListingOnPage.ts';
import {
  finiteNumberOf,
  pageObservationOfItemStatus,
  priceOfItemDetail,
  readItemDetail,
  timestampOf,
} from './yahooFurimaAnswerReaders.ts';
import { readSellingListPageOf, type SellingListPageSeen } from './yahooFurimaListReaders.ts';

const LISTING_STATE_BY_SELL_STATUS: ReadonlyMap<unknown, ListingStateInSellingList> = new Map([
  ['OPEN', ListingStateInSellingList.OPEN],
  ['CLOSE', ListingStateInSellingList.PAUSED],
]);

export function readImportSellingListPage(
  bodyText: string,
): SellingListPageSeen<ListingInSellingList> | null {
  return readSellingListPageOf(bodyText, (item) => {
    const externalItemId = nonEmptyTextOf(item.id);
    const { title } = item;
    const price = finiteNumberOf(item.price);
    const firstImageUrl = firstImageUrlOf(item);
    const listingState = LISTING_STATE_BY_SELL_STATUS.get(item.sellStatus);
    if (externalItemId === null || typeof title !== 'string' || price === null) return null;
    if (firstImageUrl === undefined || !listingState) return null;
    const platformListedAt = timestampOf(item.openTime);
    return { externalItemId, title, price, firstImageUrl, listingState, platformListedAt };
  });
}

export function readImportDetail(bodyText: string, shouldReadPrice: boolean): ImportDetail | null {
  const itemDetail = readItemDetail(bodyText);
  const observationKind = pageObservationOfItemStatus(itemDetail?.status);
  if (!itemDetail || !observationKind) return null;
  if (observationKind === PageObservationKind.SOLD) {
    return { listingState: ImportedListingState.SOLD };
  }
  const listing = readYahooFurimaListingOnPage(bodyText);
  const listingFields = listingFieldsReadFromItemDetail(bodyText);
  const imageUrls = imageUrlsOf(jsonObjectOf(bodyText)?.images);
  if (listing?.title === undefined || !listingFields || !imageUrls) return null;
  return {
    listingState: ImportedListingState[observationKind],
    listingDetails: {
      title: listing.title,
      description: uniformDescriptionOf(listing),
      imageUrls,
      price: shouldReadPrice ? priceOfItemDetail(itemDetail) : null,
      condition: conditionOf(listing),
      shipping: shippingReadFromItemDetail(bodyText),
      listingFields,
      variations: null,
      quantity: null,
      urlId: null,
      numericItemId: null,
      auctionResubmit: null,
    },
  };
}

/** Undefined for an image of another form. */
function firstImageUrlOf({ image }: JsonObject): string | null | undefined {
  if (image == null) return null;
  return isJsonObject(image) ? (nonEmptyTextOf(image.url) ?? undefined) : undefined;
}
