import { z } from 'zod';
import { listingSettingRecord } from '../listings/listing.ts';
import { shippingFields } from '../listings/shipping.ts';
import { tradeRecord } from '../sales/trade.ts';

export const productCondition = z.enum([
  'NEW',
  'LIKE_NEW',
  'NO_VISIBLE_DAMAGE',
  'SLIGHT_DAMAGE',
  'DAMAGE',
  'POOR',
  'UNSET',
]);

export const MAX_PHOTOS = 20;

const photoRecord = z.object({
  productImageId: z.int(),
  /** See `photoFiles.ts`. */
  path: z.string(),
});

const variationRecord = z.object({
  variationId: z.int(),
  isDeleted: z.boolean().default(false),
  name: z.string().nullable().default(null),
  stock: z.int().min(0).default(1),
  /** By the seller. Sales don't count. */
  stockChangedAt: z.iso.datetime().nullable().default(null),
  /** As a PC last asked for it, and what it left. */
  lastStockChange: z
    .object({ deviceId: z.string(), before: z.int(), after: z.int(), stock: z.int() })
    .nullable()
    .default(null),
  /** Null where the product's price holds. */
  price: z.int().nullable().default(null),
  skuCode: z.string().nullable().default(null),
  janCode: z.string().nullable().default(null),

  /** Null where the product's own holds. */
  titleOverride: z.string().nullable().default(null),
  descriptionOverride: z.string().nullable().default(null),
  /** None chosen: all photos of the product. */
  selectedProductImageIds: z.array(z.int()).default([]),

  /** How many the marketplaces see at most. Null: as many as there are. */
  apparentStock: z.int().min(1).nullable().default(null),
  allocation: z
    .object({
      isEnabled: z.boolean().default(false),
      priorityOrder: z
        .array(z.object({ listingSwitchId: z.int(), enteredQuantity: z.int().min(0) }))
        .default([]),
    })
    .prefault({}),
});

/**
 * All that the server keeps of one product. Whatever follows from it is worked out for each answer. A new
 * field gets a default, so that kept files and tests stay valid.
 */
export const productRecord = z.object({
  productId: z.int(),
  name: z.string(),
  description: z.string().default(''),
  condition: productCondition.default('UNSET'),
  basePrice: z.int().min(0),
  hasTextsOfAi: z.boolean().default(false),
  /** What a template makes of no name at all. */
  emptyName: z.string().default(''),
  /** As the AI has called it, whatever the seller has made of that. */
  nameOfAi: z.string().nullable().default(null),
  /** From the products of the same name that there were when it came. */
  isToldApart: z.boolean().default(false),
  shipping: shippingFields.prefault({}),
  isTrashed: z.boolean().default(false),
  /** From the trash too. It stays for its sales alone. */
  isDeleted: z.boolean().default(false),
  createdAt: z.iso.datetime(),
  updatedAt: z.iso.datetime(),

  isPinned: z.boolean().default(false),
  memo: z.string().default(''),
  tagNames: z.array(z.string()).default([]),

  /** The first one is the cover. */
  photos: z.array(photoRecord).min(1),
  /** In the seller's order. */
  variations: z.array(variationRecord).min(1),
  /** One for each marketplace where it is to be sold. */
  listingSettings: z.array(listingSettingRecord).default([]),
  trades: z.array(tradeRecord).default([]),

  /** Of a product that stands for several sold together: what one set takes from the stock of others. */
  bundleComponents: z
    .array(z.object({ variationId: z.int(), quantityPerSet: z.int().min(1) }))
    .nullable()
    .default(null),
});

export type Product = z.infer<typeof productRecord>;
export type Variation = z.infer<typeof variationRecord>;

/** Whether a text says nothing of the product: a template's frame is no name. */
export function isWithoutName({ emptyName }: Product, text: string): boolean {
  return ['', emptyName.trim()].includes(text.trim());
}

/** Whether it was never on its way to a marketplace. */
export function isDraft({ listingSettings }: Product): boolean {
  return listingSettings.every(
    ({ pages, switches, tasks }) =>
      pages.length === 0 && tasks.length === 0 && !switches.some(({ isOn }) => isOn),
  );
}

export function variationsInUse({ variations }: Product): readonly Variation[] {
  return variations.filter(({ isDeleted }) => !isDeleted);
}

export function variationIdsOf({ variations }: Product): readonly number[] {
  return variations.map(({ variationId }) => variationId);
}

/** Null where the product's own price holds, and goes on holding when that changes. */
export function ownPriceOf(price: number | null | undefined, basePrice: number): number | null {
  return price && price !== basePrice ? price : null;
}

export function totalStockOf(product: Product): number {
  return variationsInUse(product).reduce((total, { stock }) => total + stock, 0);
}
