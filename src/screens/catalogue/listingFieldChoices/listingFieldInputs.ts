import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';

/** The form in which a marketplace stores a field's value. */
export enum ListingFieldInputKind {
  TEXT = 'TEXT',
  INTEGER = 'INTEGER',
  /** A record that holds the identifier of a value, such as a brand. */
  IDENTIFIED = 'IDENTIFIED',
  DATE = 'DATE',
}

export type IdentifiedValueShape = {
  readonly identifierFieldName: string;
  /** Only some values fit the chosen category. */
  readonly isNarrowedByCategory: boolean;
  /** The server can tell the name of a stored identifier. */
  readonly isNameReadableByIdentifier: boolean;
};

/** One listing field of a marketplace. */
export type ListingFieldInput = {
  readonly fieldName: string;
  readonly label: string;
  readonly isRequired: boolean;
  /** Tells more about this shipping method, and is required with it. */
  readonly shippingMethodTold?: string;
  readonly inputKind: ListingFieldInputKind;
  /** Typed, where other values are chosen. */
  readonly isFreeText: boolean;
  readonly identifiedValueShape?: IdentifiedValueShape;
  /** Only the operating PC can read the marketplace's brands. */
  readonly isChosenFromBrandListOnPc?: true;
};

/** The field that holds the shipping method, whatever the marketplace calls it. */
export const SHIPPING_METHOD_FIELD_NAMES: readonly string[] = [
  'ship_method',
  'delivery_method',
  'ship_vendor',
];

const { TEXT, INTEGER, IDENTIFIED, DATE } = ListingFieldInputKind;

const CATEGORY = inputOf(CATEGORY_FIELD_NAME, 'カテゴリ', { isRequired: true });
const SHIP_METHOD = inputOf('ship_method', '配送方法', { isRequired: true });
const BRAND = inputOf('brand', 'ブランド');

/** By platform code. Every form shows the fields in this order. */
export const LISTING_FIELD_INPUTS_BY_PLATFORM: Readonly<
  Record<string, readonly ListingFieldInput[]>
> = {
  MERCARI: [
    CATEGORY,
    SHIP_METHOD,
    inputOf('ship_class', 'たのメル便のサイズ', { shippingMethodTold: '16' }),
    inputOf('size', 'サイズ'),
    BRAND,
  ],
  MERCARI_SHOPS: [CATEGORY, SHIP_METHOD, { ...BRAND, isChosenFromBrandListOnPc: true }],
  RAKUMA: [
    CATEGORY,
    inputOf('size', 'サイズ', { isRequired: true }),
    inputOf('delivery_method', '配送方法', { isRequired: true }),
    inputOf('request_required', '購入申請'),
    BRAND,
  ],
  YAHOO_FURIMA: [
    { ...CATEGORY, inputKind: INTEGER },
    inputOf('ship_vendor', '配送方法', { isRequired: true }),
    {
      ...BRAND,
      inputKind: IDENTIFIED,
      identifiedValueShape: {
        identifierFieldName: 'brandId',
        isNarrowedByCategory: true,
        isNameReadableByIdentifier: true,
      },
    },
    inputOf('catalog', '製品', {
      inputKind: IDENTIFIED,
      identifiedValueShape: {
        identifierFieldName: 'catalogId',
        isNarrowedByCategory: false,
        isNameReadableByIdentifier: true,
      },
    }),
  ],
  YAHOO_AUCTION: [
    CATEGORY,
    SHIP_METHOD,
    inputOf('ship_name', '配送方法の名前（「その他」のとき）', {
      isFreeText: true,
      shippingMethodTold: 'is_other_ship',
    }),
    inputOf('ship_fee', '送料（着払いの「その他」のとき・円）', { isFreeText: true }),
    inputOf('item_size', '荷物のサイズ'),
    inputOf('item_weight', '荷物の重さ'),
    inputOf('period_days', '出品期間（日数）', { inputKind: INTEGER }),
    inputOf('closing_ymd', '終了日（固定するとき）', { inputKind: DATE, isFreeText: true }),
    inputOf('closing_time', '終了時間'),
  ],
};

/** Some fields are required only with a certain shipping method. */
export function isListingFieldRequired(
  { isRequired, shippingMethodTold }: ListingFieldInput,
  fieldValues: Readonly<Record<string, unknown>>,
): boolean {
  return (
    isRequired ||
    (shippingMethodTold !== undefined &&
      SHIPPING_METHOD_FIELD_NAMES.some((name) => fieldValues[name] === shippingMethodTold))
  );
}

/** Most fields are optional texts chosen from a list. */
function inputOf(
  fieldName: string,
  label: string,
  special: Partial<ListingFieldInput> = {},
): ListingFieldInput {
  return { fieldName, label, isRequired: false, inputKind: TEXT, isFreeText: false, ...special };
}
