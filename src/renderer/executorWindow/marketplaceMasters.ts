import {
  mercariShippingClassMasterOf,
  type ShippingClassMaster,
  type ShippingClassMasterSource,
} from '#executor/platforms/mercari/listing/mercariShippingClassMaster.ts';
import { fieldOf, idTextOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import type { RakumaListingMaster } from '#executor/platforms/rakuma/listing/rakumaListingCreation.ts';
import {
  AssemblyErrorNumber,
  AssemblyPartNotReadError,
} from '#executor/requests/assemblyErrorNumber.ts';

type MasterReadingPorts = {
  /** Fails when the server does not give the table and this PC has no copy. */
  readonly fetchMaster: (name: string) => Promise<unknown>;
  readonly jobFailures: { readonly reportUnexpectedJobFailure: (failure: unknown) => void };
};

/** Null, and reported, when a table is missing or empty: every Rakuma listing would be refused. */
export async function readRakumaListingMaster({
  fetchMaster,
  jobFailures,
}: MasterReadingPorts): Promise<RakumaListingMaster | null> {
  try {
    const [categories, sizeGroups] = await Promise.all([
      fetchMaster('rakuma_categories'),
      fetchMaster('rakuma_sizes'),
    ]);
    return rakumaListingMasterOf(
      filledListOf(categories, 'ラクマのマスタ rakuma_categories が空'),
      filledListOf(sizeGroups, 'ラクマのマスタ rakuma_sizes が空'),
    );
  } catch (failure) {
    jobFailures.reportUnexpectedJobFailure(
      new AssemblyPartNotReadError(
        AssemblyErrorNumber.RAKUMA_LISTING_MASTER_NOT_READ,
        String(failure),
      ),
    );
    return null;
  }
}

export function rakumaListingMasterOf(
  categories: readonly unknown[],
  sizeGroups: readonly unknown[],
): RakumaListingMaster {
  const parentIdById = new Map(
    // The first of equal ids counts.
    categories.toReversed().map((one) => [idTextAt(one, 'id'), idTextAt(one, 'parentId')]),
  );
  const sizeNameById = new Map(
    sizeGroups
      .flatMap((group) => listAt(group, 'size_types'))
      .flatMap((sizeType) => listAt(sizeType, 'sizes'))
      .map((size) => [idTextAt(size, 'id'), fieldOf(size, ['name'])]),
  );
  return {
    parentCategoryIdOf: (categoryId) => parentIdById.get(categoryId) ?? null,
    sizeNameOf: (sizeId) => {
      const name = sizeNameById.get(sizeId);
      return typeof name === 'string' ? name : null;
    },
  };
}

function idTextAt(record: unknown, fieldName: string): string | null {
  return idTextOf(fieldOf(record, [fieldName]));
}

function listAt(record: unknown, fieldName: string): readonly unknown[] {
  const list = fieldOf(record, [fieldName]);
  if (!Array.isArray(list))
    throw new Error(`ラクマのマスタ rakuma_sizes の ${fieldName} が並びでない`);
  return list;
}

function filledListOf(master: unknown, failureText: string): readonly unknown[] {
  if (!Array.isArray(master) || master.length === 0) throw new Error(failureText);
  return master;
}

/** Reads until it has the master, and then keeps it. Only listings that ship by たのメル便 need it. */
export class RereadingShippingClassMasterSource implements ShippingClassMasterSource {
  readonly #ports: MasterReadingPorts;
  #master: ShippingClassMaster | null = null;

  constructor(ports: MasterReadingPorts) {
    this.#ports = ports;
  }

  async readShippingClassMaster(): Promise<ShippingClassMaster | null> {
    this.#master ??= await this.#read();
    return this.#master;
  }

  shippingClassMasterAlreadyRead(): ShippingClassMaster | null {
    return this.#master;
  }

  async #read(): Promise<ShippingClassMaster | null> {
    const { fetchMaster, jobFailures } = this.#ports;
    try {
      const master = mercariShippingClassMasterOf(await fetchMaster('mercari_shipping_classes'));
      if (master) return master;
      throw new Error(
        'たのメル便のサイズのマスタ mercari_shipping_classes の classes が空か並びでない',
      );
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(
        new AssemblyPartNotReadError(
          AssemblyErrorNumber.MERCARI_SHIPPING_CLASS_MASTER_NOT_READ,
          String(failure),
        ),
      );
      return null;
    }
  }
}
