import type { ListingSetting, PlatformCode } from '../listings/listing.ts';
import type { Shipping } from '../listings/shipping.ts';

export type ShippingMethod = {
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

/** Mercari fetches the parcel, for a fee that depends on its size. */
export const COLLECTED_SHIPPING_METHOD = '16';

export const COLLECTED_PARCEL_SIZES = [
  { id: '1', name: '80サイズ', shippingFee: 1700 },
  { id: '2', name: '120サイズ', shippingFee: 2400 },
  { id: '3', name: '160サイズ', shippingFee: 3400 },
  { id: '4', name: '200サイズ', shippingFee: 5000 },
] as const;

/** The methods of Yahoo! Auctions that need the parcel's size and weight. */
export const SIZED_SHIPPING_METHODS: readonly string[] = [
  'is_yahuneko_taqbin_ship',
  'is_jp_yupack_official_ship',
];

/** An open listing keeps it; a new one gets it only in the marketplace's own app. */
export const APP_ONLY_SHIPPING_METHOD = 'LARGE_DELIVERY_YAMATO';

const OTHER_SHIPPING_METHOD = 'is_other_ship';

export const SHIPPING_METHODS: Readonly<Record<PlatformCode, readonly ShippingMethod[]>> = {
  MERCARI: [
    methodOf('14', '匿名配送', SELLER_ONLY),
    methodOf(COLLECTED_SHIPPING_METHOD, '梱包・発送たのメル便', SELLER_ONLY),
    methodOf('5', '普通郵便', BOTH),
  ],
  MERCARI_SHOPS: [
    methodOf('1', '匿名配送', SELLER_ONLY),
    methodOf('2', '宅配便', BOTH),
    methodOf('METHOD_MERCARI_SHIPPING_YAMATO_FOR_BUSINESS', '事業者向けの匿名配送', SELLER_ONLY),
  ],
  RAKUMA: [methodOf('1', '匿名配送', SELLER_ONLY), methodOf('2', '宅配便', BOTH)],
  YAHOO_AUCTION: [
    methodOf('is_jp_yupacket_official_ship', '匿名配送', BOTH),
    methodOf('is_jp_yupacket_post_mini_official_ship', '匿名配送（ポスト投函・ミニ）', BOTH),
    methodOf('is_jp_yupacket_plus_official_ship', '匿名配送（専用箱）', BOTH),
    methodOf('is_jp_yupack_official_ship', '匿名配送（郵便局の宅配便）', BOTH),
    methodOf('is_yahuneko_nekoposu_ship', '匿名配送（宅配業者のポスト投函）', BOTH),
    methodOf('is_yahuneko_taqbin_compact_ship', '匿名配送（宅配業者の専用箱）', BOTH),
    methodOf('is_yahuneko_taqbin_ship', '匿名配送（宅配業者の宅配便）', BOTH),
    methodOf(OTHER_SHIPPING_METHOD, 'その他', BOTH),
  ],
  YAHOO_FURIMA: [
    methodOf('YAMATO', 'ヤマト運輸', SELLER_ONLY),
    methodOf('JAPAN_POST', '日本郵便', SELLER_ONLY),
  ],
};

/** Whether the chosen method needs more than its name: a parcel size, or what the seller calls it and takes for it. */
export function isShippingMethodIncomplete(
  code: PlatformCode,
  listingFields: ListingSetting['listingFields'],
  payer: Shipping['payer'],
): boolean {
  const isMissing = (name: string) => String(listingFields[name] ?? '').trim() === '';
  switch (shippingMethodOf(code, listingFields)?.shippingMethod) {
    case COLLECTED_SHIPPING_METHOD:
      // Mercari's "0" is a size that was never chosen.
      return isMissing('ship_class') || String(listingFields.ship_class) === '0';
    case OTHER_SHIPPING_METHOD:
      return isMissing('ship_name') || (payer === 'BUYER' && isMissing('ship_fee'));
    default:
      return false;
  }
}

/** The one that the fields name. Null for none, and for one that the marketplace does not list. */
export function shippingMethodOf(
  code: PlatformCode,
  listingFields: ListingSetting['listingFields'],
): ShippingMethod | null {
  const chosen = listingFields[SHIPPING_METHOD_FIELDS[code]];
  return SHIPPING_METHODS[code].find(({ shippingMethod }) => shippingMethod === chosen) ?? null;
}

/** Otherwise the seller's default for the marketplace holds. */
export function isShippingMethodChosen({ listingFields, platformCode }: ListingSetting): boolean {
  return (listingFields[SHIPPING_METHOD_FIELDS[platformCode]] ?? '') !== '';
}

/** A method that the marketplace does not list is left to the marketplace's own judgement. */
export function isShippingMethodUsable(
  code: PlatformCode,
  listingFields: ListingSetting['listingFields'],
  payer: Shipping['payer'],
): boolean {
  const method = shippingMethodOf(code, listingFields);
  return !method || payer === 'INHERIT' || method.shippingPayers.includes(payer);
}

function methodOf(
  shippingMethod: string,
  shippingMethodName: string,
  shippingPayers: ShippingMethod['shippingPayers'],
): ShippingMethod {
  return { shippingMethod, shippingMethodName, shippingPayers };
}
