import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { RakumaServerActionSetupReading } from '#executor/platforms/rakuma/pages/rakumaServerActionSetupReading.ts';
import type { RakumaListingSetup } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { createdListingIdsAfterRemembering } from './rakumaImageMarkPolicy.ts';

type SetupReading = Pick<RakumaServerActionSetupReading, 'readServerActionSetup'>;
type OperationUnits = Pick<PlatformRequestPacing, 'currentOuterOperationUnitNumber'>;

/** A listing's images and its creation share one setup; a later listing needs its own. */
export class RakumaServerActionSetupKeeper {
  readonly #setupReading: SetupReading;
  readonly #operationUnits: OperationUnits;
  #kept: { readonly unitNumber: number; readonly setup: RakumaListingSetup } | null = null;

  constructor(setupReading: SetupReading, operationUnits: OperationUnits) {
    this.#setupReading = setupReading;
    this.#operationUnits = operationUnits;
  }

  async setupOfCurrentListing(): Promise<PlatformCallOutcome<RakumaListingSetup>> {
    const unitNumber = this.#operationUnits.currentOuterOperationUnitNumber('RAKUMA');
    if (this.#kept && this.#kept.unitNumber === unitNumber) {
      return { isSucceeded: true, succeededValue: this.#kept.setup };
    }
    const outcome = await this.#setupReading.readServerActionSetup();
    this.#kept =
      outcome.isSucceeded && unitNumber !== null
        ? { unitNumber, setup: outcome.succeededValue }
        : null;
    return outcome;
  }
}

export class RakumaCreatedListingIds {
  #ids: readonly string[] = [];

  remember(externalItemId: string): void {
    this.#ids = createdListingIdsAfterRemembering(this.#ids, externalItemId);
  }

  externalItemIds(): ReadonlySet<string> {
    return new Set(this.#ids);
  }
}
