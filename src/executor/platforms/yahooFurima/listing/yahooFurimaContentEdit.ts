import {
  categoryAttributeValueToSend,
  listingFieldValueToSend,
} from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentItemValue,
  type ContentToSendOnPage,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PlatformResponse } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  isJsonObject,
  type JsonObject,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooFurimaAdapterErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';
import { readCsrfToken } from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ITEM_STATUS_BY_CONDITION,
  isShipVendorNotSendableFromWeb,
  shippingPrefOf,
  TIME_TO_SHIP_BY_DURATION,
} from './yahooFurimaCodeTables.ts';
import { listingEditBodyOf, type YahooFurimaListing } from './yahooFurimaListingBodies.ts';
import {
  readYahooFurimaListingOnPage,
  wholeIdOf,
  withoutMissing,
  type YahooFurimaListingRead,
} from './yahooFurimaListingOnPage.ts';

/** Only what is sent is there; the page keeps the rest, its hashtags always. */
export type YahooFurimaContentEdit = Partial<Omit<YahooFurimaListing, 'hashtags'>>;

type ListingEditToSend = { readonly csrfToken: string; readonly editBody: JsonObject };

type ListingEditReading =
  | { readonly isEditedOnlyInPlatformApp: true }
  | { readonly isEditedOnlyInPlatformApp: false; readonly listingEditToSend: ListingEditToSend };

/** The photos join right before sending, when the marketplace has them. */
export function yahooFurimaContentEditOf({
  pageItemValues,
  variations,
}: ContentToSendOnPage): YahooFurimaContentEdit {
  const variationValues = variations.flatMap(({ itemValues }) => itemValues);
  if (variations.length > 1 || variationValues.some(({ item }) => item !== ContentItem.PRICE)) {
    throw new CallerMistakeError(YahooFurimaAdapterErrorNumber.CONTENT_ITEM_NOT_SENDABLE, {
      variationCount: variations.length,
      variationItemNames: variationValues.map(({ item }) => item).join(','),
    });
  }
  return Object.assign({}, ...[...pageItemValues, ...variationValues].map(editOfItemValue));
}

export function imagesEditOf(
  contentEdit: YahooFurimaContentEdit,
  sentImageUrls: readonly string[] | null,
): YahooFurimaContentEdit {
  return sentImageUrls ? { ...contentEdit, images: sentImageUrls } : contentEdit;
}

export function isKnownEditedOnlyInPlatformApp(
  contentEdit: YahooFurimaContentEdit,
  listingFieldsReadBeforeSending: ListingFields | null,
): boolean {
  return [contentEdit.shipVendor, listingFieldsReadBeforeSending?.ship_vendor].some(
    isShipVendorNotSendableFromWeb,
  );
}

export function readListingEditBeforeSending(
  response: Pick<PlatformResponse, 'bodyText' | 'headers'>,
  contentEdit: YahooFurimaContentEdit,
): ListingEditReading | null {
  const listing = readYahooFurimaListingOnPage(response.bodyText);
  if (isShipVendorNotSendableFromWeb(listing?.shipVendor)) {
    return { isEditedOnlyInPlatformApp: true };
  }
  const listingEditToSend = readListingEditToSend(response, contentEdit);
  return listingEditToSend && { isEditedOnlyInPlatformApp: false, listingEditToSend };
}

export function readListingEditToSend(
  response: Pick<PlatformResponse, 'bodyText' | 'headers'>,
  contentEdit: YahooFurimaContentEdit,
): ListingEditToSend | null {
  const csrfToken = readCsrfToken(response);
  const listingOnPage = readYahooFurimaListingOnPage(response.bodyText);
  const listing = listingOnPage && listingContentToSendOf(listingOnPage, contentEdit);
  return csrfToken !== null && listing ? { csrfToken, editBody: listingEditBodyOf(listing) } : null;
}

