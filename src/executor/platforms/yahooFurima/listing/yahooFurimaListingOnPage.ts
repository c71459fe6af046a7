import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type LookedUpPage,
  SHIPPING_NOT_READ,
  type ShippingRead,
} from '#executor/jobs/shared/reconcileRecords.ts';
import {
  type JsonObject,
  jsonObjectOf,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import {
  childObjectOf,
  finiteNumberOf,
  readEach,
  timestampOf,
} from '#executor/platforms/yahooFurima/readings/yahooFurimaAnswerReaders.ts';
import {
  CONDITION_BY_ITEM_STATUS,
  DURATION_BY_TIME_TO_SHIP,
  isShipVendorNotSendableFromWeb,
} from './yahooFurimaCodeTables.ts';
import type { YahooFurimaListing } from './yahooFurimaListingBodies.ts';

/** What was not read is missing. */
export type YahooFurimaListingRead = Partial<YahooFurimaListing>;

const TIME_TO_SHIP_BY_SCHEDULE: ReadonlyMap<unknown, string> = new Map([
  ['ONE_TO_TWO_DAYS', 'ONE_TO_TWO_DAYS'],
  ['DAYS_1_TO_2', 'ONE_TO_TWO_DAYS'],
  ['TWO_TO_THREE_DAYS', 'TWO_TO_THREE_DAYS'],
  ['DAYS_2_TO_3', 'TWO_TO_THREE_DAYS'],
  ['THREE_TO_SEVEN_DAYS', 'THREE_TO_SEVEN_DAYS'],
  ['DAYS_4_TO_7', 'THREE_TO_SEVEN_DAYS'],
]);

export function readYahooFurimaListingOnPage(bodyText: string): YahooFurimaListingRead | null {
  const body = jsonObjectOf(bodyText);
  if (!body) return null;
  const { description, hashtags } = body;
  const images = imageUrlsOf(body.images);
  return withoutMissing({
    title: nonEmptyTextOf(body.title) ?? undefined,
    description: typeof description === 'string' ? description : undefined,
    images: images?.length ? images : undefined,
    specs: specsOf(body.specs) ?? undefined,
    productCategoryId:
      finiteNumberOf(childObjectOf(body, 'productCategory').id) ??
      finiteNumberOf(body.productCategoryId) ??
      undefined,
    shipVendor: nonEmptyTextOf(childObjectOf(body, 'deliveryMethod').id) ?? undefined,
    timeToShip: TIME_TO_SHIP_BY_SCHEDULE.get(childObjectOf(body, 'deliverySchedule').id),
    shippingPref: nonEmptyTextOf(body.location) ?? undefined,
    itemStatus: nonEmptyTextOf(childObjectOf(body, 'condition').key)?.toUpperCase(),
    price: finiteNumberOf(body.price) ?? undefined,
    hashtags: isTextList(hashtags) ? hashtags : undefined,
    catalogId: body.catalogId == null ? null : (nonEmptyTextOf(body.catalogId) ?? undefined),
    brandId: brandIdOf(body.brandId ?? childObjectOf(body, 'brand').id),
  });
}

export function listingFieldsReadFromItemDetail(bodyText: string): ListingFields | null {
  const body = jsonObjectOf(bodyText);
  const listing = readYahooFurimaListingOnPage(bodyText);
  if (!body || !listing) return null;
  const { brandId, catalogId, productCategoryId, shipVendor, specs } = listing;
  return withoutMissing({
    category_id: productCategoryId,
    ship_vendor: shipVendor,
    delivery_size: isShipVendorNotSendableFromWeb(shipVendor)
      ? (nonEmptyTextOf(body.deliverySize) ?? undefined)
      : undefined,
    specs,
    brand: brandId == null ? undefined : { brandId: String(brandId) },
    catalog: catalogId == null ? undefined : { catalogId },
  });
}

export function shippingReadFromItemDetail(bodyText: string): ShippingRead {
  const listing = readYahooFurimaListingOnPage(bodyText);
  if (!listing) return SHIPPING_NOT_READ;
  return {
    payer: null,
    duration: DURATION_BY_TIME_TO_SHIP.get(listing.timeToShip ?? '') ?? null,
    originPrefecture: listing.shippingPref ?? null,
  };
}

export function lookedUpListingDetailsFromItemDetail(
  bodyText: string,
): NonNullable<LookedUpPage['listingDetails']> | null {
  const listing = readYahooFurimaListingOnPage(bodyText);
  if (listing?.title === undefined) return null;
  return {
    title: listing.title,
    description: uniformDescriptionOf(listing),
    condition: conditionOf(listing),
    shipping: shippingReadFromItemDetail(bodyText),
    listedAt: timestampOf(jsonObjectOf(bodyText)?.createDate),
  };
}

export function uniformDescriptionOf({ description }: YahooFurimaListingRead): string | null {
  return description?.replace(/\r\n?/g, '\n') ?? null;
}

export function conditionOf({ itemStatus }: YahooFurimaListingRead): string | null {
  return CONDITION_BY_ITEM_STATUS.get(itemStatus ?? '') ?? null;
}

export function imageUrlsOf(images: unknown): readonly string[] | null {
  return Array.isArray(images) ? readEach(images, ({ url }) => nonEmptyTextOf(url)) : null;
}

/** From a number or its digits. */
export function wholeIdOf(value: unknown): number | null {
  return typeof value === 'string' && /^\d+$/.test(value)
    ? finiteNumberOf(Number(value))
    : finiteNumberOf(value);
}

export function withoutMissing<Members extends object>(members: Members): Members {
  return Object.fromEntries(
    Object.entries(members).filter(([, value]) => value !== undefined),
  ) as Members; // only members that may be undefined are left out
}

function brandIdOf(value: unknown): number | null | undefined {
  return value == null ? null : (wholeIdOf(value) ?? undefined);
}

function specsOf(value: unknown): readonly JsonObject[] | null {
  if (!Array.isArray(value)) return null;
  return readEach(value, (spec) => {
    const id = finiteNumberOf(spec.id);
    const specRefs = Array.isArray(spec.specRefs)
      ? readEach(spec.specRefs, (specRef) => finiteNumberOf(specRef.id))
      : null;
    return id !== null && specRefs ? { id, specRefs } : null;
  });
}

const isTextList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.every((element) => typeof element === 'string');
