import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { preferenceToChange, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { importListings } from './importShop.ts';
import { Shop } from './shop.ts';
import { WorkingPc } from './workingPc.ts';

/** With two products, the first of which is on sale already. */
export async function openShop(random: SeededRandom, tell?: (line: string) => void): Promise<Shop> {
  const codes = platformCode.options.filter(() => random.happens(0.5));
  const shop = new Shop(random, codes.length > 0 ? codes : ['MERCARI', 'RAKUMA'], tell);
  const platformCodes = shop.marketplaces.map((one) => one.platformCode);
  for (const code of platformCodes) {
    shop.server.change((state) => {
      sellOn(state, code);
      const preference = preferenceToChange(sellerSettingsOf(sellerOf(state)), code);
      preference.defaultAutoRelist = random.happens(0.5) ? 'ENABLED' : 'DISABLED';
    });
  }
  const stock = random.between(1, 3);
  const hasSizes = random.happens(0.4);
  const coatId = putDraft(shop, platformCodes, {
    name: 'コート',
    variations: hasSizes
      ? [
          { name: 'S', stock },
          { name: 'M', stock: 1 },
        ]
      : [{ stock }],
  });
  putDraft(shop, platformCodes, { name: '靴', variations: [{ stock: 1 }] });
  shop.tell(`${platformCodes}, ${stock} pieces${hasSizes ? ' in S, 1 in M' : ''}`);
  const desk = new WorkingPc(shop, 'desk');
  shop.pcs.push(desk, new WorkingPc(shop, 'laptop'));
  await desk.becomeMainPc();
  shop.press(`api/products/${coatId}/start-listing/`, {
    platform_codes: platformCodes,
    scheduled_at: null,
  });
  await shop.pass(10);
  if (random.happens(0.3)) await importListings(shop);
  return shop;
}

function putDraft(
  shop: Shop,
  codes: readonly PlatformCode[],
  content: Parameters<typeof putProduct>[1],
): number {
  const product = shop.server.change((state) => {
    const seller = sellerOf(state);
    const draft = putProduct(state, content);
    for (const code of codes) {
      const setting = addListingSetting({ seller, state }, draft, code);
      setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    }
    return draft;
  });
  for (const { stock, variationId } of product.variations) shop.addPieces(variationId, stock);
  return product.productId;
}
