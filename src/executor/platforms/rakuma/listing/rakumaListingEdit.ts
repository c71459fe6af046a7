import { listingFieldValueToSend } from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentItemValue,
  type ContentToSendOnPage,
  DesiredPageAction,
  type PageSyncToSend,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { RakumaAdapterErrorNumber } from '#executor/platforms/rakuma/errors/rakumaAdapterErrorNumber.ts';
import type { RakumaCurrentListing } from '#executor/platforms/rakuma/pages/rakumaListingFlight.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  deliveryAreaOf,
  RAKUMA_CARRIAGE_BY_PAYER,
  RAKUMA_DELIVERY_DATE_BY_DURATION,
  RAKUMA_STATUS_BY_CONDITION,
  type RakumaMasterValues,
  REQUEST_REQUIRED_WHEN_NOT_SET,
} from './rakumaItemRequestBody.ts';

const BODY_FIELDS = [
  'title',
  'detail',
  'sell_price',
  'category',
  'p_category',
  'brand',
  'size',
  'size_name',
  'status',
  'carriage',
  'delivery_method',
  'delivery_date',
  'delivery_area',
  'request_required',
] as const;

/** An absent field keeps its value on the page. */
export type RakumaFieldsToEdit = {
  readonly [Field in (typeof BODY_FIELDS)[number]]?: string | null;
};

type ImagesBody = {
  readonly item_img_ids: readonly string[];
  readonly delete_img_ids: readonly string[];
  readonly tmp_img_ids: readonly string[];
  readonly create: '0';
};

type MasterValuesOf = (listingFields: ListingFields) => RakumaMasterValues;

export function isEditPageReadBeforeSending({
  contentToSend,
  desiredPageAction,
  isLowerOnly,
}: Pick<PageSyncToSend, 'contentToSend' | 'desiredPageAction' | 'isLowerOnly'>): boolean {
  const { KEEP, RESUME } = DesiredPageAction;
  return (
    contentToSend !== null &&
    !isLowerOnly &&
    (desiredPageAction === KEEP || desiredPageAction === RESUME)
  );
}

export function rakumaFieldsToEditOf(
  { pageItemValues, variations }: ContentToSendOnPage,
  masterValuesOf: MasterValuesOf,
): RakumaFieldsToEdit {
  const fields = pageItemValues.map((value) => fieldsOfItemValue(value, masterValuesOf));
  return Object.assign({}, ...fields, priceFieldOf(variations));
}

function fieldsOfItemValue(
  value: ContentItemValue,
  masterValuesOf: MasterValuesOf,
): RakumaFieldsToEdit {
  switch (value.item) {
    case ContentItem.TITLE:
      return { title: value.title };
    case ContentItem.DESCRIPTION:
      return { detail: value.description };
    case ContentItem.CONDITION:
      return { status: codeIn(RAKUMA_STATUS_BY_CONDITION, 'condition', value.condition) };
    case ContentItem.SHIPPING:
      return shippingFieldsOf(value.shipping);
    case ContentItem.LISTING_FIELDS:
      return fieldsOfListingFields(value.listingFields, masterValuesOf);
    case ContentItem.IMAGES:
      return {};
    default:
      throw itemNotSendable(0, [value.item]);
  }
}

function shippingFieldsOf({
  duration,
  originPrefecture,
  payer,
}: Extract<ContentItemValue, { item: ContentItem.SHIPPING }>['shipping']): RakumaFieldsToEdit {
  const delivery_area = deliveryAreaOf(originPrefecture);
  if (delivery_area === null) {
    throw valueNotInCodeTable('shipping.originPrefecture', originPrefecture);
  }
  return {
    delivery_area,
    carriage: codeIn(RAKUMA_CARRIAGE_BY_PAYER, 'shipping.payer', payer),
    delivery_date: codeIn(RAKUMA_DELIVERY_DATE_BY_DURATION, 'shipping.duration', duration),
  };
}

function codeIn(
  codeByValue: Readonly<Record<string, string>>,
  contentItemName: string,
  contentValue: string,
): string {
  const code = Object.hasOwn(codeByValue, contentValue) ? codeByValue[contentValue] : undefined;
  if (code === undefined) throw valueNotInCodeTable(contentItemName, contentValue);
  return code;
}

