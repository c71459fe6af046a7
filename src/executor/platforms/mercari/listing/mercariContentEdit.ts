import { listingFieldValueToSend } from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentItemValue,
  type ContentToSendOnPage,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariAdapterErrorNumber } from '#executor/platforms/mercari/errors/mercariAdapterErrorNumber.ts';

import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  MERCARI_ITEM_CONDITION_BY_CONDITION,
  MERCARI_SHIPPING_DURATION_BY_DURATION,
  MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE,
  MERCARI_SHIPPING_PAYER_BY_PAYER,
} from './mercariListingCodes.ts';
import {
  type AttributeSelection,
  attributeSelectionsOf,
  type MercariListingDetail,
  type MercariShippingCodes,
} from './mercariListingDetail.ts';
import {
  chosenShippingClassIdOf,
  isTanomeruShippingMethod,
  type TanomeruEditTarget,
} from './mercariTanomeruShipping.ts';
import {
  mercariCodeToSendOf,
  NONE_CHOSEN_ON_MERCARI,
  wellFormedListingField,
} from './mercariValuesToSend.ts';

/** Null is what isn't sent: the page keeps it. */
export type MercariContentEdit = {
  readonly title: string | null;
  readonly description: string | null;
  readonly price: number | null;
  readonly itemConditionCode: string | null;
  readonly shippingCodes: MercariShippingCodes | null;
  readonly listingFields: MercariListingFieldsEdit | null;
};

type MercariListingFieldsEdit = {
  readonly categoryId: string;
  readonly shippingMethod: string;
  readonly shippingClassId: string | undefined;
  readonly size: string | undefined;
  readonly brandName: string | undefined;
  readonly attributeSelections: readonly AttributeSelection[] | undefined;
};

const NOTHING_SENT: MercariContentEdit = {
  title: null,
  description: null,
  price: null,
  itemConditionCode: null,
  shippingCodes: null,
  listingFields: null,
};

/** The photos join right before sending, when Mercari has them. */
export function mercariContentEditOf({
  pageItemValues,
  variations,
}: ContentToSendOnPage): MercariContentEdit {
  const variationValues = variations.flatMap(({ itemValues }) => itemValues);
  if (variations.length > 1 || variationValues.some(({ item }) => item !== ContentItem.PRICE)) {
    throw new CallerMistakeError(MercariAdapterErrorNumber.CONTENT_ITEM_NOT_SENDABLE, {
      variationCount: variations.length,
      variationItemNames: variationValues.map(({ item }) => item).join(','),
    });
  }
  return Object.assign(
    { ...NOTHING_SENT },
    ...[...pageItemValues, ...variationValues].map(editOfItemValue),
  );
}

export function tanomeruEditTargetOf(
  { listingFields, price }: MercariContentEdit,
  detail: MercariListingDetail,
): TanomeruEditTarget {
  const listedTanomeruShipping = detail.listedTanomeruShipping ?? null;
  const isSentAsTanomeru = isTanomeruShippingMethod(
    listingFields?.shippingMethod ?? detail.listingFields.shippingMethod,
  );
  return {
    listedTanomeruShipping,
    isSentAsTanomeru,
    sentShippingClassId: isSentAsTanomeru
      ? (listingFields?.shippingClassId ?? listedTanomeruShipping?.shippingClassId ?? null)
      : null,
    sentPrice: price,
    listedPrice: detail.price,
  };
}

function editOfItemValue(value: ContentItemValue): Partial<MercariContentEdit> {
  switch (value.item) {
    case ContentItem.TITLE:
      return { title: value.title };
    case ContentItem.DESCRIPTION:
      return { description: value.description };
    case ContentItem.CONDITION:
      return {
        itemConditionCode: mercariCodeToSendOf(
          MERCARI_ITEM_CONDITION_BY_CONDITION,
          'condition',
          value.condition,
        ),
      };
    case ContentItem.SHIPPING: {
      const { duration, originPrefecture, payer } = value.shipping;
      return {
        shippingCodes: {
          payerCode: mercariCodeToSendOf(MERCARI_SHIPPING_PAYER_BY_PAYER, 'shipping.payer', payer),
          durationCode: mercariCodeToSendOf(
            MERCARI_SHIPPING_DURATION_BY_DURATION,
            'shipping.duration',
            duration,
          ),
          fromAreaCode: mercariCodeToSendOf(
            MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE,
            'shipping.originPrefecture',
            originPrefecture,
          ),
        },
      };
    }
    case ContentItem.LISTING_FIELDS:
      return { listingFields: editOfListingFields(value.listingFields) };
    case ContentItem.PRICE:
      return { price: value.price };
    default:
      return {};
  }
}

function editOfListingFields(listingFields: ListingFields): MercariListingFieldsEdit {
  const textOf = (fieldName: string, value: unknown): string =>
    wellFormedListingField(fieldName, value, nonEmptyTextOf(value));
  const chosenTextOf = (fieldName: string): string | undefined =>
    listingFieldValueToSend(listingFields, fieldName, {
      noneValue: NONE_CHOSEN_ON_MERCARI,
      readChosenValue: (value) => textOf(fieldName, value),
    });
  const shippingClassId = nonEmptyTextOf(listingFields.ship_class);
  return {
    categoryId: textOf('category_id', listingFields.category_id),
    shippingMethod: textOf('ship_method', listingFields.ship_method),
    shippingClassId: (shippingClassId && chosenShippingClassIdOf(shippingClassId)) ?? undefined,
    size: chosenTextOf('size'),
    brandName: chosenTextOf('brand'),
    attributeSelections: listingFieldValueToSend<
      readonly AttributeSelection[],
      readonly AttributeSelection[]
    >(listingFields, 'attributes', {
      noneValue: [],
      readChosenValue: (value) =>
        wellFormedListingField('attributes', value, attributeSelectionsOf(value)),
    }),
  };
}
