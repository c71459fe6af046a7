import type { z } from 'zod';
import type { PlatformCode } from '../listings/listing.ts';
import { type Product, productRecord } from '../products/product.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';

type NewProduct = Partial<
  Omit<z.input<typeof productRecord>, 'productId' | 'variations' | 'photos' | 'listingSettings'>
> & {
  readonly photoPath?: string;
  readonly variations?: readonly {
    readonly name?: string;
    readonly stock?: number;
    readonly skuCode?: string;
  }[];
  /** It is on sale there, all variations on one page. */
  readonly listedOn?: readonly PlatformCode[];
};

/** Puts a product into a seller's catalogue; what is not said gets a usual value. */
export function putProduct(
  state: ServerState,
  { photoPath = 'photos/none', variations = [{}], listedOn = [], ...content }: NewProduct,
  seller = sellerOf(state),
): Product {
  const withIds = variations.map((variation) => ({ variationId: newId(state), ...variation }));
  const createdAt = content.createdAt ?? '2026-01-05T03:00:00.000Z';
  const product = productRecord.parse({
    name: '商品',
    basePrice: 1000,
    createdAt,
    updatedAt: createdAt,
    ...content,
    productId: newId(state),
    photos: [{ productImageId: newId(state), path: photoPath }],
    variations: withIds,
    listingSettings: listedOn.map((platformCode) => ({
      listingSettingId: newId(state),
      platformCode,
      platformAccountId: PLATFORM_ACCOUNT_IDS[platformCode],
      switches: withIds.map(({ variationId }) => ({
        listingSwitchId: newId(state),
        variationId,
        isOn: true,
      })),
      pages: [
        {
          listingPageId: newId(state),
          externalItemId: `m${newId(state)}`,
          variationIds: withIds.map(({ variationId }) => variationId),
        },
      ],
    })),
  } satisfies z.input<typeof productRecord>);
  seller.products.push(product);
  return product;
}

/** Each seller has one account on each marketplace. */
const PLATFORM_ACCOUNT_IDS: Readonly<Record<PlatformCode, number>> = {
  MERCARI: 11,
  MERCARI_SHOPS: 12,
  RAKUMA: 13,
  YAHOO_AUCTION: 14,
  YAHOO_FURIMA: 15,
};
