import type { Deed } from './deed.ts';

const priceOf = (random: { between: (from: number, to: number) => number }) =>
  random.between(10, 30) * 100;

export const changePrice: Deed = (shop) => {
  const { productId } = shop.pickProduct();
  const base_price = priceOf(shop.random);
  const answer = shop.press(`api/products/${productId}/edit-content/`, {
    base_price,
    is_code_clearing_confirmed: false,
  });
  return `${base_price} yen: ${answer.outcome}`;
};

export const changePlatformPrice: Deed = (shop) => {
  const { listingSettings, productId } = shop.pickProduct();
  if (listingSettings.length === 0) return null;
  const { platformCode, switches } = shop.random.pick(listingSettings);
  const price = priceOf(shop.random);
  const answer = shop.press(`api/products/${productId}/edit-content/`, {
    platform_prices: switches.map((one) => ({ listing_switch_id: one.listingSwitchId, price })),
    is_code_clearing_confirmed: false,
  });
  return `${price} yen on ${platformCode}: ${answer.outcome}`;
};

export const rename: Deed = (shop) => {
  const { productId } = shop.pickProduct();
  const name = `コート ${shop.random.pick(['新', '美品', '旧'])}`;
  const answer = shop.press(`api/products/${productId}/edit-content/`, {
    product: { name },
    is_code_clearing_confirmed: false,
  });
  return `${name}: ${answer.outcome}`;
};

export const trashOrRestore: Deed = (shop) => {
  const { isTrashed, productId } = shop.pickProduct();
  const path = `api/products/${productId}`;
  return isTrashed
    ? `restored: ${shop.press(`${path}/restore/`).outcome}`
    : `trashed: ${shop.press(`${path}/trash/`, { is_page_ending_confirmed: true }).outcome}`;
};
