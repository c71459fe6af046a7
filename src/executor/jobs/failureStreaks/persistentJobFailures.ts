import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { PersistentJobFailureNoticeStartedError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { ListingReportServer } from '../listingReports/listingReportDelivery.ts';
import {
  type JobAttempt,
  jobAttemptOfListingReportResponse,
  jobFailureStreaksAfterAttempt,
  jobFailureStreaksOfLoggedInAccounts,
  NO_JOB_FAILURE_STREAKS,
  persistentJobFailureOf,
} from './jobFailureStreaks.ts';

export type PersistentJobFailuresPorts = Pick<JobPorts, 'clock'> & {
  readonly screenSending: {
    readonly sendPersistentJobFailureToScreen: (
      failure: { readonly errorNumber: string } | null,
    ) => void;
  };
};

/** Jobs try again by themselves, so the seller is only told of what keeps failing. */
export class PersistentJobFailures {
  readonly #ports: PersistentJobFailuresPorts;
  #streaks = NO_JOB_FAILURE_STREAKS;
  #isNoticeShown = false;
  #isMaintenanceAnnounced = false;

  constructor(ports: PersistentJobFailuresPorts) {
    this.#ports = ports;
  }

  /** Failures during a maintenance are nothing to ask the support about. */
  receiveMaintenanceAnnouncement(isAnnounced: unknown): void {
    if (typeof isAnnounced !== 'boolean') return;
    this.#isMaintenanceAnnounced = isAnnounced;
    if (isAnnounced) this.#streaks = NO_JOB_FAILURE_STREAKS;
  }

  countJobAttempt(attempt: JobAttempt): void {
    if (this.#isMaintenanceAnnounced) return;
    this.#streaks = jobFailureStreaksAfterAttempt(this.#streaks, attempt, this.#ports.clock.now());
  }

  reportPersistentJobFailure(
    loggedInAccountIds: readonly string[],
    jobFailures: JobPorts['jobFailures'],
  ): void {
    try {
      this.#streaks = jobFailureStreaksOfLoggedInAccounts(this.#streaks, loggedInAccountIds);
      const failure = persistentJobFailureOf(this.#streaks, this.#ports.clock.now());
      if (failure && !this.#isNoticeShown) {
        jobFailures.reportUnexpectedJobFailure(
          new PersistentJobFailureNoticeStartedError(
            JobErrorNumber.PERSISTENT_JOB_FAILURE_NOTICE_STARTED,
            failure,
          ),
        );
      }
      this.#isNoticeShown = failure !== null;
      this.#ports.screenSending.sendPersistentJobFailureToScreen(
        failure && { errorNumber: failure.errorNumber },
      );
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }
}

export function listingReportServerWatchingJobAttempts(
  listingReportServer: ListingReportServer,
  persistentJobFailures: Pick<PersistentJobFailures, 'countJobAttempt'>,
): ListingReportServer {
  return {
    async sendListingSuccessReport(report) {
      const response = await listingReportServer.sendListingSuccessReport(report);
      const attempt = jobAttemptOfListingReportResponse(response);
      if (attempt) persistentJobFailures.countJobAttempt(attempt);
      return response;
    },
  };
}
