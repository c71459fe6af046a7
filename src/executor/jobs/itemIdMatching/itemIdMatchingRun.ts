import type { ListingIdentifiers } from '#executor/jobs/adapterPorts/importPorts.ts';
import { readSellingListToEnd } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { SellingListIncompleteReason } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  type AwaitingUrlIdsReading,
  AwaitingUrlIdsReadingKind,
  type ItemIdMatchingAnswer,
  isSettledByAwaitingReading,
  isSettledByMatchingAnswer,
  listingIdentifiersToReport,
} from './itemIdMatchingPolicy.ts';

export type ListingAwaitingItemIdServer = {
  readonly readAwaitingUrlIds: (platformAccountId: string) => Promise<AwaitingUrlIdsReading>;
  readonly reportListingIdentifiers: (report: {
    readonly platformAccountId: string;
    readonly listingIdentifiers: readonly ListingIdentifiers[];
  }) => Promise<ItemIdMatchingAnswer>;
};

export type ItemIdMatchingPorts = Pick<
  JobPorts,
  'accounts' | 'jobFailures' | 'loginEvidence' | 'platformAdapters'
> & { readonly listingAwaitingItemIdServer: ListingAwaitingItemIdServer };

/** Tells the server the item ids of listings that it knows only by the number in their address. */
export class ItemIdMatchingRun {
  readonly #ports: ItemIdMatchingPorts;
  readonly #settledAccountIds = new Set<string>();

  constructor(ports: ItemIdMatchingPorts) {
    this.#ports = ports;
  }

  /** Never fails; an account that isn't settled is tried again. */
  async matchItemIdsOf(platformAccountId: string): Promise<void> {
    if (this.#settledAccountIds.has(platformAccountId)) return;
    try {
      if (await this.#isSettledAfterMatching(platformAccountId)) {
        this.#settledAccountIds.add(platformAccountId);
      }
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  async #isSettledAfterMatching(platformAccountId: string): Promise<boolean> {
    const { listingAwaitingItemIdServer, loginEvidence } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'ItemIdMatchingRun',
    );
    const { listingIdentifierPageReading } = adapter;
    if (!listingIdentifierPageReading) return true;

    const awaiting = await listingAwaitingItemIdServer.readAwaitingUrlIds(platformAccountId);
    if (isSettledByAwaitingReading(awaiting)) return true;
    if (awaiting.kind !== AwaitingUrlIdsReadingKind.READ) return false;

    const sellingList = await readSellingListToEnd(listingIdentifierPageReading);
    if (
      !sellingList.isReadToEnd &&
      sellingList.incompleteReason === SellingListIncompleteReason.PAGE_NOT_READ
    ) {
      const { triage } = sellingList;
      reportAuthenticationEvidence(
        loginEvidence,
        platformCode,
        triage,
        LoginEvidenceProcessing.READING,
      );
      return false;
    }
    // A list too long to be read whole is matched as far as it was read: a retry would end there.
    const listingIdentifiers = listingIdentifiersToReport(
      awaiting.urlIds,
      sellingList.listingsSeen,
    );
    return (
      listingIdentifiers.length === 0 ||
      isSettledByMatchingAnswer(
        await listingAwaitingItemIdServer.reportListingIdentifiers({
          platformAccountId,
          listingIdentifiers,
        }),
      )
    );
  }
}
