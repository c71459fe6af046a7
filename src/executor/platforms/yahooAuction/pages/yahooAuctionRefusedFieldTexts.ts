export type RefusedField = {
  readonly fieldName: string;
  readonly fieldMessage: string | null;
};

export const MAX_REFUSED_FIELD_TEXTS = 4;

export const YAHOO_AUCTION_FIELD_LABELS: ReadonlyMap<string, string> = new Map([
  ['Title', '商品名'],
  ['submit_description', '商品説明'],
  ['Description', '商品説明'],
  ['Description_rte', '商品説明'],
  ['category', 'カテゴリ'],
  ['istatus', '商品の状態'],
  ['StartPrice', '開始価格'],
  ['BidOrBuyPrice', '即決価格'],
  ['Quantity', '個数'],
  ['Duration', '出品期間'],
  ['ClosingYMD', '終了日'],
  ['ClosingTime', '終了時刻'],
  ['loc_cd', '発送元の地域'],
  ['shipschedule', '発送までの日数'],
  ['shipping', '送料の負担'],
  ['itemsize', '発送サイズ'],
  ['itemweight', '発送重量'],
  ['shipping_dummy', '送料の負担'],
  ['retpolicy', '返品の可否'],
]);

const LABELS_OF_FIELD_FAMILIES: readonly (readonly [RegExp, string])[] = [
  [/^(?:ImageFullPath|ImageWidth|ImageHeight|image_comment)\d+$/, '商品画像'],
  [/^ship_delivery_/, '配送方法'],
  [/^(?:shipping_other_check\d+|shipmethod_dummy|shipname\d+)$/, '配送方法'],
  [/^shipfee\d+$/, '送料'],
];

/** Left in the marketplace's form by its makers; they tell a seller nothing. */
const PLACEHOLDER_FIELD_NAMES: ReadonlySet<string> = new Set(['hoge', 'fuga', 'piyo']);

/** What a refused input page says of its fields, short enough for one message. */
export function refusedFieldTextsOf(refusedFields: readonly RefusedField[]): readonly string[] {
  const namedFields = refusedFields.filter(
    ({ fieldName }) => !PLACEHOLDER_FIELD_NAMES.has(fieldName.toLowerCase()),
  );
  const fieldsWithMessage = namedFields.filter(({ fieldMessage }) => fieldMessage);
  const toldFields = fieldsWithMessage.length > 0 ? fieldsWithMessage : namedFields;
  const texts = [...new Set(toldFields.map(refusedFieldTextOf))];
  const leftOutCount = texts.length - MAX_REFUSED_FIELD_TEXTS;
  return leftOutCount > 0
    ? [...texts.slice(0, MAX_REFUSED_FIELD_TEXTS), `ほか ${leftOutCount} 件`]
    : texts;
}

function refusedFieldTextOf({ fieldName, fieldMessage }: RefusedField): string {
  const label = labelOf(fieldName);
  return fieldMessage ? `${label}: ${fieldMessage}` : label;
}

function labelOf(fieldName: string): string {
  const family = LABELS_OF_FIELD_FAMILIES.find(([pattern]) => pattern.test(fieldName));
  if (family) return family[1];
  const label = YAHOO_AUCTION_FIELD_LABELS.get(fieldName);
  return label ? `${label} (${fieldName})` : fieldName;
}
