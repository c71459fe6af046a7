import type { ImportedListingDetails } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  conditionOfMercariItemCondition,
  originPrefectureOfMercariShippingFromArea,
  shippingDurationOfMercariCode,
  shippingPayerOfMercariCode,
} from '#executor/platforms/mercari/listing/mercariListingCodes.ts';
import { chosenShippingClassIdOf } from '#executor/platforms/mercari/listing/mercariTanomeruShipping.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

/** From the listing detail. Its own price may lack the shipping fee, so the caller gives the price. */
export function readMercariImportedListingDetails(
  body: unknown,
  price: number | null,
): ImportedListingDetails | null {
  const title = nonEmptyTextOf(fieldOf(body, ['itemName']));
  const imageUrls = imageUrlsOf(fieldOf(body, ['photos']));
  if (title === null || !imageUrls) return null;
  const description = fieldOf(body, ['itemDescription']);
  const idAt = (...keys: readonly string[]): string | null => idTextOf(fieldOf(body, keys));
  return {
    title,
    description: typeof description === 'string' ? description.replace(/\r\n?/g, '\n') : null,
    imageUrls,
    price,
    condition: conditionOfMercariItemCondition(idAt('itemConditionId')),
    shipping: {
      payer: shippingPayerOfMercariCode(idAt('shippingInfo', 'shippingPayerId')),
      duration: shippingDurationOfMercariCode(idAt('shippingInfo', 'shippingDurationId')),
      originPrefecture: originPrefectureOfMercariShippingFromArea(
        idAt('shippingInfo', 'shippingAreaId'),
      ),
    },
    listingFields: listingFieldsReadFromListingDetail(body),
    variations: null,
    quantity: null,
    urlId: null,
    numericItemId: null,
    auctionResubmit: null,
  };
}

/** Fields without a readable value are left out. */
export function listingFieldsReadFromListingDetail(body: unknown): ListingFields {
  const attributes = fieldOf(body, ['itemAttributeData']);
  return {
    ...observedListingFieldsReadFromListingDetail(body),
    ...(Array.isArray(attributes) && { attributes }),
  };
}

/** What a page sync compares with the listing fields that were last sent: all but the attributes. */
export function observedListingFieldsReadFromListingDetail(body: unknown): ListingFields {
  const shippingClassId = idTextOf(fieldOf(body, ['shippingInfo', 'shippingClassId']));
  const fields = {
    category_id: idTextOf(fieldOf(body, ['itemCategoryId'])),
    ship_method: idTextOf(fieldOf(body, ['shippingInfo', 'shippingMethodId'])),
    ship_class: shippingClassId && chosenShippingClassIdOf(shippingClassId),
    size: idTextOf(fieldOf(body, ['itemSizeId'])),
    brand: idTextOf(fieldOf(body, ['itemBrandId'])),
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null));
}

function imageUrlsOf(photos: unknown): readonly string[] | null {
  if (!Array.isArray(photos)) return null;
  const urls = photos
    .map((photo) => nonEmptyTextOf(fieldOf(photo, ['url'])))
    .filter((url) => url !== null);
  return urls.length === photos.length ? urls : null;
}