/** Null when a value is missing: an edit replaces the whole listing, and would clear it. */
export function listingContentToSendOf(
  listingOnPage: YahooFurimaListingRead,
  contentEdit: YahooFurimaContentEdit,
): YahooFurimaListing | null {
  const specs = categoryAttributeValueToSend<readonly unknown[], readonly unknown[]>({
    valueToSend: contentEdit.specs,
    noneValue: [],
    isCategoryChanged:
      contentEdit.productCategoryId !== undefined &&
      listingOnPage.productCategoryId !== undefined &&
      contentEdit.productCategoryId !== listingOnPage.productCategoryId,
  });
  const listing = { ...listingOnPage, ...contentEdit, ...withoutMissing({ specs }) };
  return isWhole(listing) ? listing : null;
}

const LISTING_MEMBERS = Object.keys({
  title: true,
  description: true,
  images: true,
  specs: true,
  productCategoryId: true,
  shipVendor: true,
  timeToShip: true,
  shippingPref: true,
  itemStatus: true,
  price: true,
  hashtags: true,
  catalogId: true,
  brandId: true,
} satisfies Record<keyof YahooFurimaListing, true>);

const isWhole = (listing: YahooFurimaListingRead): listing is YahooFurimaListing =>
  LISTING_MEMBERS.every((memberName) => Object.hasOwn(listing, memberName));

function editOfItemValue(value: ContentItemValue): YahooFurimaContentEdit {
  switch (value.item) {
    case ContentItem.TITLE:
      return { title: value.title };
    case ContentItem.DESCRIPTION:
      return { description: value.description };
    case ContentItem.CONDITION:
      return { itemStatus: codeOf(ITEM_STATUS_BY_CONDITION, 'condition', value.condition) };
    case ContentItem.SHIPPING: {
      const { duration, originPrefecture } = value.shipping;
      return {
        timeToShip: codeOf(TIME_TO_SHIP_BY_DURATION, 'shipping.duration', duration),
        shippingPref: shippingPrefOf(originPrefecture),
      };
    }
    case ContentItem.LISTING_FIELDS:
      return editOfListingFields(value.listingFields);
    case ContentItem.PRICE:
      return { price: value.price };
    default:
      return {};
  }
}

function editOfListingFields(listingFields: ListingFields): YahooFurimaContentEdit {
  const { category_id, ship_vendor } = listingFields;
  const chosen = <Value, NoneValue>(
    fieldName: string,
    noneValue: NoneValue,
    read: (value: unknown) => Value | null,
  ) =>
    listingFieldValueToSend(listingFields, fieldName, {
      noneValue,
      readChosenValue: (value) => wellFormed(fieldName, value, read(value)),
    });
  return withoutMissing<YahooFurimaContentEdit>({
    productCategoryId: wellFormed('category_id', category_id, wholeIdOf(category_id)),
    shipVendor: wellFormed('ship_vendor', ship_vendor, nonEmptyTextOf(ship_vendor)),
    specs: chosen<readonly unknown[], readonly unknown[]>('specs', [], (value) =>
      Array.isArray(value) ? value : null,
    ),
    catalogId: chosen('catalog', null, (value) =>
      isJsonObject(value) ? nonEmptyTextOf(value.catalogId) : null,
    ),
    brandId: chosen('brand', null, (value) =>
      isJsonObject(value) ? wholeIdOf(value.brandId) : null,
    ),
  });
}

function codeOf(
  codes: ReadonlyMap<string, string>,
  contentItemName: string,
  contentValue: string,
): string {
  const code = codes.get(contentValue);
  if (code !== undefined) return code;
  throw new CallerMistakeError(YahooFurimaAdapterErrorNumber.CONTENT_VALUE_NOT_IN_CODE_TABLE, {
    contentItemName,
    contentValue,
  });
}

function wellFormed<Value>(fieldName: string, fieldValue: unknown, read: Value | null): Value {
  if (read !== null) return read;
  throw new CallerMistakeError(YahooFurimaAdapterErrorNumber.LISTING_FIELDS_TO_EDIT_MALFORMED, {
    fieldName,
    fieldValue: JSON.stringify(fieldValue) ?? '値が無い',
  });
}