function valueNotInCodeTable(contentItemName: string, contentValue: string): CallerMistakeError {
  return new CallerMistakeError(RakumaAdapterErrorNumber.CONTENT_VALUE_NOT_IN_CODE_TABLE, {
    contentItemName,
    contentValue,
  });
}

function fieldsOfListingFields(
  listingFields: ListingFields,
  masterValuesOf: MasterValuesOf,
): RakumaFieldsToEdit {
  const category = filledTextOf('category_id', listingFields.category_id);
  const size = filledTextOf('size', listingFields.size);
  const delivery_method = filledTextOf('delivery_method', listingFields.delivery_method);
  const { parentCategoryId, sizeName } = masterValuesOf(listingFields);
  const chosenValueOf = <NoneValue>(fieldName: string, noneValue: NoneValue) =>
    listingFieldValueToSend(listingFields, fieldName, {
      noneValue,
      readChosenValue: (chosenValue) => filledTextOf(fieldName, chosenValue),
    });
  const brand = chosenValueOf('brand', null);
  const request_required = chosenValueOf('request_required', REQUEST_REQUIRED_WHEN_NOT_SET);
  return {
    category,
    p_category: parentCategoryId,
    size,
    size_name: sizeName,
    delivery_method,
    ...(brand !== undefined && { brand }),
    ...(request_required !== undefined && { request_required }),
  };
}

function filledTextOf(fieldName: string, value: unknown): string {
  if (typeof value === 'string' && value !== '') return value;
  throw new CallerMistakeError(RakumaAdapterErrorNumber.LISTING_FIELDS_TO_EDIT_MALFORMED, {
    fieldName,
    fieldValue: JSON.stringify(value) ?? '無し',
  });
}

function priceFieldOf(variations: ContentToSendOnPage['variations']): RakumaFieldsToEdit {
  const itemValues = variations.flatMap((variation) => variation.itemValues);
  const prices = itemValues.filter((value) => value.item === ContentItem.PRICE);
  if (variations.length > 1 || prices.length < itemValues.length) {
    throw itemNotSendable(
      variations.length,
      itemValues.map(({ item }) => item),
    );
  }
  return prices[0] ? { sell_price: String(prices[0].price) } : {};
}

function itemNotSendable(
  variationCount: number,
  items: readonly ContentItem[],
): CallerMistakeError {
  return new CallerMistakeError(RakumaAdapterErrorNumber.CONTENT_ITEM_NOT_SENDABLE, {
    variationCount,
    variationItemNames: items.join(','),
  });
}

/** Rakuma takes a listing whole: what isn't edited is sent as the page held it. */
export function itemRequestBodyToEditOf(
  { currentFields, itemId, sellPrice }: RakumaCurrentListing,
  fieldsToEdit: RakumaFieldsToEdit,
): Readonly<Record<string, string | number | null>> {
  const fields = { ...currentFields, sell_price: String(sellPrice), ...fieldsToEdit };
  return {
    item_id: itemId,
    ...Object.fromEntries(BODY_FIELDS.map((field) => [field, fields[field] ?? null])),
    belonging_hash_id: null,
    belonging_type: null,
    from_ichiba: 0,
  };
}

export function keptImagesBodyOf(currentImageIds: readonly string[]): ImagesBody {
  return {
    item_img_ids: currentImageIds,
    delete_img_ids: [],
    tmp_img_ids: currentImageIds.map(() => ''),
    create: '0',
  };
}

export function replacedImagesBodyOf(
  currentImageIds: readonly string[],
  temporaryImageIds: readonly string[],
): ImagesBody {
  if (temporaryImageIds.length === 0) {
    throw new CallerMistakeError(RakumaAdapterErrorNumber.REPLACING_IMAGES_WITHOUT_NEW_IMAGE, {
      currentImageCount: currentImageIds.length,
    });
  }
  return {
    item_img_ids: temporaryImageIds.map(() => ''),
    delete_img_ids: currentImageIds,
    tmp_img_ids: temporaryImageIds,
    create: '0',
  };
}
