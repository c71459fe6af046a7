import {
  type ImportDetail,
  type ImportedListingDetails,
  ImportedListingState,
  type ListingToImport,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  conditionOfRakumaStatus,
  durationOfRakumaDeliveryDate,
  originPrefectureOfDeliveryArea,
  payerOfRakumaCarriage,
} from '#executor/platforms/rakuma/listing/rakumaItemRequestBody.ts';

import { listingFieldsReadFromEditFlight } from '#executor/platforms/rakuma/pages/rakumaListingFlight.ts';
import { flightPropsWithFormValuesOf } from '#executor/platforms/rakuma/pages/rakumaPageFlight.ts';

export function importDetailReadingOfEditFlight(
  flight: string,
  listing: ListingToImport,
  urlId: string,
): ImportDetail | null {
  const listingDetails = listingDetailsOf(flight, listing, urlId);
  return listingDetails && { listingState: ImportedListingState.OPEN, listingDetails };
}

/** A draft has no address yet that buyers could open. */
export function importDetailReadingOfDraftFlight(
  flight: string,
  listing: ListingToImport,
): ImportDetail | null {
  const listingDetails = listingDetailsOf(flight, listing, null);
  return listingDetails && { listingState: ImportedListingState.STOPPED, listingDetails };
}

function listingDetailsOf(
  flight: string,
  { externalItemId, shouldReadPrice }: ListingToImport,
  urlId: string | null,
): ImportedListingDetails | null {
  const props = flightPropsWithFormValuesOf(flight);
  const listingFields = listingFieldsReadFromEditFlight(flight);
  if (!props || !listingFields || String(props.itemId) !== externalItemId) return null;
  const { carriage, deliveryArea, deliveryDate, detail, itemName, sellPrice, status } =
    props.itemFormValues;
  const imageUrls = imageUrlsOf(props.itemImgs);
  if (typeof itemName !== 'string' || !imageUrls) return null;
  const isPriceRead = shouldReadPrice && Number.isSafeInteger(sellPrice);
  return {
    title: itemName,
    description:
      typeof detail === 'string' && detail !== '' ? detail.replaceAll(/\r\n?/g, '\n') : null,
    imageUrls,
    price: isPriceRead ? Number(sellPrice) : null,
    condition: conditionOfRakumaStatus(status),
    shipping: {
      payer: payerOfRakumaCarriage(carriage),
      duration: durationOfRakumaDeliveryDate(deliveryDate),
      originPrefecture: originPrefectureOfDeliveryArea(deliveryArea),
    },
    listingFields,
    variations: null,
    quantity: null,
    auctionResubmit: null,
    urlId,
    numericItemId: externalItemId,
  };
}

/** One photo that can't be read makes the listing unreadable: it would be imported without it. */
function imageUrlsOf(images: unknown): readonly string[] | null {
  if (!Array.isArray(images)) return null;
  const urls = images.map((image: unknown) => (isJsonObject(image) ? image.originalPath : null));
  return urls.every((url) => typeof url === 'string' && url !== '') ? urls.map(String) : null;
}
