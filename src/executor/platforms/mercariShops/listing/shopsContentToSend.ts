import {
  categoryAttributeValueToSend,
  listingFieldValueToSend,
} from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentItemValue,
  type ContentToSendOnPage,
  type PageSyncSendingPlan,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariShopsAdapterErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsAdapterErrorNumber.ts';
import type { ShopsProductSnapshot } from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import { idOf } from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  shopsConditionOf,
  shopsDurationOf,
  shopsPayerOf,
  shopsPrefectureIdOf,
} from './mercariShopsCodes.ts';

export type ShopsListingFieldsToSend = ListingFields & {
  readonly category_id: string;
  readonly ship_method: string;
  /** Null takes the brand off; absent leaves it. */
  readonly brand?: string | null;
  /** Empty takes all attributes off; absent leaves them. */
  readonly attributes?: Readonly<Record<string, unknown>>;
};

type VariationValuesToSend = {
  readonly variationName?: string;
  readonly skuCode?: string;
  readonly janCode?: string;
};

export type ShopsContentToSend = {
  /** Members of the update that replace what was read. */
  readonly productFields: Readonly<Record<string, unknown>>;
  readonly listingFields: ShopsListingFieldsToSend | null;
  readonly valuesByVariationId: ReadonlyMap<string, VariationValuesToSend>;
};

/** Throws for a plan that the marketplace can't take. */
export function shopsContentToSendOf({
  contentToSendOnPage,
  quantitiesToSend,
  variationIdsToAdd,
}: Pick<
  PageSyncSendingPlan,
  'contentToSendOnPage' | 'quantitiesToSend' | 'variationIdsToAdd'
>): ShopsContentToSend {
  const variationIdsWithQuantity = new Set(quantitiesToSend.map(({ variationId }) => variationId));
  for (const variationId of variationIdsToAdd) {
    if (variationIdsWithQuantity.has(variationId)) continue;
    throw new CallerMistakeError(
      MercariShopsAdapterErrorNumber.SHOPS_VARIATION_TO_ADD_WITHOUT_QUANTITY,
      { variationId },
    );
  }
  const { pageItemValues, variations } = contentToSendOnPage ?? NO_CONTENT;
  const priceFields = priceFieldsOf(variations);
  const productFields = Object.fromEntries(
    pageItemValues.flatMap((value) => Object.entries(productFieldsOf(value))),
  );
  const [listingFields = null] = pageItemValues.flatMap((value) =>
    value.item === ContentItem.LISTING_FIELDS ? [listingFieldsToSendOf(value.listingFields)] : [],
  );
  return {
    productFields: { ...productFields, ...priceFields },
    listingFields,
    valuesByVariationId: new Map(
      variations.map(({ itemValues, variationId }) => [variationId, variationValuesOf(itemValues)]),
    ),
  };
}

/** Attributes of the old category must not survive a new one. */
export function listingFieldsOnCategoryChange(
  listingFields: ShopsListingFieldsToSend,
  { categoryIds }: Pick<ShopsProductSnapshot, 'categoryIds'>,
): ShopsListingFieldsToSend {
  const attributes = categoryAttributeValueToSend({
    valueToSend: listingFields.attributes,
    noneValue: {},
    isCategoryChanged: !categoryIds.includes(listingFields.category_id),
  });
  return attributes ? { ...listingFields, attributes } : listingFields;
}

export function isAttributeSelectionOnPage(
  { attributes }: Pick<ShopsListingFieldsToSend, 'attributes'>,
  { variants }: Pick<ShopsProductSnapshot, 'variants'>,
): boolean {
  if (!attributes) return true;
  const chosenSelection = selectionTextOf(
    Object.entries(attributes).map(([attributeId, chosen]) => [attributeId, [chosen].flat()]),
  );
  return variants.every((variant) => {
    const selection = variant.attributes.map(
      ({ attributeId, attributeOptions }) =>
        [attributeId, attributeOptions.map(({ optionId }) => optionId)] as const,
    );
    return selectionTextOf(selection) === chosenSelection;
  });
}

