import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

/** The fees, in yen, of the parcel sizes that Mercari collects from the seller. */
export type ShippingClassMaster = {
  readonly shippingFeeOf: (shippingClassId: string) => number | null;
};

export type ShippingClassMasterSource = {
  readonly readShippingClassMaster: () => Promise<ShippingClassMaster | null>;
  readonly shippingClassMasterAlreadyRead: () => ShippingClassMaster | null;
};

/** From the server's master "mercari_shipping_classes". Null when it tells no class. */
export function mercariShippingClassMasterOf(answer: unknown): ShippingClassMaster | null {
  const classes = fieldOf(answer, ['classes']);
  if (!Array.isArray(classes) || classes.length === 0) return null;
  const feeById = new Map(
    classes.map((one) => [
      idTextOf(fieldOf(one, ['id'])) ?? '',
      shippingFeeOf(fieldOf(one, ['shippingFee'])),
    ]),
  );
  return { shippingFeeOf: (shippingClassId) => feeById.get(shippingClassId) ?? null };
}

export function shippingClassMasterSourceOf(
  source: ShippingClassMasterSource | ShippingClassMaster | null,
): ShippingClassMasterSource {
  return source && 'readShippingClassMaster' in source
    ? source
    : fixedShippingClassMasterSource(source);
}

export function fixedShippingClassMasterSource(
  master: ShippingClassMaster | null,
): ShippingClassMasterSource {
  return {
    readShippingClassMaster: async () => master,
    shippingClassMasterAlreadyRead: () => master,
  };
}

function shippingFeeOf(value: unknown): number | null {
  const fee = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value;
  return typeof fee === 'number' && Number.isSafeInteger(fee) && fee >= 0 ? fee : null;
}
