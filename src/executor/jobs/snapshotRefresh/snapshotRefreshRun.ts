import type { ListingInSellingList } from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  readSellingListPageAt,
  type SellingListPlace,
  START_OF_SELLING_LIST,
} from '#executor/jobs/adapterPorts/sellingListReading.ts';
import {
  SellingListIncompleteReason,
  type SellingListReading,
} from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { type QueuedJob, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { isWithin } from '../shared/notedTimes.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import {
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

type SnapshotRefreshPorts = Pick<
  JobPorts,
  'accounts' | 'clock' | 'loginEvidence' | 'platformAdapters'
> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly listingSnapshotServer: ListingSnapshotServer;
  readonly snapshotRefreshIds: { readonly issueSnapshotRefreshId: () => string };
};

type Round = {
  readonly snapshotRefreshId: string;
  readonly status: SnapshotRefreshStatus;
  readonly nextPlace: SellingListPlace<ListingInSellingList>;
  /** Null before the first page. */
  readonly lastPageReadAt: Date | null;
};

/** After a longer pause, as when the PC has slept, too much may have moved to another page. */
const PLACE_HOLDS_MILLISECONDS = 10 * 60_000;

/** Gives the server the listings of an account, only when the whole list was read. */
export class SnapshotRefreshRun {
  readonly #ports: SnapshotRefreshPorts;
  /** The latest round of each account. */
  readonly #roundByAccountId = new Map<string, Round>();
  readonly #accountIdsToReadOnceMore = new Set<string>();

  constructor(ports: SnapshotRefreshPorts) {
    this.#ports = ports;
  }

  startNewRound(platformAccountId: string): void {
    this.#newRoundOf(platformAccountId);
  }

  readKeptStatus(platformAccountId: string): SnapshotRefreshStatus | undefined {
    return this.#roundByAccountId.get(platformAccountId)?.status;
  }

  /** After the reading under way: what the seller has listed meanwhile stands on a page that was read before. */
  readOnceMore(platformAccountId: string): void {
    if (this.#roundByAccountId.get(platformAccountId)?.lastPageReadAt) {
      this.#accountIdsToReadOnceMore.add(platformAccountId);
    }
  }

  /** One page a turn, so that nothing of the account waits for a large shop's whole list. */
  async refreshSnapshotsOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<QueuedJobEnding> {
    const { clock } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'SnapshotRefreshRun',
    );
    const round =
      this.#roundByAccountId.get(platformAccountId) ?? this.#newRoundOf(platformAccountId);
    const keep = (change: Partial<Round>) =>
      this.#roundByAccountId.set(platformAccountId, { ...round, ...change });
    const { sellingListPageReading } = adapter;
    if (!sellingListPageReading) {
      keep({ status: SNAPSHOT_REFRESH_SKIPPED_WITHOUT_READING });
      return QueuedJobEnding.FINISHED;
    }
    const { lastPageReadAt } = round;
    const isPlaceHeld =
      lastPageReadAt !== null && isWithin(PLACE_HOLDS_MILLISECONDS, lastPageReadAt, clock.now());
    const step = await readSellingListPageAt(
      sellingListPageReading,
      isPlaceHeld ? round.nextPlace : START_OF_SELLING_LIST,
    );
    if (!step.isFinished) {
      keep({ nextPlace: step.nextPlace, lastPageReadAt: clock.now() });
      return QueuedJobEnding.CONTINUE;
    }
    // Whoever asks while the server takes the list gets it read once more, too.
    keep({ lastPageReadAt: clock.now() });
    const { snapshotRefreshId } = round;
    const listRead = { platformAccountId, platformCode, snapshotRefreshId };
    keep({ status: await this.#statusAfterReading(listRead, step.reading) });
    if (!this.#accountIdsToReadOnceMore.delete(platformAccountId)) return QueuedJobEnding.FINISHED;
    this.#newRoundOf(platformAccountId);
    return QueuedJobEnding.CONTINUE;
  }

  async #statusAfterReading(
    {
      platformCode,
      ...round
    }: {
      readonly platformAccountId: string;
      readonly platformCode: string;
      readonly snapshotRefreshId: string;
    },
    reading: SellingListReading<ListingInSellingList>,
  ): Promise<SnapshotRefreshStatus> {
    if (reading.isReadToEnd) {
      const { listingsSeen } = reading;
      const { listingSnapshotServer } = this.#ports;
      const answer = await listingSnapshotServer.replaceListingSnapshots({
        ...round,
        listingsSeen,
      });
      return statusAfterSnapshotReplacement(answer);
    }
    if (reading.incompleteReason === SellingListIncompleteReason.PAGE_NOT_READ) {
      const scene = ScreenPlatformCallScene.SNAPSHOT_REFRESH_READING;
      const call = { scene, platformCode, triage: reading.triage };
      reportScreenPlatformCallFailure(this.#ports, call, LoginEvidenceProcessing.READING);
    }
    return notReadStatusOf(reading);
  }

  #newRoundOf(platformAccountId: string): Round {
    const round: Round = {
      snapshotRefreshId: this.#ports.snapshotRefreshIds.issueSnapshotRefreshId(),
      status: SNAPSHOT_REFRESH_READING,
      nextPlace: START_OF_SELLING_LIST,
      lastPageReadAt: null,
    };
    this.#roundByAccountId.set(platformAccountId, round);
    return round;
  }
}
