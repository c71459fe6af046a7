import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariTanomeruShippingErrorNumber } from '#executor/platforms/mercari/errors/mercariTanomeruShippingErrorNumber.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { SelvioError } from '#shared/errors/numberedError.ts';
import type { OriginAddress } from './mercariListingCodes.ts';
import type { ShippingClassMaster } from './mercariShippingClassMaster.ts';

/** Mercari collects the parcel from the seller; the fee depends on its size, the shipping class. */
export const TANOMERU_SHIPPING_METHOD = '16';

const MINIMUM_PRICE_WITHOUT_SHIPPING_FEE = 300;
const NO_SHIPPING_CLASS = '0';

export type ShippingClass = { readonly shippingClassId: string; readonly shippingFee: number };

export type TanomeruShippingToSend = ShippingClass & {
  readonly originAddress: OriginAddress | null;
};

export type ListedTanomeruShipping = {
  readonly shippingClassId: string | null;
  readonly originAddress: OriginAddress | null;
};

export type TanomeruEditTarget = {
  readonly listedTanomeruShipping: ListedTanomeruShipping | null;
  readonly isSentAsTanomeru: boolean;
  readonly sentShippingClassId: string | null;
  readonly sentPrice: number | null;
  /** Without the shipping fee, as Mercari shows it. */
  readonly listedPrice: number;
};

type TanomeruEditFees = {
  readonly listedShippingFee: number | null;
  readonly sentShippingClass: ShippingClass | null;
};

type Refused = { readonly isResolved: false; readonly refusal: SelvioError };
type ShippingClassResolution =
  { readonly isResolved: true; readonly shippingClass: ShippingClass } | Refused;

export function isTanomeruShippingMethod(shippingMethod: unknown): boolean {
  return shippingMethod === TANOMERU_SHIPPING_METHOD;
}

export function resolveSentShippingClass(
  master: ShippingClassMaster | null,
  shippingClassId: unknown,
): ShippingClassResolution {
  if (!master) return refused('TANOMERU_SHIPPING_CLASS_MASTER_NOT_READ');
  if (
    typeof shippingClassId !== 'string' ||
    shippingClassId.trim() === '' ||
    shippingClassId === NO_SHIPPING_CLASS
  ) {
    return refused('TANOMERU_SHIPPING_CLASS_NOT_CHOSEN', {
      shippingClassId: jsonTextOf(shippingClassId),
    });
  }
  const shippingFee = master.shippingFeeOf(shippingClassId);
  return shippingFee === null
    ? refused('TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER', { shippingClassId })
    : { isResolved: true, shippingClass: { shippingClassId, shippingFee } };
}

export function findTanomeruPriceRefusal(price: number, shippingFee: number): SelvioError | null {
  const minimumPrice = shippingFee + MINIMUM_PRICE_WITHOUT_SHIPPING_FEE;
  if (price >= minimumPrice) return null;
  return refusalOf('TANOMERU_PRICE_BELOW_SHIPPING_FEE', { price, shippingFee, minimumPrice });
}

export function resolveShippingClassToCreate(
  master: ShippingClassMaster | null,
  shippingClassId: unknown,
  price: number,
): ShippingClassResolution {
  const resolution = resolveSentShippingClass(master, shippingClassId);
  if (!resolution.isResolved) return resolution;
  const refusal = findTanomeruPriceRefusal(price, resolution.shippingClass.shippingFee);
  return refusal ? { isResolved: false, refusal } : resolution;
}

/** Says nothing while no master was read: the creation reads it then. */
export function findTanomeruShippingClassMissingFromMaster(
  masterAlreadyRead: ShippingClassMaster | null,
  { ship_class, ship_method }: ListingFields,
): SelvioError | null {
  if (!masterAlreadyRead || !isTanomeruShippingMethod(ship_method)) return null;
  const resolution = resolveSentShippingClass(masterAlreadyRead, ship_class);
  return resolution.isResolved ? null : resolution.refusal;
}

