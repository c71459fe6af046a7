import { keepClaimedTask } from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  DelayedListingSearchStepKind,
  decideDelayedListingSearchStep,
  decideStepInHand,
  IN_HAND_STEP_INTERVAL_MILLISECONDS,
  type ListingSearchReading,
  StepInHandKind,
} from '#executor/jobs/ownListingSearch/delayedListingSearchPolicy.ts';
import type { OpenSending } from '#executor/jobs/ownListingSearch/ownListingSearchPolicy.ts';
import {
  type ListingDetailsRead,
  NO_LISTING_DETAILS_READ,
  type OwnListingSearches,
  type OwnListingSearchReading,
  OwnListingSearchReadingKind,
} from '#executor/jobs/ownListingSearch/ownListingSearchReading.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { ClaimedTaskAction } from '../shared/claimedTaskPolicy.ts';
import {
  ListingTaskFailureKind,
  type ListingTaskReport,
  ListingTaskReportKind,
  ReleaseReason,
} from '../shared/listingTaskRecords.ts';
import type { ListingSendingPorts, ListingTaskInSending } from './listingCreationRequest.ts';

type Search = {
  readonly task: ListingTaskInSending;
  readonly openSending: OpenSending;
  readonly listingDetailsRead: ListingDetailsRead;
};

type WaitingSearch = Search &
  (
    | { readonly isInHand: true; readonly isSearchedNext: boolean }
    /** The server has been told that the task is uncertain. */
    | { readonly isInHand: false; readonly searchStartedAt: Date }
  );

export type DelayedListingSearchPorts = ListingSendingPorts & {
  readonly queuedJobs: { readonly addQueuedJobs: (jobs: readonly QueuedJob[]) => void };
};

type SendReport = (task: ListingTaskInSending, report: ListingTaskReport) => Promise<unknown>;

/**
 * Looks again for listings that nobody has seen yet, behind the account's other jobs. What waits in
 * hand keeps its claim, so that no other PC creates it meanwhile.
 */
export class DelayedListingSearches {
  readonly #ports: DelayedListingSearchPorts;
  readonly #ownListingSearches: OwnListingSearches;
  readonly #sendReport: SendReport;
  readonly #searchByJobIdentity = new Map<string, WaitingSearch>();

  constructor(
    ports: DelayedListingSearchPorts,
    ownListingSearches: OwnListingSearches,
    sendReport: SendReport,
  ) {
    this.#ports = ports;
    this.#ownListingSearches = ownListingSearches;
    this.#sendReport = sendReport;
  }

  takeInHand(task: ListingTaskInSending, openSending: OpenSending): void {
    const listingDetailsRead = NO_LISTING_DETAILS_READ;
    const search = { task, openSending, listingDetailsRead, isInHand: true, isSearchedNext: false };
    this.#wait(search as WaitingSearch, IN_HAND_STEP_INTERVAL_MILLISECONDS); // `isInHand` says which kind
  }

  /** For a request refused as a duplicate, with what the first search has read. */
  startAfterRefusal(
    task: ListingTaskInSending,
    openSending: OpenSending,
    reading: OwnListingSearchReading,
  ): Promise<void> {
    const searchStartedAt = this.#ports.clock.now();
    const listingDetailsRead = NO_LISTING_DETAILS_READ;
    const search = { task, openSending, listingDetailsRead, searchStartedAt } as const;
    return this.#followRefusal({ ...search, isInHand: false }, reading);
  }

