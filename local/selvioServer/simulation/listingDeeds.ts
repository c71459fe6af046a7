import type { Deed } from './deed.ts';

const MINUTE = 60_000;

export const startListing: Deed = (shop) => {
  const { productId } = shop.pickProduct();
  const platform_codes = shop.somePlatformCodes();
  const isPlanned = shop.random.happens(0.25);
  const scheduled_at = isPlanned
    ? new Date(shop.time.now() + shop.random.between(5, 30) * MINUTE).toISOString()
    : null;
  const path = `api/products/${productId}/start-listing/`;
  return `${platform_codes} ${isPlanned ? 'later' : ''} ${shop.press(path, { platform_codes, scheduled_at }).outcome}`;
};

export const withdraw: Deed = (shop) => {
  const { productId } = shop.pickProduct();
  const platform_codes = shop.somePlatformCodes();
  const path = `api/products/${productId}/withdraw/`;
  return `${platform_codes} ${shop.pressSurely(path, { platform_codes, listing_switch_ids: [] }).outcome}`;
};

export const turnSwitch: Deed = (shop) => {
  const { listingSettings } = shop.pickProduct();
  const switches = listingSettings.flatMap((one) => one.switches);
  if (switches.length === 0) return null;
  const { isOn, listingSwitchId, variationId } = shop.random.pick(switches);
  const path = `api/listing-switches/${listingSwitchId}`;
  const answer = isOn ? shop.pressSurely(`${path}/turn-off/`) : shop.press(`${path}/turn-on/`);
  return `${variationId} ${isOn ? 'off' : 'on'} ${answer.outcome}`;
};

export const relist: Deed = (shop) => {
  const { productId } = shop.pickProduct();
  const { platformCode: platform_code } = shop.random.pick(shop.marketplaces);
  const answer = shop.press(`api/products/${productId}/start-relisting/`, {
    platform_code,
    creating_request_id: shop.newId(),
    is_drawback_confirmed: true,
  });
  return `${platform_code} ${answer.outcome}`;
};
