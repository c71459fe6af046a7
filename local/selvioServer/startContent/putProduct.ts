import type { z } from 'zod';
import { addListingSetting } from '../listings/addListingSetting.ts';
import type { ListingSetting, PlatformCode } from '../listings/listing.ts';
import { openPage } from '../listings/openPage.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { accountInUseOf, addPlatformAccount } from '../seller/platformAccounts.ts';
import { selectPlatform, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';
import { newItemIdsOn } from './idsOnMarketplace.ts';

type NewProduct = Partial<
  Omit<z.input<typeof productRecord>, 'productId' | 'variations' | 'photos' | 'listingSettings'>
> & {
  readonly photoPath?: string;
  /** On every marketplace. */
  readonly categoryId?: string;
  readonly variations?: readonly {
    readonly name?: string;
    readonly stock?: number;
    readonly skuCode?: string;
  }[];
  /** It is on sale there. */
  readonly listedOn?: readonly PlatformCode[];
};

/** Puts a product into a seller's catalogue; what is not said gets a usual value. */
export function putProduct(
  state: ServerState,
  {
    photoPath = 'photos/none',
    categoryId = '1',
    variations = [{}],
    listedOn = [],
    ...content
  }: NewProduct,
  seller = sellerOf(state),
): Product {
  const withIds = variations.map((variation) => ({ variationId: newId(state), ...variation }));
  const createdAt = content.createdAt ?? '2026-01-05T03:00:00.000Z';
  const product = productRecord.parse({
    name: '商品',
    description: '数回使いました。',
    condition: 'LIKE_NEW',
    basePrice: 1000,
    createdAt,
    updatedAt: createdAt,
    ...content,
    productId: newId(state),
    photos: [{ productImageId: newId(state), path: photoPath }],
    variations: withIds,
  } satisfies z.input<typeof productRecord>);
  seller.products.push(product);
  const kept = productOf(seller, product.productId);
  for (const code of listedOn) {
    const setting = addListingSetting({ seller, state }, kept, sellOn(state, code, seller));
    const category_id = code === 'YAHOO_FURIMA' ? Number(categoryId) : categoryId;
    setting.listingFields = { ...USUAL_LISTING_FIELDS[code], category_id };
    for (const one of setting.switches) one.isOn = true;
    const pages = PLATFORMS[code].hasVariants
      ? [kept.variations]
      : kept.variations.map((one) => [one]);
    for (const variationsOnPage of pages) {
      openPage(state, kept, setting, {
        ...newItemIdsOn(code, state),
        openedAt: createdAt,
        listedVariations: variationsOnPage.map(({ variationId }) => ({ variationId })),
      });
    }
  }
  return kept;
}

/** Lets the seller use a marketplace, with an account that is logged in. */
export function sellOn(
  state: ServerState,
  code: PlatformCode,
  seller = sellerOf(state),
): PlatformCode {
  selectPlatform(sellerSettingsOf(seller), code);
  if (!accountInUseOf(seller, code)) {
    const name = `${code.toLowerCase()}-${seller.userId}`;
    addPlatformAccount(
      { seller, state },
      { platformCode: code, externalAccountId: name, displayName: name },
    );
  }
  return code;
}

/** With them a marketplace takes a product. */
export const USUAL_LISTING_FIELDS: Readonly<Record<PlatformCode, ListingSetting['listingFields']>> =
  {
    MERCARI: { category_id: '1', ship_method: '14' },
    MERCARI_SHOPS: { category_id: '1', ship_method: '1' },
    RAKUMA: { category_id: '1', size: '1', delivery_method: '1' },
    YAHOO_AUCTION: { category_id: '1', ship_method: 'is_jp_yupacket_official_ship' },
    YAHOO_FURIMA: { category_id: 1, ship_vendor: 'YAMATO' },
  };
