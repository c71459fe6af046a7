import {
  CATEGORY_FIELD_NAME,
  type CategoryOption,
  shownPathTextOf,
} from '#screens/catalogue/categories/categoryPaths.ts';
import {
  type SettingValueTextPart,
  SettingValueTextPartTone,
} from '#screens/catalogue/choices/settingValueText.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  SHIPPING_METHOD_FIELD_NAMES,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import type { ShippingMethodOption } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import {
  sellerDefaultFieldPartsOf,
  sellerDefaultListingFieldsOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import {
  listingFieldTextsOf,
  MISSING_FIELD_TEXT,
} from '#screens/catalogue/product/listingFieldValues.ts';
import { crossListingDisplayOfListingSetting } from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { listedPriceTextsOf, type PricedProduct } from '../prices/platformLinePrice.ts';
import {
  isAnyShippingSettingThisPlatformOnly,
  platformShippingSummaryOf,
} from '../shipping/platformShippingSettings.ts';

export type SettingCell = {
  readonly parts: readonly SettingValueTextPart[];
  /** The marketplace asks for a value, and there is none. */
  readonly isMissing: boolean;
};

/** What the closed line of a marketplace tells. */
export type PlatformSettingsSummary = {
  readonly categoryText: string;
  readonly categoryParts: readonly SettingValueTextPart[];
  readonly shippingMethodText: string;
  readonly shippingMethodParts: readonly SettingValueTextPart[];
  readonly shippingNote: string | null;
  readonly priceText: string;
  readonly priceNote: string | null;
  readonly tone: SummaryTone.PLAIN | SummaryTone.ATTENTION;
};

export function platformSettingsSummaryOf(
  listingSetting: ListingSetting,
  product: PricedProduct,
  /** Null while they aren't known. */
  options: {
    readonly categories: readonly CategoryOption[] | null;
    readonly shippingMethods: readonly ShippingMethodOption[] | null;
  },
): PlatformSettingsSummary {
  const { shippingSettings } = listingSetting;
  const category = cellOf(listingSetting, [CATEGORY_FIELD_NAME], (categoryId) => {
    const option = options.categories?.find((one) => one.categoryId === categoryId);
    return option ? shownPathTextOf(option.categoryPath) : null;
  });
  const shippingMethod = cellOf(
    listingSetting,
    SHIPPING_METHOD_FIELD_NAMES,
    (method) =>
      options.shippingMethods?.find((one) => one.shippingMethod === method)?.shippingMethodName ??
      null,
  );
  return {
    categoryText: textOf(category),
    categoryParts: category.parts,
    shippingMethodText: textOf(shippingMethod),
    shippingMethodParts: shippingMethod.parts,
    shippingNote:
      shippingSettings && isAnyShippingSettingThisPlatformOnly(shippingSettings)
        ? platformShippingSummaryOf(shippingSettings).text
        : null,
    ...listedPriceTextsOf(listingSetting, product, ({ isPlatformPrice }) =>
      isPlatformPrice ? '別価格' : null,
    ),
    tone:
      category.isMissing || shippingMethod.isMissing ? SummaryTone.ATTENTION : SummaryTone.PLAIN,
  };
}

/** A name may still come with the options; until then "設定済み" would be too early. */
export function isColumnNameBeingRead(areOptionsBeingRead: boolean, cellText: string): boolean {
  return areOptionsBeingRead && cellText === UNNAMED_VALUE_TEXT;
}

const UNNAMED_VALUE_TEXT = '設定済み';
const NO_VALUE = plainCellOf('—');

function cellOf(
  listingSetting: ListingSetting,
  /** The marketplace's first field among these counts. */
  fieldNames: readonly string[],
  nameOf: (value: string) => string | null,
): SettingCell {
  const { platformCode, listingFields } = listingSetting;
  const fieldInput = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode]?.find((input) =>
    fieldNames.includes(input.fieldName),
  );
  if (!fieldInput) return NO_VALUE;
  const valueIn = (fieldValues: Readonly<Record<string, unknown>>) =>
    listingFieldTextsOf(platformCode, fieldValues)[fieldInput.fieldName] ?? '';
  const ownValue = valueIn(listingFields);
  if (ownValue !== '') return plainCellOf(nameOf(ownValue) || UNNAMED_VALUE_TEXT);
  const defaultValue = valueIn(sellerDefaultListingFieldsOf(listingSetting));
  if (defaultValue !== '') {
    return { parts: sellerDefaultFieldPartsOf(nameOf(defaultValue) || null), isMissing: false };
  }
  // A product that is shown through another marketplace's listing needs no values here.
  const isListedThroughOther = crossListingDisplayOfListingSetting(listingSetting) !== null;
  return fieldInput.isRequired && !isListedThroughOther
    ? {
        parts: [{ text: MISSING_FIELD_TEXT, tone: SettingValueTextPartTone.ATTENTION }],
        isMissing: true,
      }
    : NO_VALUE;
}

function plainCellOf(text: string): SettingCell {
  return { parts: [{ text, tone: SettingValueTextPartTone.PLAIN }], isMissing: false };
}

function textOf({ parts }: SettingCell): string {
  return parts.map(({ text }) => text).join('');
}
