import type { z } from 'zod';
import type { Product } from '../products/product.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type ServerState } from '../sellerState.ts';
import { type ListingPage, type ListingSetting, listingSettingRecord } from './listing.ts';
import { pageContentOf, shownContentOf } from './pageContent.ts';

type PageInput = NonNullable<z.input<typeof listingSettingRecord>['pages']>[number];

type NewPage = Omit<PageInput, 'listingPageId' | 'listedVariations'> & {
  readonly listedVariations: readonly {
    readonly variationId: number;
    readonly externalVariantId?: string | null;
  }[];
};

/**
 * Puts a page onto a listing setting of a product in the catalogue. Where `lastSent` is not said, it shows
 * what the product says now; null has the executor send everything.
 */
export function openPage(
  state: ServerState,
  product: Product,
  setting: ListingSetting,
  page: NewPage,
): ListingPage {
  const seller = state.sellers.find(({ products }) =>
    products.some(({ productId }) => productId === product.productId),
  );
  if (!seller) throw new Error(`"${product.name}" is in no catalogue yet.`);
  const variationIds = page.listedVariations.map(({ variationId }) => variationId);
  const shown = () =>
    shownContentOf(
      product,
      setting,
      pageContentOf(product, setting, variationIds, sellerSettingsOf(seller)),
    );
  const opened = listingPageRecord.parse({
    ...page,
    listingPageId: newId(state),
    listedVariations: page.listedVariations.map((one) => ({
      ...one,
      listedVariationId: newId(state),
    })),
    lastSent: page.lastSent === undefined ? shown() : page.lastSent,
  });
  setting.pages.push(opened);
  return opened;
}

const listingPageRecord = listingSettingRecord.shape.pages.unwrap().element;
