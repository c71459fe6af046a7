import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
} from '#executor/platformSessions/requests/platformRequest.ts';
import {
  isJsonObject,
  type JsonObject,
  jsonObjectOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooFurimaAdapterErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';

import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ITEM_STATUS_BY_CONDITION,
  shippingPrefOf,
  TIME_TO_SHIP_BY_DURATION,
} from './yahooFurimaCodeTables.ts';

/** Everything that an edit replaces. */
export type YahooFurimaListing = {
  readonly title: string;
  readonly description: string;
  readonly images: readonly string[];
  readonly specs: readonly unknown[];
  readonly productCategoryId: number;
  readonly shipVendor: string;
  readonly timeToShip: string;
  readonly shippingPref: string;
  readonly itemStatus: string;
  readonly price: number;
  readonly hashtags: readonly string[];
  readonly catalogId: string | null;
  readonly brandId: number | null;
};

const LANGUAGE_AND_TIME_ZONE = { lang: 'ja', timezoneOffset: -540 };

export function listingCreationBodyOf(listing: ListingToCreate, uuid: string): JsonObject {
  const { condition, description, listingFields, sentImages, shipping, title, variants } = listing;
  const [variant] = variants;
  if (!variant || variants.length !== 1) {
    throw new CallerMistakeError(
      YahooFurimaAdapterErrorNumber.LISTING_WITH_VARIANT_COUNT_OTHER_THAN_ONE,
      { variantCount: variants.length },
    );
  }
  const { brand, catalog } = listingFields;
  return {
    title,
    description,
    images: sentImages
      .toSorted((one, other) => one.displayOrder - other.displayOrder)
      .map(({ imageReferenceOnPlatform }) => imageReferenceOnPlatform),
    productCategoryId: listingFields.category_id,
    price: variant.price,
    hashtags: hashtagsOfTitle(title),
    specs: listingFields.specs ?? [],
    shipVendor: listingFields.ship_vendor,
    timeToShip: TIME_TO_SHIP_BY_DURATION.get(shipping.duration),
    shippingPref: shippingPrefOf(shipping.originPrefecture),
    itemStatus: ITEM_STATUS_BY_CONDITION.get(condition),
    ...(isJsonObject(catalog) ? { catalogId: catalog.catalogId } : {}),
    ...(isJsonObject(brand) ? { brandId: Number(brand.brandId) } : {}),
    uuid,
    ...LANGUAGE_AND_TIME_ZONE,
  };
}

export function listingEditBodyOf(listing: YahooFurimaListing): JsonObject {
  const { brandId, catalogId, ...others } = listing;
  return {
    ...others,
    ...(catalogId === null ? {} : { catalogId }),
    ...(brandId === null ? {} : { brandId }),
    ...LANGUAGE_AND_TIME_ZONE,
  };
}

/** The marketplace refuses the same content again, also with a new UUID. */
export function listingContentOfCreationRequest({
  body,
}: Pick<PlatformRequest, 'body'>): string | null {
  const creationBody =
    body.kind === PlatformRequestBodyKind.TEXT ? jsonObjectOf(body.bodyText) : null;
  if (!creationBody) return null;
  const { uuid: _, ...content } = creationBody;
  return JSON.stringify(content);
}

export function hashtagsOfTitle(title: string): readonly string[] {
  return title
    .split(/[\s、,，・]+/)
    .filter((word) => word.length >= 2)
    .slice(0, 10);
}
