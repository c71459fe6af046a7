import { z } from 'zod';
import type { PlatformCode } from '../listings/listing.ts';
import {
  APP_ONLY_SHIPPING_METHOD,
  COLLECTED_PARCEL_SIZES,
  COLLECTED_SHIPPING_METHOD,
  SHIPPING_METHOD_FIELDS,
  SHIPPING_METHODS,
  SIZED_SHIPPING_METHODS,
} from './shippingMethods.ts';
import { sizesOf } from './sizes.ts';

export const listingFieldChoicesFields = z.strictObject({
  field_name: z.string(),
  depends_on_field_name: z.string().nullable(),
  choice_state: z.enum(['CHOOSABLE', 'WAITING_FOR_FIELD', 'NOT_USED', 'SEARCHED']),
  choices: z.array(
    z.strictObject({
      listing_field_value: z.string(),
      name: z.string(),
      group_name: z.string().nullable(),
      shipping_payers: z.array(z.enum(['SELLER', 'BUYER'])).nullable(),
    }),
  ),
  platform_app_only_choices: z.array(
    z.strictObject({
      listing_field_value: z.string(),
      name: z.string(),
      package_size_field_name: z.string().nullable(),
    }),
  ),
});

type FieldChoices = z.infer<typeof listingFieldChoicesFields>;
type Choice = FieldChoices['choices'][number];

/** By field name; a field without a value is missing. */
type EnteredValues = Readonly<Record<string, string | undefined>>;

/**
 * What the fields of a marketplace offer, as far as it follows from the other fields. Not here: categories,
 * which have a list of their own, and what is typed.
 */
export function listingFieldChoicesOf(
  code: PlatformCode,
  values: EnteredValues,
): readonly FieldChoices[] {
  const { ship_method: method } = values;
  const sizes = dependentField(values, 'size', 'category_id', (categoryId) =>
    sizesOf(code, categoryId).map(({ groupName, name, sizeId }) =>
      choiceOf(sizeId, name, { group_name: groupName }),
    ),
  );
  switch (code) {
    case 'MERCARI':
      return [
        shippingMethodField(code),
        dependentField(values, 'ship_class', 'ship_method', () =>
          method === COLLECTED_SHIPPING_METHOD
            ? COLLECTED_PARCEL_SIZES.map(({ id, name, shippingFee }) =>
                choiceOf(id, `${name}（¥${shippingFee.toLocaleString('ja-JP')}）`),
              )
            : [],
        ),
        sizes,
        searchedField('brand'),
      ];
    case 'MERCARI_SHOPS':
      return [shippingMethodField(code)];
    case 'RAKUMA':
      return [
        sizes,
        shippingMethodField(code),
        field('request_required', [choiceOf('0', 'なし'), choiceOf('1', 'あり')]),
        searchedField('brand'),
      ];
    case 'YAHOO_FURIMA':
      return [
        {
          ...shippingMethodField(code),
          platform_app_only_choices: [
            {
              listing_field_value: APP_ONLY_SHIPPING_METHOD,
              name: '大型の荷物の配送',
              package_size_field_name: 'delivery_size',
            },
          ],
        },
        searchedField('brand'),
        searchedField('catalog'),
      ];
    case 'YAHOO_AUCTION': {
      const ofSizedMethod = (choices: readonly Choice[]) => (shipMethod: string) =>
        SIZED_SHIPPING_METHODS.includes(shipMethod) ? choices : [];
      return [
        shippingMethodField(code),
        dependentField(values, 'item_size', 'ship_method', ofSizedMethod(PARCEL_SIZES)),
        dependentField(values, 'item_weight', 'ship_method', ofSizedMethod(PARCEL_WEIGHTS)),
        field('period_days', numberedChoices(1, 7, '日')),
        field('closing_time', numberedChoices(0, 23, '時')),
      ];
    }
  }
}

const PARCEL_SIZES = [60, 80, 100, 120, 140, 160].map((size) =>
  choiceOf(String(size), `${size}サイズ`),
);
const PARCEL_WEIGHTS = [2, 5, 10, 15, 20, 25].map((weight) =>
  choiceOf(String(weight), `${weight}kg まで`),
);

function shippingMethodField(code: PlatformCode): FieldChoices {
  const choices = SHIPPING_METHODS[code].map((one) =>
    choiceOf(one.shippingMethod, one.shippingMethodName, {
      shipping_payers: [...one.shippingPayers],
    }),
  );
  return field(SHIPPING_METHOD_FIELDS[code], choices);
}

/** Without a choice the marketplace doesn't use the field. */
function dependentField(
  values: EnteredValues,
  fieldName: string,
  dependsOn: string,
  choicesOf: (value: string) => readonly Choice[],
): FieldChoices {
  const value = values[dependsOn];
  const choices = value === undefined ? [] : choicesOf(value);
  const stateWithValue = choices.length > 0 ? 'CHOOSABLE' : 'NOT_USED';
  return {
    ...field(fieldName, choices),
    depends_on_field_name: dependsOn,
    choice_state: value === undefined ? 'WAITING_FOR_FIELD' : stateWithValue,
  };
}

function searchedField(fieldName: string): FieldChoices {
  return { ...field(fieldName, []), choice_state: 'SEARCHED' };
}

function field(fieldName: string, choices: readonly Choice[]): FieldChoices {
  return {
    field_name: fieldName,
    depends_on_field_name: null,
    choice_state: 'CHOOSABLE',
    choices: [...choices],
    platform_app_only_choices: [],
  };
}

function numberedChoices(first: number, last: number, unit: string): readonly Choice[] {
  return Array.from({ length: last - first + 1 }, (_, index) =>
    choiceOf(String(first + index), `${first + index}${unit}`),
  );
}

function choiceOf(value: string, name: string, special: Partial<Choice> = {}): Choice {
  return {
    listing_field_value: value,
    name,
    group_name: null,
    shipping_payers: null,
    ...special,
  };
}
