import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { openPage } from '#local/selvioServer/listings/openPage.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import type { ShopAtWork } from './shopAtWork.ts';

const TIME_TEXT = /^\d{4}-\d\d-\d\dT[\d:.]+Z$/;

/** As if one more of what Selvio has listed had been listed everywhere. */
export function listAnotherOne({ marketplaces, server }: ShopAtWork, number: number): void {
  const anotherId = (id: string) => `${id.slice(0, -4)}${String(number).padStart(4, '0')}`;
  server.change((state) => {
    const seller = sellerOf(state);
    const [listed] = seller.products;
    if (!listed) throw new Error('Nothing is listed.');
    const photoPath = listed.photos[0]?.path ?? '';
    const product = putProduct(state, { name: `${listed.name} ${number}`, photoPath });
    for (const { listingFields, pages, platformCode: code } of listed.listingSettings) {
      const account = marketplaces.state.accountOf(code);
      const listing = account.listingOf(pages[0]?.externalItemId ?? '');
      const [variant] = listing?.variants ?? [];
      if (!listing || !variant) throw new Error(`Nothing is listed on ${code}.`);
      const externalItemId = anotherId(listing.externalItemId);
      const externalVariantId = anotherId(variant.externalVariantId);
      const urlId = listing.urlId && anotherId(listing.urlId);
      account.addListing({
        ...listing,
        title: product.name,
        externalItemId,
        urlId,
        variants: [{ ...variant, externalVariantId }],
        content: JSON.parse(
          JSON.stringify(listing.content).replaceAll(variant.externalVariantId, externalVariantId),
          (_, value) => (TIME_TEXT.test(value) ? new Date(value) : value),
        ),
      });
      const setting = addListingSetting({ seller, state }, product, code);
      setting.listingFields = { ...listingFields };
      for (const one of setting.switches) one.isOn = true;
      openPage(state, product, setting, {
        externalItemId,
        urlId,
        openedAt: listing.listedAt.toISOString(),
        listedVariations: product.variations.map(({ variationId }) => ({
          variationId,
          externalVariantId,
        })),
      });
    }
  });
}