  /** False for a job that is no delayed search. */
  async runJob({ jobIdentity }: QueuedJob): Promise<boolean> {
    const search = this.#searchByJobIdentity.get(jobIdentity);
    if (!search) return false;
    this.#searchByJobIdentity.delete(jobIdentity);
    try {
      if (search.isInHand) await this.#stepInHand(search);
      else await this.#followRefusal(search, await this.#searchAnew(search));
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
    return true;
  }

  async #stepInHand(search: Extract<WaitingSearch, { readonly isInHand: true }>): Promise<void> {
    const kept = await keepClaimedTask(this.#ports, search.task.claimedTask);
    // When the lease is lost, the next claim finds the note of the sending.
    if (kept.action !== ClaimedTaskAction.KEEP) return;
    const task = { ...search.task, claimedTask: kept.claimedTask };
    if (!search.isSearchedNext) {
      this.#wait({ ...search, task, isSearchedNext: true }, IN_HAND_STEP_INTERVAL_MILLISECONDS);
      return;
    }
    const { listingDetailsRead, openSending } = search;
    const reading = await this.#ownListingSearches.search(task, openSending, listingDetailsRead);
    const { lastSentAt } = openSending;
    const step = decideStepInHand({
      lastSentAt,
      now: this.#ports.clock.nowAfter(lastSentAt),
      reading: searchReadingOf(reading),
    });
    switch (step.kind) {
      case StepInHandKind.REPORT_LISTED:
        await this.#sendReport(task, { kind: ListingTaskReportKind.LISTED, ...step.listing });
        return;
      case StepInHandKind.WAIT_IN_HAND:
        this.#wait(
          { ...withDetails(search, reading), task, isSearchedNext: false },
          IN_HAND_STEP_INTERVAL_MILLISECONDS,
        );
        return;
      case StepInHandKind.REPORT_RELEASED:
        await this.#sendReport(task, SENT_LISTING_NOT_FOUND);
        return;
      case StepInHandKind.REPORT_UNCERTAIN:
        await this.#sendReport(task, { kind: ListingTaskReportKind.UNCERTAIN });
    }
  }

  async #followRefusal(
    search: Extract<WaitingSearch, { readonly isInHand: false }>,
    reading: OwnListingSearchReading,
  ): Promise<void> {
    const { searchStartedAt } = search;
    const step = decideDelayedListingSearchStep({
      searchStartedAt,
      now: this.#ports.clock.nowAfter(searchStartedAt),
      reading: searchReadingOf(reading),
    });
    if (step.kind === DelayedListingSearchStepKind.REPORT_LISTED) {
      await this.#sendReport(search.task, { kind: ListingTaskReportKind.LISTED, ...step.listing });
    } else if (step.kind === DelayedListingSearchStepKind.READ_AGAIN) {
      this.#wait(withDetails(search, reading), step.waitMilliseconds);
    }
  }

  #searchAnew({ listingDetailsRead, openSending, task }: Search): Promise<OwnListingSearchReading> {
    return this.#ownListingSearches.searchAnew(task, openSending, listingDetailsRead);
  }

  #wait(search: WaitingSearch, milliseconds: number): void {
    const { delayTimer, jobFailures, queuedJobs } = this.#ports;
    // Named by claim: after a sleep, the task may be claimed anew while an earlier search waits.
    const { claimId, platformAccountId } = search.task.claimedTask;
    const jobIdentity = `DELAYED_LISTING_SEARCH:${claimId}`;
    delayTimer.runAfter(milliseconds, () => {
      this.#searchByJobIdentity.set(jobIdentity, search);
      try {
        queuedJobs.addQueuedJobs([
          { platformAccountId, jobKind: JobKind.LISTING_TASKS, jobIdentity },
        ]);
      } catch (failure) {
        this.#searchByJobIdentity.delete(jobIdentity);
        jobFailures.reportUnexpectedJobFailure(failure);
      }
    });
  }
}

/** The next claim lists the product with its content of that moment. */
const SENT_LISTING_NOT_FOUND: ListingTaskReport = {
  kind: ListingTaskReportKind.RELEASED,
  release: {
    reason: ReleaseReason.TRANSIENT_FAILURE,
    lastFailure: {
      kind: ListingTaskFailureKind.TRANSIENT,
      errorNumber: JobErrorNumber.SENT_LISTING_NOT_FOUND.number,
      platformMessage: null,
    },
  },
};

function searchReadingOf(reading: OwnListingSearchReading): ListingSearchReading {
  return reading.kind === OwnListingSearchReadingKind.READ
    ? { isRead: true, ownListingSearch: reading.ownListingSearch }
    : {
        isRead: false,
        isListingDetailReadingRefused:
          reading.kind === OwnListingSearchReadingKind.LISTING_DETAIL_READING_REFUSED,
        isOutOfReach: reading.kind === OwnListingSearchReadingKind.OUT_OF_REACH,
      };
}

const withDetails = <Waiting extends Search>(
  search: Waiting,
  reading: OwnListingSearchReading,
): Waiting =>
  reading.kind === OwnListingSearchReadingKind.READ
    ? { ...search, listingDetailsRead: reading.listingDetailsRead }
    : search;
