import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';

import { flightPropsWithFormValuesOf } from './rakumaPageFlight.ts';

enum FormValueKind {
  TEXT = 'TEXT',
  CODE = 'CODE',
  CODE_OR_NULL = 'CODE_OR_NULL',
}

const { CODE, CODE_OR_NULL, TEXT } = FormValueKind;

/** The names of the page's form values, and of the same in the request that saves them. */
const FORM_VALUES = [
  ['itemName', 'title', TEXT],
  ['detail', 'detail', TEXT],
  ['category', 'category', CODE],
  ['p_category', 'p_category', CODE],
  ['brand', 'brand', CODE_OR_NULL],
  ['size', 'size', CODE],
  ['sizeName', 'size_name', TEXT],
  ['status', 'status', CODE],
  ['carriage', 'carriage', CODE],
  ['deliveryMethod', 'delivery_method', CODE],
  ['deliveryDate', 'delivery_date', CODE],
  ['deliveryArea', 'delivery_area', CODE],
  ['requestRequired', 'request_required', CODE],
] as const;

type RakumaCurrentFields = Readonly<
  Record<(typeof FORM_VALUES)[number][1], string | number | null>
>;

/** What an edit starts from: Rakuma takes a listing whole. */
export type RakumaCurrentListing = {
  readonly itemId: number;
  readonly sellPrice: number;
  readonly currentFields: RakumaCurrentFields;
  /** In page order. */
  readonly itemImageIds: readonly string[];
};

export type RakumaDraftFlight = {
  /** Null for a draft that was never listed. */
  readonly itemId: string | null;
  readonly itemName: string;
  readonly sellPrice: number | null;
  readonly firstImageUrl: string | null;
};

export type RakumaReadListingFields = {
  readonly category_id?: string;
  readonly size?: string;
  readonly delivery_method?: string;
  readonly request_required?: string;
  readonly brand?: string | { readonly kind: 'NONE' };
};

export function readRakumaEditFlight(flight: string): RakumaCurrentListing | null {
  const props = flightPropsWithFormValuesOf(flight);
  if (!props) return null;
  const { itemFormValues, itemId, itemImgs } = props;
  const { sellPrice } = itemFormValues;
  if (!isPositiveWholeNumber(itemId) || !isWholeNumber(sellPrice)) return null;
  const isEveryValueOfItsKind = FORM_VALUES.every(([name, , kind]) =>
    isFormValueOf(kind, itemFormValues[name]),
  );
  if (!isEveryValueOfItsKind || !Array.isArray(itemImgs) || itemImgs.length === 0) return null;
  const itemImageIds = itemImgs.map(itemImageIdOf).filter((id) => id !== null);
  if (itemImageIds.length < itemImgs.length) return null;
  const fields = FORM_VALUES.map(([name, bodyName]) => [bodyName, itemFormValues[name]]);
  // Each value was checked to be of its kind.
  const currentFields = Object.fromEntries(fields) as RakumaCurrentFields;
  return { itemId, sellPrice, currentFields, itemImageIds };
}

function isFormValueOf(kind: FormValueKind, value: unknown): boolean {
  if (kind === TEXT) return typeof value === 'string';
  return (
    Number.isFinite(value) ||
    (typeof value === 'string' && value !== '') ||
    (kind === CODE_OR_NULL && value === null)
  );
}

function itemImageIdOf(image: unknown): string | null {
  const id = isJsonObject(image) ? image.itemImgId : undefined;
  if (isPositiveWholeNumber(id)) return String(id);
  return typeof id === 'string' && /^\d+$/.test(id) ? id : null;
}

export function readRakumaDraftFlight(flight: string): RakumaDraftFlight | null {
  const props = flightPropsWithFormValuesOf(flight);
  if (!props) return null;
  const { itemFormValues, itemId = null, itemImgs } = props;
  const { itemName, sellPrice } = itemFormValues;
  if (itemId !== null && !isPositiveWholeNumber(itemId)) return null;
  if (typeof itemName !== 'string') return null;
  const firstImage: unknown = Array.isArray(itemImgs) ? itemImgs[0] : null;
  const firstImageUrl = isJsonObject(firstImage) ? firstImage.path : null;
  return {
    itemId: itemId === null ? null : String(itemId),
    itemName,
    sellPrice: isWholeNumber(sellPrice) && sellPrice >= 0 ? sellPrice : null,
    firstImageUrl: typeof firstImageUrl === 'string' && firstImageUrl ? firstImageUrl : null,
  };
}

/** A field that can't be read is left out. */
export function listingFieldsReadFromEditFlight(flight: string): RakumaReadListingFields | null {
  const formValues = flightPropsWithFormValuesOf(flight)?.itemFormValues;
  if (!formValues) return null;
  const { brand, category, deliveryMethod, requestRequired, size } = formValues;
  const fields = {
    category_id: fieldTextOf(category),
    size: fieldTextOf(size),
    delivery_method: fieldTextOf(deliveryMethod),
    request_required: fieldTextOf(requestRequired),
    brand: brand === null ? { kind: 'NONE' } : fieldTextOf(brand),
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}

function fieldTextOf(value: unknown): string | undefined {
  if (typeof value === 'number' && Number.isFinite(value)) return String(value);
  return typeof value === 'string' && value !== '' ? value : undefined;
}

function isWholeNumber(value: unknown): value is number {
  return Number.isSafeInteger(value);
}

function isPositiveWholeNumber(value: unknown): value is number {
  return isWholeNumber(value) && value > 0;
}
