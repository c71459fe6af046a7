import { DesiredPageAction, type PageSyncToSend } from '#executor/jobs/shared/pageSyncRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import {
  isTanomeruShippingMethod,
  type ListedTanomeruShipping,
  readListedTanomeruShipping,
} from './mercariTanomeruShipping.ts';
import { NONE_CHOSEN_ON_MERCARI } from './mercariValuesToSend.ts';

export type MercariShippingCodes = {
  readonly payerCode: string;
  readonly durationCode: string;
  readonly fromAreaCode: string;
};

export type AttributeSelection = {
  readonly componentId: string;
  readonly optionIds: readonly string[];
};

/** Everything that an edit replaces. "0" stands for no size and no brand. */
export type MercariListingDetail = {
  readonly itemName: string;
  readonly itemDescription: string;
  /** Without the shipping fee where Mercari collects the parcel. */
  readonly price: number;
  readonly itemConditionCode: string;
  readonly shippingCodes: MercariShippingCodes;
  readonly listingFields: {
    readonly categoryId: string;
    readonly shippingMethod: string;
    readonly size: string;
    readonly brandName: string;
    readonly attributeSelections: readonly AttributeSelection[];
  };
  readonly photoPaths: readonly string[];
  readonly listedTanomeruShipping?: ListedTanomeruShipping;
};

/** True where an edit may follow, which needs the detail. */
export function isListingDetailReadBeforeSending({
  contentToSend,
  desiredPageAction,
  isLowerOnly,
}: PageSyncToSend): boolean {
  return contentToSend !== null && !isLowerOnly && desiredPageAction === DesiredPageAction.KEEP;
}

/** Null when a value is missing: an edit replaces the whole listing, and would clear it. */
export function readMercariListingDetail(body: unknown): MercariListingDetail | null {
  const idAt = (...keys: readonly string[]): string | null => idTextOf(fieldOf(body, keys));
  const itemName = nonEmptyTextOf(fieldOf(body, ['itemName']));
  const itemDescription = fieldOf(body, ['itemDescription']);
  const priceText = idAt('price');
  const itemConditionCode = idAt('itemConditionId');
  const payerCode = idAt('shippingInfo', 'shippingPayerId');
  const durationCode = idAt('shippingInfo', 'shippingDurationId');
  const fromAreaCode = idAt('shippingInfo', 'shippingAreaId');
  const categoryId = idAt('itemCategoryId');
  const shippingMethod = idAt('shippingInfo', 'shippingMethodId');
  const photoPaths = photoPathsOf(fieldOf(body, ['photos']));
  if (itemName === null || typeof itemDescription !== 'string') return null;
  if (priceText === null || !/^\d+$/.test(priceText) || itemConditionCode === null) return null;
  if (payerCode === null || durationCode === null || fromAreaCode === null) return null;
  if (categoryId === null || shippingMethod === null || !photoPaths) return null;
  return {
    itemName,
    itemDescription,
    price: Number(priceText),
    itemConditionCode,
    shippingCodes: { payerCode, durationCode, fromAreaCode },
    listingFields: {
      categoryId,
      shippingMethod,
      size: idAt('itemSizeId') ?? NONE_CHOSEN_ON_MERCARI,
      brandName: idAt('itemBrandId') ?? NONE_CHOSEN_ON_MERCARI,
      attributeSelections: attributeSelectionsOf(fieldOf(body, ['itemAttributeData'])) ?? [],
    },
    photoPaths,
    ...(isTanomeruShippingMethod(shippingMethod) && {
      listedTanomeruShipping: readListedTanomeruShipping(body),
    }),
  };
}

/** Null for what is no list. */
export function attributeSelectionsOf(attributes: unknown): readonly AttributeSelection[] | null {
  if (!Array.isArray(attributes)) return null;
  return attributes.flatMap((attribute) => {
    const componentId = idTextOf(fieldOf(attribute, ['id']));
    const values = fieldOf(attribute, ['values']);
    const optionIds = Array.isArray(values) ? values.map(idTextOf).filter((id) => id !== null) : [];
    return componentId === null ? [] : [{ componentId, optionIds }];
  });
}

function photoPathsOf(photos: unknown): readonly string[] | null {
  if (!Array.isArray(photos) || photos.length === 0) return null;
  const paths = photos
    .map((photo) => nonEmptyTextOf(fieldOf(photo, ['path'])))
    .filter((path) => path !== null);
  return paths.length === photos.length ? paths : null;
}
