import type {
  ImportDetail,
  ImportDetailReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  keepClaimedTask,
  type LeaseKeepingPorts,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import {
  type ClaimingJob,
  carryOutEach,
  takeClaim,
} from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { ImageBytesReader } from '#executor/jobs/productImages/productImageFetching.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { isMarketplacePhotoUrl } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  ClaimedTaskEnding,
  claimLimitedRunEndingOf,
  type TaskClaimAnswer,
  type TaskReportAnswer,
  type TaskSendingRunEnding,
} from '../shared/claimedTaskPolicy.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ReadingsInVain } from '../shared/readingsInVain.ts';
import {
  type ClaimedImportRequest,
  endingOfReportedImport,
  failureReportOfDetailReading,
  IMAGE_NOT_READ_REPORT,
  type ImportDetailsReport,
  ImportDetailsReportKind,
  type ImportedImage,
  LEASE_LOST_BEFORE_IMAGE_READING_REPORT,
  planImportedImageReading,
} from './importDetailsPolicy.ts';
import { ImportJobErrorNumber } from './importJobErrorNumber.ts';

export type ImportRequestServer = LeaseKeepingPorts['taskServer'] & {
  readonly claimImportRequests: (
    platformAccountId: string,
  ) => Promise<TaskClaimAnswer<ClaimedImportRequest>>;
  readonly reportImportDetails: (
    claimedTask: ClaimedTask,
    report: ImportDetailsReport,
  ) => Promise<TaskReportAnswer>;
};

type ImportDetailsFetchPorts = Pick<
  JobPorts,
  | 'accounts'
  | 'claimRefusals'
  | 'clock'
  | 'jobFailures'
  | 'loginEvidence'
  | 'platformAdapters'
  | 'platformAnswers'
> & {
  readonly importRequestServer: ImportRequestServer;
  readonly importedImageBytes: ImageBytesReader;
};

type DetailReading = {
  readonly platformCode: string;
  readonly readImportDetail: ImportDetailReadingPort['readImportDetail'];
};

const CLAIM_LIMIT = 10;

/** Reads the marketplace's listings from which the server makes products. */
export class ImportDetailsFetchRun {
  readonly #ports: ImportDetailsFetchPorts;
  readonly #readingsInVain: ReadingsInVain;

  constructor(ports: ImportDetailsFetchPorts) {
    this.#ports = ports;
    this.#readingsInVain = new ReadingsInVain(ports);
  }

  async fetchImportDetailsOf(job: ClaimingJob): Promise<TaskSendingRunEnding> {
    const { importRequestServer } = this.#ports;
    // Looked up first: without a way to read listings, no import request must be claimed.
    const detailReading = this.#detailReadingOf(job.platformAccountId);
    const answer = await importRequestServer.claimImportRequests(job.platformAccountId);
    const importRequests = takeClaim(this.#ports, job, answer)?.claimedTasks ?? [];
    const endings = await carryOutEach(this.#ports, importRequests, (importRequest) =>
      this.#fetch(importRequest, detailReading),
    );
    return claimLimitedRunEndingOf(endings, CLAIM_LIMIT);
  }

  #detailReadingOf(platformAccountId: string): DetailReading {
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'ImportDetailsFetchRun',
    );
    const { importDetailReading } = adapter;
    if (!importDetailReading) {
      throw new CallerMistakeError(ImportJobErrorNumber.IMPORT_DETAIL_READING_ABSENT, {
        platformCode,
        platformAccountId,
      });
    }
    const readImportDetail: DetailReading['readImportDetail'] = (listing) =>
      importDetailReading.readImportDetail(listing);
    return { platformCode, readImportDetail };
  }

  async #fetch(
    { claimedTask, listingToRead }: ClaimedImportRequest,
    { platformCode, readImportDetail }: DetailReading,
  ): Promise<ClaimedTaskEnding> {
    const kept = await this.#keep(claimedTask);
    switch (kept.action) {
      case ClaimedTaskAction.KEEP:
        break;
      case ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT:
        return this.#report(kept.claimedTask, { kind: ImportDetailsReportKind.UNAUTHENTICATED });
      default:
        return ClaimedTaskEnding.NOT_DONE;
    }
    const calledTask = { ...kept.claimedTask, hasCalledPlatform: true };
    const outcome = await readImportDetail(listingToRead);
    if (!outcome.isSucceeded) {
      const { clock, loginEvidence } = this.#ports;
      const { triage } = outcome;
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(loginEvidence, platformCode, triage, processing);
      const reading = { platformCode, taskId: claimedTask.taskId, triage };
      return this.#readingsInVain.isCounted(reading, clock.now())
        ? this.#report(calledTask, failureReportOfDetailReading(triage))
        : ClaimedTaskEnding.NOT_DONE;
    }
    return this.#reportDetail(calledTask, outcome.succeededValue);
  }

  async #reportDetail(task: ClaimedTask, detail: ImportDetail): Promise<ClaimedTaskEnding> {
    if (!('listingDetails' in detail)) {
      const { listingState } = detail;
      return this.#report(task, { kind: ImportDetailsReportKind.SOLD_OR_ENDED, listingState });
    }
    const plan = planImportedImageReading(detail.listingDetails);
    if (!plan.isReadyToReadImages) return this.#report(task, plan.failureReport);
    const kept = await this.#keep(task);
    if (kept.action !== ClaimedTaskAction.KEEP) {
      return this.#report(kept.claimedTask, LEASE_LOST_BEFORE_IMAGE_READING_REPORT);
    }
    const images = await this.#readImages(plan.imageUrlsToRead);
    return this.#report(
      kept.claimedTask,
      images ? { ...detail, kind: ImportDetailsReportKind.DETAILS, images } : IMAGE_NOT_READ_REPORT,
    );
  }

  /** All of them or, after the first that fails, none. */
  async #readImages(imageUrls: readonly string[]): Promise<readonly ImportedImage[] | null> {
    const images: ImportedImage[] = [];
    for (const imageUrl of imageUrls) {
      if (!isMarketplacePhotoUrl(imageUrl)) return null;
      const image = await this.#ports.importedImageBytes.readImageBytes(imageUrl);
      if (!image.isRead) return null;
      const { contentType, fileBytes } = image;
      images.push({ fileBytes, contentType });
    }
    return images;
  }

  #keep(claimedTask: ClaimedTask): ReturnType<typeof keepClaimedTask> {
    const { accounts, clock, importRequestServer } = this.#ports;
    return keepClaimedTask({ accounts, clock, taskServer: importRequestServer }, claimedTask);
  }

  async #report(task: ClaimedTask, report: ImportDetailsReport): Promise<ClaimedTaskEnding> {
    const answer = await this.#ports.importRequestServer.reportImportDetails(task, report);
    return endingOfReportedImport(report, answer.isDelivered && !answer.isSkipped);
  }
}