const NO_CONTENT: ContentToSendOnPage = { pageItemValues: [], variations: [] };

const selectionTextOf = (
  selection: readonly (readonly [attributeId: string, optionIds: readonly unknown[]])[],
): string =>
  selection
    .flatMap(([attributeId, optionIds]) => optionIds.map((id) => `${attributeId}:${id}`))
    .toSorted()
    .join(',');

/** A product has one price for all its variants. */
function priceFieldsOf(variations: ContentToSendOnPage['variations']): { price?: number } {
  const itemValues = variations.flatMap((variation) => variation.itemValues);
  const prices = new Set(
    itemValues.flatMap((value) => (value.item === ContentItem.PRICE ? [value.price] : [])),
  );
  if (prices.size > 1) {
    throw new CallerMistakeError(
      MercariShopsAdapterErrorNumber.SHOPS_PAGE_VARIATION_PRICES_NOT_SAME,
      { variationPrices: JSON.stringify([...prices]) },
    );
  }
  const [price] = prices;
  return price === undefined ? {} : { price };
}

function productFieldsOf(value: ContentItemValue): Readonly<Record<string, string>> {
  switch (value.item) {
    case ContentItem.TITLE:
      return { name: value.title };
    case ContentItem.DESCRIPTION:
      return { description: value.description };
    case ContentItem.CONDITION:
      return { condition: sendable(value.item, value.condition, shopsConditionOf) };
    case ContentItem.SHIPPING: {
      const { duration, originPrefecture, payer } = value.shipping;
      return {
        shippingFromStateId: sendable(value.item, originPrefecture, shopsPrefectureIdOf),
        shippingDurationType: sendable(value.item, duration, shopsDurationOf),
        shippingPayerType: sendable(value.item, payer, shopsPayerOf),
      };
    }
    default:
      return {};
  }
}

function sendable(
  item: ContentItem,
  value: string,
  shopsValueOf: (value: string) => string | undefined,
): string {
  const shopsValue = shopsValueOf(value);
  if (shopsValue === undefined) throw notSendable(item, value);
  return shopsValue;
}

function listingFieldsToSendOf(listingFields: ListingFields): ShopsListingFieldsToSend {
  const checked = <Value>(value: Value | null): Value => {
    if (value !== null) return value;
    throw notSendable(ContentItem.LISTING_FIELDS, JSON.stringify(listingFields));
  };
  const { attributes: _attributes, brand: _brand, ...otherFields } = listingFields;
  const category_id = checked(idOf(listingFields.category_id));
  const ship_method = checked(idOf(listingFields.ship_method));
  const brand = listingFieldValueToSend(listingFields, 'brand', {
    noneValue: null,
    readChosenValue: (chosen) => checked(idOf(chosen)),
  });
  const attributes = listingFieldValueToSend(listingFields, 'attributes', {
    noneValue: {},
    readChosenValue: (chosen) => checked(isJsonObject(chosen) ? chosen : null),
  });
  return {
    ...otherFields,
    category_id,
    ship_method,
    ...(brand !== undefined && { brand }),
    ...(attributes && { attributes }),
  };
}

function variationValuesOf(itemValues: readonly ContentItemValue[]): VariationValuesToSend {
  return Object.assign(
    {},
    ...itemValues.map((value): VariationValuesToSend => {
      switch (value.item) {
        case ContentItem.VARIATION_NAME:
          return { variationName: value.variationName };
        case ContentItem.SKU_CODE:
          return { skuCode: value.skuCode ?? '' };
        case ContentItem.JAN_CODE:
          return { janCode: value.janCode ?? '' };
        default:
          return {};
      }
    }),
  );
}

const notSendable = (contentItemName: ContentItem, contentValue: string): CallerMistakeError =>
  new CallerMistakeError(MercariShopsAdapterErrorNumber.SHOPS_PAGE_CONTENT_VALUE_NOT_SENDABLE, {
    contentItemName,
    contentValue,
  });
