import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import { isShippingMethodUsable } from '../masters/shippingMethods.ts';
import { preferenceOf, type SellerSettings } from '../seller/sellerSettings.ts';
import type { ListingSetting, PlatformCode } from './listing.ts';
import type { Shipping } from './shipping.ts';

const shippingValue = z.strictObject({
  effective_value: z.string().nullable(),
  source: z
    .enum([
      'LISTING_SETTING',
      'PRODUCT',
      'SELLER_PLATFORM_DEFAULT',
      'SELLER_DEFAULT',
      'PLATFORM_FIXED_VALUE',
    ])
    .nullable(),
  skipped_values: z.array(z.string()),
});

export const shippingView = z.strictObject({
  payer: shippingValue,
  duration: shippingValue,
  origin_prefecture: shippingValue,
  needs_setting_reasons: z.array(
    z.enum([
      'SHIPPING_SETTING_MISSING',
      'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
      'PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
    ]),
  ),
});

type Source = NonNullable<z.infer<typeof shippingValue>['source']>;

/** Of several levels, the first one that says something decides. */
export type ShippingLevel = { readonly source: Source; readonly shipping: Shipping };

/** Where nobody has said anything, the seller pays. */
export const FIXED_SHIPPING: ShippingLevel = {
  source: 'PLATFORM_FIXED_VALUE',
  shipping: { payer: 'SELLER', duration: 'INHERIT', originPrefecture: 'INHERIT' },
};

export function sellerShippingLevelsOf(
  settings: SellerSettings,
  code: PlatformCode,
): readonly ShippingLevel[] {
  return [
    {
      source: 'SELLER_PLATFORM_DEFAULT',
      shipping: preferenceOf(settings, code).defaultShipping,
    },
    { source: 'SELLER_DEFAULT', shipping: settings.defaultShipping },
    FIXED_SHIPPING,
  ];
}

export function isShippingValueTaken(code: PlatformCode, value: string): boolean {
  return !PLATFORMS[code].refusedShippingValues.some((refused) => refused === value);
}

/** What a marketplace doesn't take is skipped. INHERIT is left where nobody has said anything else. */
export function effectiveShippingOf(
  code: PlatformCode,
  levels: readonly ShippingLevel[],
): Shipping {
  const firstOf = <Name extends keyof Shipping>(name: Name): Shipping[Name] | 'INHERIT' =>
    levels
      .map(({ shipping }) => shipping[name])
      .find((value) => value !== 'INHERIT' && isShippingValueTaken(code, value)) ?? 'INHERIT';
  return {
    payer: firstOf('payer'),
    duration: firstOf('duration'),
    originPrefecture: firstOf('originPrefecture'),
  };
}

export function shippingViewOf(
  code: PlatformCode,
  levels: readonly ShippingLevel[],
  listingFields: ListingSetting['listingFields'],
  /** Whether a product has chosen no method of its own: then the seller's default is what has to change. */
  isDefaultMethod = false,
): z.infer<typeof shippingView> {
  const effective = effectiveShippingOf(code, levels);
  const describe = (name: keyof Shipping): z.infer<typeof shippingValue> => {
    const said = levels.filter(({ shipping }) => shipping[name] !== 'INHERIT');
    const decidingIndex = said.findIndex(({ shipping }) => shipping[name] === effective[name]);
    const skipped = decidingIndex < 0 ? said : said.slice(0, decidingIndex);
    return {
      effective_value: effective[name] === 'INHERIT' ? null : effective[name],
      source: said[decidingIndex]?.source ?? null,
      skipped_values: [...new Set(skipped.map(({ shipping }) => shipping[name]))],
    };
  };
  return {
    payer: describe('payer'),
    duration: describe('duration'),
    origin_prefecture: describe('originPrefecture'),
    needs_setting_reasons: [
      ...(Object.values(effective).includes('INHERIT')
        ? (['SHIPPING_SETTING_MISSING'] as const)
        : []),
      ...(isShippingMethodUsable(code, listingFields, effective.payer)
        ? []
        : [
            isDefaultMethod
              ? ('PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER' as const)
              : ('SHIPPING_METHOD_NOT_USABLE_WITH_PAYER' as const),
          ]),
    ],
  };
}
