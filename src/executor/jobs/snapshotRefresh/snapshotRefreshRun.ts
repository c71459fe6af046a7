import type { ListingInSellingList } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { readSellingListToEnd } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { SellingListIncompleteReason } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import {
  isSnapshotRefreshSuperseded,
  type ListingSnapshotReplacementAnswer,
  notReadStatusOf,
  SNAPSHOT_REFRESH_READING,
  SNAPSHOT_REFRESH_SKIPPED_WITHOUT_READING,
  type SnapshotRefreshStatus,
  statusAfterSnapshotReplacement,
} from './snapshotRefreshPolicy.ts';

export type ListingSnapshotServer = {
  readonly replaceListingSnapshots: (replacement: {
    readonly platformAccountId: string;
    readonly snapshotRefreshId: string;
    readonly listingsSeen: readonly ListingInSellingList[];
  }) => Promise<ListingSnapshotReplacementAnswer>;
};

type SnapshotRefreshPorts = Pick<JobPorts, 'accounts' | 'loginEvidence' | 'platformAdapters'> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly listingSnapshotServer: ListingSnapshotServer;
  readonly snapshotRefreshIds: { readonly issueSnapshotRefreshId: () => string };
};

type Round = { readonly snapshotRefreshId: string; readonly status: SnapshotRefreshStatus };

/** Gives the server the listings of an account, only when the whole list was read. */
export class SnapshotRefreshRun {
  readonly #ports: SnapshotRefreshPorts;
  /** The latest request of each account. */
  readonly #roundByAccountId = new Map<string, Round>();

  constructor(ports: SnapshotRefreshPorts) {
    this.#ports = ports;
  }

  startNewRound(platformAccountId: string): void {
    this.#newRoundOf(platformAccountId);
  }

  readKeptStatus(platformAccountId: string): SnapshotRefreshStatus | undefined {
    return this.#roundByAccountId.get(platformAccountId)?.status;
  }

  async refreshSnapshotsOf({
    platformAccountId,
  }: {
    readonly platformAccountId: string;
  }): Promise<void> {
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'SnapshotRefreshRun',
    );
    for (;;) {
      const { snapshotRefreshId } = this.#latestRoundOf(platformAccountId);
      const round = { platformAccountId, platformCode, snapshotRefreshId };
      const status = adapter.sellingListPageReading
        ? await this.#refresh(round, adapter.sellingListPageReading)
        : SNAPSHOT_REFRESH_SKIPPED_WITHOUT_READING;
      if (!this.#isSuperseded(round)) {
        this.#roundByAccountId.set(platformAccountId, { snapshotRefreshId, status });
        return;
      }
    }
  }

  async #refresh(
    round: {
      readonly platformAccountId: string;
      readonly platformCode: string;
      readonly snapshotRefreshId: string;
    },
    pageReading: PlatformAdapter['sellingListPageReading'],
  ): Promise<SnapshotRefreshStatus> {
    const { platformAccountId, platformCode, snapshotRefreshId } = round;
    const reading = await readSellingListToEnd(pageReading);
    if (!reading.isReadToEnd) {
      if (reading.incompleteReason === SellingListIncompleteReason.PAGE_NOT_READ) {
        const scene = ScreenPlatformCallScene.SNAPSHOT_REFRESH_READING;
        const call = { scene, platformCode, triage: reading.triage };
        reportScreenPlatformCallFailure(this.#ports, call, LoginEvidenceProcessing.READING);
      }
      return notReadStatusOf(reading);
    }
    // The newer request reads the list again.
    if (this.#isSuperseded(round)) return SNAPSHOT_REFRESH_READING;
    const { listingsSeen } = reading;
    const replacement = { platformAccountId, snapshotRefreshId, listingsSeen };
    return statusAfterSnapshotReplacement(
      await this.#ports.listingSnapshotServer.replaceListingSnapshots(replacement),
    );
  }

  #isSuperseded(round: {
    readonly platformAccountId: string;
    readonly snapshotRefreshId: string;
  }): boolean {
    const latest = this.#latestRoundOf(round.platformAccountId);
    return isSnapshotRefreshSuperseded(round.snapshotRefreshId, latest.snapshotRefreshId);
  }

  #latestRoundOf(platformAccountId: string): Round {
    return this.#roundByAccountId.get(platformAccountId) ?? this.#newRoundOf(platformAccountId);
  }

  #newRoundOf(platformAccountId: string): Round {
    const snapshotRefreshId = this.#ports.snapshotRefreshIds.issueSnapshotRefreshId();
    const round = { snapshotRefreshId, status: SNAPSHOT_REFRESH_READING };
    this.#roundByAccountId.set(platformAccountId, round);
    return round;
  }
}
