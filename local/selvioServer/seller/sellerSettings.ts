import { z } from 'zod';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { shippingFields } from '../listings/shipping.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

const platformPreferenceRecord = z.object({
  defaultListingFields: z.record(z.string(), z.json()).default({}),
  /** INHERIT follows the common defaults. */
  defaultShipping: shippingFields.prefault({}),
  defaultAutoRelist: z.enum(['ENABLED', 'DISABLED']).default('DISABLED'),
  initialPriceAdjustment: z
    .object({
      kind: z.enum(['PERCENT', 'YEN']),
      /** A decimal text; below zero it lowers the price. */
      adjustmentValue: z.string(),
    })
    .nullable()
    .default(null),
  shouldListIndependentlyOnCrossListingTarget: z.boolean().default(false),
});

export type PlatformPreference = z.infer<typeof platformPreferenceRecord>;

const sellerSettingsRecord = z.object({
  /** In the order of all marketplaces. See `selectPlatform`. */
  selectedPlatforms: z.array(platformCode).default([]),
  /** Off: one price holds everywhere. See `stopPlatformPrices`. */
  isPlatformPriceEnabled: z.boolean().default(true),
  shouldAcceptPlatformWarnings: z.boolean().default(false),
  priceRoundingUnitYen: z.union([z.literal(1), z.literal(10), z.literal(100)]).default(1),
  /** INHERIT follows what the marketplace has fixed. */
  defaultShipping: shippingFields.prefault({
    payer: 'SELLER',
    duration: 'WITHIN_2_3_DAYS',
    originPrefecture: 'TOKYO',
  }),
  hashtagLayout: z.enum(['VERTICAL', 'HORIZONTAL']).default('VERTICAL'),
  shouldGenerateWithAiOnPhotoUpload: z.boolean().default(false),
  purchaseGreeting: z.string().nullable().default(null),
  preferences: z.partialRecord(platformCode, platformPreferenceRecord).default({}),

  businessEntityKind: z.enum(['SOLE_PROPRIETOR', 'CORPORATION']).default('SOLE_PROPRIETOR'),
  isTaxableBusiness: z.boolean().default(false),
  includesPayoutFeesInAccounting: z.boolean().default(false),
});

export type SellerSettings = z.infer<typeof sellerSettingsRecord>;

export const sellerSettingsOf: (seller: SellerState) => SellerSettings = sellerPart(
  'settings',
  sellerSettingsRecord,
);

export function selectPlatform(settings: SellerSettings, code: PlatformCode): void {
  settings.selectedPlatforms = platformCode.options.filter(
    (one) => one === code || settings.selectedPlatforms.includes(one),
  );
}

const USUAL_PREFERENCE = platformPreferenceRecord.parse({});

/** To read. To change one, see `preferenceToChange`. */
export function preferenceOf(
  { preferences }: SellerSettings,
  code: PlatformCode,
): PlatformPreference {
  return preferences[code] ?? USUAL_PREFERENCE;
}

export function preferenceToChange(
  { preferences }: SellerSettings,
  code: PlatformCode,
): PlatformPreference {
  preferences[code] ??= platformPreferenceRecord.parse({});
  return preferences[code];
}