export function resolveTanomeruEditFees(
  master: ShippingClassMaster | null,
  target: TanomeruEditTarget,
): { readonly isResolved: true; readonly editFees: TanomeruEditFees } | Refused {
  const sent = target.isSentAsTanomeru
    ? resolveSentShippingClass(master, target.sentShippingClassId)
    : null;
  if (sent && !sent.isResolved) return sent;
  const sentShippingClass = sent?.shippingClass ?? null;

  const { listedPrice, listedTanomeruShipping, sentPrice } = target;
  let listedShippingFee: number | null = null;
  if (listedTanomeruShipping && sentPrice === null) {
    if (!master) return refused('TANOMERU_SHIPPING_CLASS_MASTER_NOT_READ');
    const { shippingClassId } = listedTanomeruShipping;
    listedShippingFee = shippingClassId === null ? null : master.shippingFeeOf(shippingClassId);
    if (listedShippingFee === null) {
      return refused('LISTED_TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER', {
        shippingClassId: jsonTextOf(shippingClassId),
      });
    }
  }

  const price = sentPrice ?? grossPriceOfTanomeruListing(listedPrice, listedShippingFee ?? 0);
  const refusal =
    sentShippingClass && findTanomeruPriceRefusal(price, sentShippingClass.shippingFee);
  return refusal
    ? { isResolved: false, refusal }
    : { isResolved: true, editFees: { listedShippingFee, sentShippingClass } };
}

export function tanomeruRefusalTriageOf({ errorNumber }: SelvioError): PlatformTriage {
  const isMasterNotRead =
    errorNumber ===
    MercariTanomeruShippingErrorNumber.TANOMERU_SHIPPING_CLASS_MASTER_NOT_READ.number;
  return {
    meaning: isMasterNotRead
      ? PlatformResponseMeaning.NETWORK
      : PlatformResponseMeaning.CONTENT_REJECTED,
    errorNumber,
    platformErrorCode: null,
    platformMessage: null,
  };
}

export function chosenShippingClassIdOf(shippingClassId: string): string | null {
  return shippingClassId === NO_SHIPPING_CLASS ? null : shippingClassId;
}

/** The seller's default address, else the first. Null for an answer of another form. */
export function readShippingOriginAddressChoice(
  body: unknown,
): { readonly originAddress: OriginAddress | null } | null {
  const addresses = fieldOf(body, ['data']);
  if (!Array.isArray(addresses)) return null;
  const withId = addresses.filter((address) => originAddressOf(address) !== null);
  const chosen = withId.find((address) => fieldOf(address, ['is_default']) === true) ?? withId[0];
  return { originAddress: originAddressOf(chosen) };
}

/** From the listing detail. */
export function readListedTanomeruShipping(body: unknown): ListedTanomeruShipping {
  const shippingClassId = idTextOf(fieldOf(body, ['shippingInfo', 'shippingClassId']));
  return {
    shippingClassId: shippingClassId && chosenShippingClassIdOf(shippingClassId),
    originAddress: originAddressOf(fieldOf(body, ['shippingInfo', 'shippingFromAddress'])),
  };
}

export function tanomeruSalesFeeOf(price: number, shippingFee: number): number {
  return Math.floor((price - shippingFee) / 10);
}

export function grossPriceOfTanomeruListing(listedPrice: number, shippingFee: number): number {
  return listedPrice + shippingFee;
}

export function tanomeruFormFieldsOf({
  originAddress,
  shippingClassId,
}: TanomeruShippingToSend): readonly FormField[] {
  return [
    { fieldName: 'shipping_class', fieldText: shippingClassId },
    ...(originAddress ? [{ fieldName: 'address_id', fieldText: originAddress.addressId }] : []),
  ];
}

function originAddressOf(address: unknown): OriginAddress | null {
  const addressId = idTextOf(fieldOf(address, ['id']));
  const prefectureName = nonEmptyTextOf(fieldOf(address, ['prefecture']));
  return addressId === null ? null : { addressId, prefectureName };
}

type RefusalKey = keyof typeof MercariTanomeruShippingErrorNumber;

function refusalOf(key: RefusalKey, values?: Readonly<Record<string, unknown>>): SelvioError {
  return new SelvioError(MercariTanomeruShippingErrorNumber[key], values);
}

function refused(key: RefusalKey, values?: Readonly<Record<string, unknown>>): Refused {
  return { isResolved: false, refusal: refusalOf(key, values) };
}

function jsonTextOf(value: unknown): string {
  return JSON.stringify(value) ?? '値が無い';
}
