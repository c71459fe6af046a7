import { variationsInUse } from '../products/product.ts';
import type { Deed } from './deed.ts';

const NAMES = ['S', 'M', 'L', 'XL'];

export const addSize: Deed = (shop) => {
  const { listingSettings, productId, variations } = shop.pickProduct();
  const name = NAMES.find((one) => !variations.some((variation) => variation.name === one));
  if (!name || variations.some((variation) => variation.name === null)) return null;
  const chosen = listingSettings.map(({ listingSettingId, switches }) => ({
    listing_setting_id: listingSettingId,
    is_on: switches.some(({ isOn }) => isOn) && shop.random.happens(0.8),
  }));
  const { fields, isDone, outcome } = shop.press(`api/products/${productId}/variations/`, {
    name,
    stock: 1,
    sku_code: null,
    jan_code: null,
    variation_price: null,
    platform_prices: [],
    chosen_listing_switches: chosen,
  });
  if (isDone) shop.addPieces(Number(fields.variation_id), 1);
  return `${name} of ${productId} on ${chosen.filter((one) => one.is_on).length}: ${outcome}`;
};

export const renameSize: Deed = (shop) => {
  const { productId, variations } = shop.pickProduct();
  const { name: before, variationId } = shop.random.pick(variations);
  if (!before) return null;
  const name = `${before}・新`;
  const { outcome } = shop.press(`api/products/${productId}/edit-content/`, {
    variations: [{ variation_id: variationId, name }],
    is_code_clearing_confirmed: false,
  });
  return `${variationId} is ${name}: ${outcome}`;
};

/** Its pieces go with it. */
export const deleteSize: Deed = (shop) => {
  const variations = variationsInUse(shop.pickProduct());
  if (variations.length < 2) return null;
  const { variationId } = shop.random.pick(variations);
  return `${variationId}: ${shop.pressSurely(`api/variations/${variationId}/delete/`).outcome}`;
};
