import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import { BRANDS, type NamedValue, YAHOO_FURIMA_CATALOG } from './brands.ts';
import { CATEGORIES } from './categories.ts';
import { categoryAttributesOf } from './categoryAttributes.ts';
import { listingFieldChoicesFields, listingFieldChoicesOf } from './listingFieldChoices.ts';
import { SHIPPING_METHODS } from './shippingMethods.ts';

const MAX_CANDIDATES = 50;
const MAX_SEARCH_CHARACTERS = 100;

/** All fields that any marketplace has, as each of them may come. */
const enteredValues = Object.fromEntries(
  `category_id ship_method ship_class ship_name ship_fee ship_vendor delivery_method request_required size
  brand catalog item_size item_weight period_days closing_ymd closing_time`
    .split(/\s+/)
    .map((name) => [name, z.string().optional()]),
);

const candidate = z.strictObject({
  listing_field_value: z.string(),
  name: z.string(),
  supplement_text: z.string().nullable(),
});

/** What the seller can choose where a marketplace asks for something of its own. */
export const listingFieldRoutes: readonly Route[] = [
  route(
    'GET api/bulk-operations/category-options/{platform_code}/',
    {
      answer: {
        category_options: z.array(
          z.strictObject({ category_id: z.string(), category_path: z.array(z.string()) }),
        ),
      },
    },
    ({ slots }) => ({
      category_options: CATEGORIES[knownCodeOf(slots)].map(({ categoryId, path }) => ({
        category_id: categoryId,
        category_path: [...path],
      })),
    }),
  ),

  route(
    'GET api/bulk-operations/shipping-method-options/{platform_code}/',
    {
      answer: {
        shipping_method_options: z.array(
          z.strictObject({
            shipping_method: z.string(),
            shipping_method_name: z.string(),
            shipping_payers: z.array(z.enum(['SELLER', 'BUYER'])),
          }),
        ),
      },
    },
    ({ slots }) => ({
      shipping_method_options: SHIPPING_METHODS[knownCodeOf(slots)].map((one) => ({
        shipping_method: one.shippingMethod,
        shipping_method_name: one.shippingMethodName,
        shipping_payers: [...one.shippingPayers],
      })),
    }),
  ),

  route(
    'GET api/category-attribute-fields/{platform_code}/',
    {
      query: { category_id: z.string() },
      answer: {
        listing_field_form: z
          .enum(['ATTRIBUTE_SELECTIONS', 'SPEC_SELECTIONS', 'ATTRIBUTE_CHOICE_MAP'])
          .nullable(),
        category_attribute_fields: z.array(
          z.strictObject({
            attribute_id: z.string(),
            attribute_name: z.string(),
            attribute_unit: z.string().nullable(),
            is_multiple_choice: z.boolean(),
            is_required: z.boolean(),
            choices: z.array(z.strictObject({ choice_id: z.string(), choice_name: z.string() })),
            standard_choice_ids: z.array(z.string()),
          }),
        ),
      },
    },
    ({ query, slots }) => {
      const { attributes, form } = categoryAttributesOf(knownCodeOf(slots), query.category_id);
      return {
        listing_field_form: form,
        category_attribute_fields: attributes.map((one) => ({
          attribute_id: one.attributeId,
          attribute_name: one.name,
          attribute_unit: one.unit ?? null,
          is_multiple_choice: one.isMultiple ?? false,
          is_required: false,
          choices: Object.entries(one.choices).map(([id, name]) => ({
            choice_id: id,
            choice_name: name,
          })),
          standard_choice_ids: [],
        })),
      };
    },
  ),

  route(
    'GET api/listing-field-choices/{platform_code}/',
    {
      query: enteredValues,
      answer: { listing_field_choices: z.array(listingFieldChoicesFields) },
    },
    ({ query, slots }) => ({
      listing_field_choices: [...listingFieldChoicesOf(knownCodeOf(slots), query)],
    }),
  ),

  route(
    'GET api/listing-field-choices/{platform_code}/{field_name}/candidates/',
    {
      query: {
        search_text: z.string(),
        chosen_value: z.string().optional(),
        category_id: z.string().optional(),
      },
      answer: {
        matching_count: z.int(),
        candidates: z.array(candidate),
        chosen_candidate: candidate.nullable(),
        is_narrowed_by_category: z.boolean(),
      },
    },
    ({ query, slots }) => {
      const code = knownCodeOf(slots);
      const values =
        slots.field_name === 'brand'
          ? BRANDS[code]
          : slots.field_name === 'catalog' && code === 'YAHOO_FURIMA'
            ? YAHOO_FURIMA_CATALOG
            : null;
      if (!values) throw notAccepted(404, 'E-SETTING-205');
      if ([...query.search_text].length > MAX_SEARCH_CHARACTERS) {
        throw refused('SEARCH_TEXT_TOO_LONG', 'E-SETTING-206');
      }
      const { category_id: categoryId, chosen_value: chosenValue } = query;
      const matching = values.filter(
        (one) =>
          hasWords(one, query.search_text) &&
          (categoryId === undefined || (one.categoryIds?.includes(categoryId) ?? true)),
      );
      const chosen = values.find(({ value }) => value === chosenValue);
      return {
        matching_count: matching.length,
        candidates: matching.slice(0, MAX_CANDIDATES).map(candidateOf),
        chosen_candidate: chosen ? candidateOf(chosen) : null,
        is_narrowed_by_category: categoryId !== undefined,
      };
    },
  ),
];

function knownCodeOf({ platform_code }: { readonly platform_code: string }) {
  const { data } = platformCode.safeParse(platform_code);
  if (!data) throw notAccepted(404, 'E-SELECTION-004');
  return data;
}

function candidateOf({ name, supplement, value }: NamedValue): z.infer<typeof candidate> {
  return { listing_field_value: value, name, supplement_text: supplement };
}

function hasWords({ name, supplement }: NamedValue, searchText: string): boolean {
  const comparable = (text: string) => text.normalize('NFKC').toLowerCase();
  const text = comparable(`${name} ${supplement ?? ''}`);
  return comparable(searchText)
    .split(/\s+/)
    .every((word) => text.includes(word));
}
