import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { Deed } from './deed.ts';

const EDIT = 'api/seller-settings/edit/';

export const changeRelisting: Deed = (shop) => {
  const { platformCode: platform_code } = shop.random.pick(shop.marketplaces);
  const default_auto_relist = shop.random.pick(['ENABLED', 'DISABLED']);
  const preference = { platform_code, default_auto_relist };
  const { outcome } = shop.press(EDIT, { seller_platform_preferences: [preference] });
  return `${platform_code} ${default_auto_relist}: ${outcome}`;
};

export const changeInitialPrice: Deed = (shop) => {
  const { platformCode: platform_code } = shop.random.pick(shop.marketplaces);
  const initial_price_adjustment = shop.random.pick([
    null,
    { kind: 'PERCENT', adjustment_value: '10' },
    { kind: 'YEN', adjustment_value: '-100' },
  ]);
  const preference = { platform_code, initial_price_adjustment };
  const { outcome } = shop.press(EDIT, { seller_platform_preferences: [preference] });
  return `${platform_code} ${initial_price_adjustment?.adjustment_value}: ${outcome}`;
};

/** One price everywhere, or each marketplace its own. */
export const switchPlatformPrices: Deed = (shop) => {
  const is_platform_price_enabled = !sellerSettingsOf(shop.server.seller).isPlatformPriceEnabled;
  const { outcome } = shop.press('api/seller-settings/switch-platform-price/', {
    is_platform_price_enabled,
  });
  return `${is_platform_price_enabled ? 'on' : 'off'}: ${outcome}`;
};

/** On Yahoo! Flea Market, beside the auctions that stand there anyway. */
export const changeCrossListing: Deed = (shop) => {
  const should_list_independently_on_cross_listing_target = shop.random.happens(0.5);
  const { outcome } = shop.press(EDIT, {
    seller_platform_preferences: [
      { platform_code: 'YAHOO_AUCTION', should_list_independently_on_cross_listing_target },
    ],
  });
  return `${should_list_independently_on_cross_listing_target}: ${outcome}`;
};
