import { z } from 'zod';
import { listingFieldValues } from '../listings/listing.ts';
import {
  shippingDuration,
  shippingFields,
  shippingOriginPrefecture,
  shippingPayer,
} from '../listings/shipping.ts';
import { productCondition } from '../products/product.ts';

/** What a listing says on its marketplace, as the executor has read it. */
export const readListingRecord = z.object({
  title: z.string(),
  /** Null where it was not read. */
  description: z.string().nullable(),
  /** 0 where the seller has named none, null where it was not read. */
  price: z.int().nullable(),
  condition: productCondition,
  shipping: shippingFields,
  listingFields: listingFieldValues,
  /** Null where the listing is for one thing. */
  variations: z
    .array(
      z.object({
        externalVariationId: z.string(),
        name: z.string().nullable(),
        quantity: z.int().min(0),
        /** What the seller has entered where there were none. */
        restockQuantity: z.int().min(0).optional(),
        skuCode: z.string().nullable(),
        janCode: z.string().nullable(),
      }),
    )
    .nullable(),
  /** Null where the marketplace knows none. */
  quantity: z.int().min(0).nullable(),
  urlId: z.string().nullable(),
  photoPaths: z.array(z.string()),
  state: z.enum(['OPEN', 'PAUSED']),
  /** When the executor got the import: the listing was read after that. */
  claimedAt: z.iso.datetime().nullable().default(null),
});

export type ReadListing = z.infer<typeof readListingRecord>;

/** As the executor sends it. What the catalogue has no word for is left open. */
export const listingDetails = z
  .string()
  .transform((text): unknown => JSON.parse(text))
  .pipe(
    z
      .object({
        title: z.string(),
        description: z.string().nullable(),
        price: z.int().nullable(),
        condition: productCondition.catch('UNSET'),
        shipping: z.object({
          payer: shippingPayer.catch('INHERIT'),
          duration: shippingDuration.catch('INHERIT'),
          origin_prefecture: shippingOriginPrefecture.catch('INHERIT'),
        }),
        listing_fields: listingFieldValues,
        variations: z
          .array(
            z.object({
              external_variation_id: z.string(),
              variation_name: z.string().nullable(),
              quantity: z.int().min(0),
              sku_code: z.string().nullable(),
              jan_code: z.string().nullable(),
            }),
          )
          .nullable(),
        quantity: z.int().min(0).nullable(),
        url_id: z.string().nullable(),
      })
      .transform(({ listing_fields, shipping, url_id, variations, ...details }) => ({
        ...details,
        listingFields: listing_fields,
        shipping: {
          payer: shipping.payer,
          duration: shipping.duration,
          originPrefecture: shipping.origin_prefecture,
        },
        urlId: url_id,
        variations:
          variations?.map((one) => ({
            externalVariationId: one.external_variation_id,
            name: one.variation_name,
            quantity: one.quantity,
            skuCode: one.sku_code,
            janCode: one.jan_code,
          })) ?? null,
      })),
  );
