import {
  mercariShippingClassMasterOf,
  type ShippingClassMaster,
  type ShippingClassMasterSource,
} from '#executor/platforms/mercari/listing/mercariShippingClassMaster.ts';
import {
  AssemblyErrorNumber,
  AssemblyPartNotReadError,
} from '#executor/requests/assemblyErrorNumber.ts';

type MasterReadingPorts = {
  /** Fails when the server does not give the table and this PC has no copy. */
  readonly fetchMaster: (name: string) => Promise<unknown>;
  readonly jobFailures: { readonly reportUnexpectedJobFailure: (failure: unknown) => void };
};

/** Reads until it has the master, and then keeps it. Without it, other parcels are listed all the same. */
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
