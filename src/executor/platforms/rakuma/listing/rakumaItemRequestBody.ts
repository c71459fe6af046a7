import type {
  ConditionToSend,
  ListingToCreate,
  ShippingToSend,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import { PREFECTURES } from '#shared/prefectures.ts';

export const RAKUMA_STATUS_BY_CONDITION: Readonly<Record<ConditionToSend, string>> = {
  NEW: '5',
  LIKE_NEW: '4',
  NO_VISIBLE_DAMAGE: '6',
  SLIGHT_DAMAGE: '3',
  DAMAGE: '2',
  POOR: '1',
};

export const RAKUMA_CARRIAGE_BY_PAYER: Readonly<Record<ShippingToSend['payer'], string>> = {
  SELLER: '1',
  BUYER: '2',
};

export const RAKUMA_DELIVERY_DATE_BY_DURATION: Readonly<
  Record<ShippingToSend['duration'], string>
> = {
  WITHIN_1_2_DAYS: '1',
  WITHIN_2_3_DAYS: '2',
  WITHIN_4_7_DAYS: '3',
};

/** Whether buyers have to ask before they buy. */
export const REQUEST_REQUIRED_WHEN_NOT_SET = '0';

/** What the master of listing fields knows of the chosen category and size. */
export type RakumaMasterValues = {
  readonly parentCategoryId: string;
  readonly sizeName: string;
};

/** For a listing with one variant and a decided origin, which the adapter has checked. */
export function itemRequestBodyOf(
  { condition, description, listingFields, shipping, title, variants }: ListingToCreate,
  { parentCategoryId, sizeName }: RakumaMasterValues,
) {
  return {
    title,
    detail: description,
    sell_price: String(variants[0]?.price),
    category: listingFields.category_id,
    p_category: parentCategoryId,
    brand: listingFields.brand ?? null,
    size: listingFields.size,
    size_name: sizeName,
    status: RAKUMA_STATUS_BY_CONDITION[condition],
    carriage: RAKUMA_CARRIAGE_BY_PAYER[shipping.payer],
    delivery_method: listingFields.delivery_method,
    delivery_date: RAKUMA_DELIVERY_DATE_BY_DURATION[shipping.duration],
    delivery_area: deliveryAreaOf(shipping.originPrefecture),
    request_required: listingFields.request_required ?? REQUEST_REQUIRED_WHEN_NOT_SET,
    belonging_hash_id: null,
    belonging_type: null,
    from_ichiba: 0,
  };
}

export function temporaryImageIdsInDisplayOrder({
  sentImages,
}: Pick<ListingToCreate, 'sentImages'>): readonly string[] {
  return sentImages
    .toSorted((one, other) => one.displayOrder - other.displayOrder)
    .map(({ imageReferenceOnPlatform }) => imageReferenceOnPlatform);
}

/** Null for what is no prefecture. */
export function deliveryAreaOf(originPrefecture: string): string | null {
  const index = PREFECTURES.indexOf(originPrefecture);
  return index === -1 ? null : String(index + 1);
}

export function originPrefectureOfDeliveryArea(deliveryArea: unknown): string | null {
  return typeof deliveryArea === 'number' ? (PREFECTURES[deliveryArea - 1] ?? null) : null;
}

export const conditionOfRakumaStatus = valueOfCodeIn(RAKUMA_STATUS_BY_CONDITION);
export const payerOfRakumaCarriage = valueOfCodeIn(RAKUMA_CARRIAGE_BY_PAYER);
export const durationOfRakumaDeliveryDate = valueOfCodeIn(RAKUMA_DELIVERY_DATE_BY_DURATION);

/** Rakuma gives its codes as texts and as numbers. */
function valueOfCodeIn<Value extends string>(codeByValue: Readonly<Record<Value, string>>) {
  const rows = Object.entries<string>(codeByValue) as [Value, string][]; // the table's own keys
  return (code: unknown): Value | null =>
    rows.find(([, codeOfRow]) => codeOfRow === String(code))?.[0] ?? null;
}
