import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariAdapterErrorNumber } from '#executor/platforms/mercari/errors/mercariAdapterErrorNumber.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  MERCARI_ITEM_CONDITION_BY_CONDITION,
  MERCARI_SHIPPING_DURATION_BY_DURATION,
  MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE,
  MERCARI_SHIPPING_PAYER_BY_PAYER,
  shippingFromAreaOfOriginAddress,
} from './mercariListingCodes.ts';
import { EXHIBIT_TOKEN_FIELD_NAME, exhibitTokenOfListingTask } from './mercariSubmissionToken.ts';
import {
  type TanomeruShippingToSend,
  tanomeruFormFieldsOf,
  tanomeruSalesFeeOf,
} from './mercariTanomeruShipping.ts';
import {
  formFieldsOf,
  mercariCodeToSendOf,
  NONE_CHOSEN_ON_MERCARI,
  photoFormFieldsOf,
  wellFormedListingField,
} from './mercariValuesToSend.ts';

export function mercariListingFormFields(
  listing: ListingToCreate,
  tanomeruShipping: TanomeruShippingToSend | null,
): readonly FormField[] {
  const { listingFields, shipping } = listing;
  const price = priceOfOnlyVariant(listing);
  const requiredText = (fieldName: string): string =>
    wellFormedListingField(
      fieldName,
      listingFields[fieldName],
      nonEmptyTextOf(listingFields[fieldName]),
    );
  const sentImages = listing.sentImages.toSorted(
    (one, other) => one.displayOrder - other.displayOrder,
  );
  return [
    ...formFieldsOf([
      ['name', listing.title],
      ['category_id', requiredText('category_id')],
      [
        'item_condition',
        mercariCodeToSendOf(MERCARI_ITEM_CONDITION_BY_CONDITION, 'condition', listing.condition),
      ],
      ['description', listing.description],
      ['shipping_method', requiredText('ship_method')],
      [
        'shipping_duration',
        mercariCodeToSendOf(
          MERCARI_SHIPPING_DURATION_BY_DURATION,
          'shipping.duration',
          shipping.duration,
        ),
      ],
      [
        'shipping_payer',
        mercariCodeToSendOf(MERCARI_SHIPPING_PAYER_BY_PAYER, 'shipping.payer', shipping.payer),
      ],
      [
        'shipping_from_area',
        shippingFromAreaOfOriginAddress(tanomeruShipping?.originAddress ?? null) ??
          shippingFromAreaOfPrefecture(shipping.originPrefecture),
      ],
    ]),
    ...(tanomeruShipping ? tanomeruFormFieldsOf(tanomeruShipping) : []),
    ...formFieldsOf([
      ['size', idTextOf(listingFields.size) ?? NONE_CHOSEN_ON_MERCARI],
      ['attributes', attributePairsOf(listingFields.attributes)],
      ['brand_name', idTextOf(listingFields.brand)],
      ['uploaded_by_photo_service', 'true'],
      ['price', price],
      ['sales_fee', tanomeruSalesFeeOf(price, tanomeruShipping?.shippingFee ?? 0)],
      [EXHIBIT_TOKEN_FIELD_NAME, exhibitTokenOfListingTask(listing.listingTaskId)],
    ]),
    ...photoFormFieldsOf(sentImages.map((image) => image.imageReferenceOnPlatform)),
    ...formFieldsOf([['_ignore_warning', listing.shouldAcceptWarnings ? 'true' : null]]),
  ];
}

/** The answer names the new item in one of three places. */
export function readCreatedMercariItemId(body: unknown): string | null {
  const candidates = [['data', 'id'], ['data', 'item', 'id'], ['id']];
  return candidates.reduce<string | null>(
    (found, keys) => found ?? nonEmptyTextOf(fieldOf(body, keys)),
    null,
  );
}

export function readUploadedPhotoPath(body: unknown): string | null {
  const data = fieldOf(body, ['data']);
  return nonEmptyTextOf(fieldOf(data === undefined ? body : data, ['path']));
}

export function priceOfOnlyVariant({ variants }: Pick<ListingToCreate, 'variants'>): number {
  const [variant] = variants;
  if (variant && variants.length === 1) return variant.price;
  throw new CallerMistakeError(MercariAdapterErrorNumber.LISTING_TO_CREATE_VARIANT_COUNT_NOT_ONE, {
    variantCount: variants.length,
  });
}

function shippingFromAreaOfPrefecture(originPrefecture: string): string {
  const area = MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE.get(originPrefecture);
  if (area !== undefined) return area;
  throw new CallerMistakeError(MercariAdapterErrorNumber.SHIPPING_ORIGIN_PREFECTURE_UNKNOWN, {
    originPrefecture,
  });
}

/** One pair for each value; an edit writes them in another way. */
function attributePairsOf(attributes: unknown): string {
  if (!Array.isArray(attributes)) return '';
  return attributes
    .flatMap((attribute) => {
      const id = idTextOf(fieldOf(attribute, ['id']));
      const values = fieldOf(attribute, ['values']);
      if (id === null || !Array.isArray(values)) return [];
      return values
        .filter((value) => value !== '' && value != null)
        .map((value) => `${encodeURIComponent(id)}=${encodeURIComponent(String(value))}`);
    })
    .join('&');
}
