import type { ListingSetting, PlatformCode } from '../listings/listing.ts';
import type { Shipping } from '../listings/shipping.ts';

type ShippingMethod = {
  readonly shippingMethod: string;
  readonly shippingMethodName: string;
  /** Those that it can be used with. */
  readonly shippingPayers: readonly ('SELLER' | 'BUYER')[];
};

const BOTH = ['SELLER', 'BUYER'] as const;
const SELLER_ONLY = ['SELLER'] as const;

/** The listing field that names the shipping method, by marketplace. */
export const SHIPPING_METHOD_FIELDS: Readonly<Record<PlatformCode, string>> = {
  MERCARI: 'ship_method',
  MERCARI_SHOPS: 'ship_method',
  RAKUMA: 'delivery_method',
  YAHOO_AUCTION: 'ship_method',
  YAHOO_FURIMA: 'ship_vendor',
};

export const SHIPPING_METHODS: Readonly<Record<PlatformCode, readonly ShippingMethod[]>> = {
  MERCARI: [
    { shippingMethod: '14', shippingMethodName: '匿名配送', shippingPayers: SELLER_ONLY },
    { shippingMethod: '5', shippingMethodName: '普通郵便', shippingPayers: BOTH },
  ],
  MERCARI_SHOPS: [
    { shippingMethod: '1', shippingMethodName: '匿名配送', shippingPayers: SELLER_ONLY },
    { shippingMethod: '2', shippingMethodName: '宅配便', shippingPayers: BOTH },
  ],
  RAKUMA: [
    { shippingMethod: '1', shippingMethodName: '匿名配送', shippingPayers: SELLER_ONLY },
    { shippingMethod: '2', shippingMethodName: '宅配便', shippingPayers: BOTH },
  ],
  YAHOO_AUCTION: [
    {
      shippingMethod: 'is_jp_yupacket_official_ship',
      shippingMethodName: '匿名配送',
      shippingPayers: BOTH,
    },
    { shippingMethod: '2', shippingMethodName: '宅配便', shippingPayers: BOTH },
  ],
  YAHOO_FURIMA: [
    { shippingMethod: 'YAMATO', shippingMethodName: 'ヤマト運輸', shippingPayers: SELLER_ONLY },
    { shippingMethod: 'JAPAN_POST', shippingMethodName: '日本郵便', shippingPayers: SELLER_ONLY },
  ],
};

/** One that the marketplace does not list is left to its own judgement. */
export function isShippingMethodUsable(
  code: PlatformCode,
  listingFields: ListingSetting['listingFields'],
  payer: Shipping['payer'],
): boolean {
  const chosen = listingFields[SHIPPING_METHOD_FIELDS[code]];
  const method = SHIPPING_METHODS[code].find(({ shippingMethod }) => shippingMethod === chosen);
  return !method || payer === 'INHERIT' || method.shippingPayers.includes(payer);
}
