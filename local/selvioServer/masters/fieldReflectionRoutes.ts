import { z } from 'zod';
import { type ListingSetting, type PlatformCode, platformCode } from '../listings/listing.ts';
import { findSetting } from '../listings/listingLookup.ts';
import { type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import { BRANDS } from './brands.ts';
import { PLATFORMS } from './platforms.ts';
import { sizesOf } from './sizes.ts';

const text = z.string().nullable();

const targetReflection = z.strictObject({
  listing_setting_id: z.int(),
  platform_code: platformCode,
  platform_name: z.string(),
  outcome: z.enum(['REFLECTABLE', 'AMBIGUOUS', 'NO_MATCH', 'WAITING_FOR_FIELD', 'FIELD_NOT_USED']),
  listing_field_value: text,
  name: text,
  matching_count: z.int(),
  target_value_state: z.enum(['EMPTY', 'NONE_CHOSEN', 'SAME_VALUE', 'OTHER_VALUE']),
  depends_on_field_name: text,
});

type Reflected = { readonly value: string; readonly name: string };

/** Which marketplaces hold a field's value as the text that the others could take over. */
const TARGETS: Readonly<Record<string, readonly PlatformCode[]>> = {
  brand: ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA'],
  size: ['MERCARI', 'RAKUMA'],
};

export const fieldReflectionRoutes: readonly Route[] = [
  route(
    'GET api/listing-settings/{listing_setting_id}/field-reflections/{field_name}/',
    {
      answer: {
        listing_setting_id: z.int(),
        field_name: z.string(),
        source_name: text,
        target_reflections: z.array(targetReflection),
      },
    },
    ({ seller, slots }) => {
      const found = findSetting(seller, slots.listing_setting_id);
      if (!found) throw notAccepted(404, 'E-SETTING-102');
      const { product, setting } = found;
      const { field_name: fieldName } = slots;
      const savedValue = setting.listingFields[fieldName];
      const source = valuesOf(setting, fieldName)?.find(({ value }) => value === savedValue);
      const targets = settingsInUseOf(seller, product).filter(
        (one) =>
          one.listingSettingId !== setting.listingSettingId &&
          TARGETS[fieldName]?.includes(one.platformCode),
      );
      return {
        listing_setting_id: setting.listingSettingId,
        field_name: fieldName,
        source_name: source?.name ?? null,
        target_reflections: source
          ? targets.map((target) => reflectionOn(target, fieldName, source))
          : [],
      };
    },
  ),
];

function reflectionOn(
  target: ListingSetting,
  fieldName: string,
  source: Reflected,
): z.infer<typeof targetReflection> {
  const values = valuesOf(target, fieldName);
  const matching = values?.filter(({ name }) => name === source.name) ?? [];
  const [only] = matching.length === 1 ? matching : [];
  const outcomeByCount = (['NO_MATCH', 'REFLECTABLE'] as const)[matching.length] ?? 'AMBIGUOUS';
  const outcomeOfValues = values?.length === 0 ? 'FIELD_NOT_USED' : outcomeByCount;
  return {
    listing_setting_id: target.listingSettingId,
    platform_code: target.platformCode,
    platform_name: PLATFORMS[target.platformCode].name,
    outcome: values === null ? 'WAITING_FOR_FIELD' : outcomeOfValues,
    listing_field_value: only?.value ?? null,
    name: only?.name ?? null,
    matching_count: matching.length,
    target_value_state: valueStateOf(target.listingFields[fieldName], only ?? null),
    depends_on_field_name: fieldName === 'size' ? 'category_id' : null,
  };
}

/** Null while the category is open that they depend on. */
function valuesOf(
  { listingFields, platformCode: code }: ListingSetting,
  fieldName: string,
): readonly Reflected[] | null {
  if (fieldName !== 'size') return fieldName === 'brand' ? BRANDS[code] : [];
  const categoryId = String(listingFields.category_id ?? '');
  if (categoryId === '') return null;
  return sizesOf(code, categoryId).map(({ name, sizeId }) => ({ name, value: sizeId }));
}

function valueStateOf(
  value: ListingSetting['listingFields'][string] | undefined,
  reflected: Reflected | null,
): z.infer<typeof targetReflection>['target_value_state'] {
  if (value === undefined || value === null || value === '') return 'EMPTY';
  if (typeof value === 'object') return 'NONE_CHOSEN';
  return value === reflected?.value ? 'SAME_VALUE' : 'OTHER_VALUE';
}
