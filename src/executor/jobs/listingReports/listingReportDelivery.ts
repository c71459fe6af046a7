import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { Turns } from '#shared/turns.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import type { JobPorts } from '../ports/jobPorts.ts';
import {
  addListingSuccessReport,
  applyReportResponse,
  decideReportResponseHandling,
  type ListingReportOutbox,
  type ListingReportOutboxChange,
  type ListingSuccessReport,
  ReportResponseHandling,
  requireListingSuccessReportShape,
  type ServerReportResponse,
  ServerReportResponseKind,
  type UndeliveredListingReport,
} from './listingReportOutboxPolicy.ts';
import { readListingReportOutbox, type UnreadableStoredPart } from './storedListingReportOutbox.ts';

export const LISTING_REPORT_OUTBOX_STORAGE_NAME = 'listingReportOutbox.v1';

export type ListingReportServer = {
  readonly sendListingSuccessReport: (
    report: ListingSuccessReport,
  ) => Promise<ServerReportResponse>;
};

export type ListingReportDeliveryPorts = {
  readonly deviceStorage: DeviceStorage;
  readonly listingReportServer: ListingReportServer;
  /** Notes of requests that may have listed something. */
  readonly sendingNotes: { readonly forgetSending: (listingTaskId: string) => Promise<unknown> };
  readonly reportLosses: {
    readonly logUndeliveredReport: (report: UndeliveredListingReport) => void;
    readonly logUnreadableStoredPart: (part: UnreadableStoredPart) => void;
  };
  readonly jobFailures: JobPorts['jobFailures'];
};

export type QueuedReportsReading =
  | {
      readonly isRead: true;
      readonly queuedReports: readonly ListingSuccessReport[];
      /** Reports that the server took lately: what was read from it may be older. */
      readonly takenReports: readonly ListingSuccessReport[];
    }
  | { readonly isRead: false };

const TAKEN_REPORTS_KEPT = 100;

/** A created listing is noted here before it is told, and until the server has taken it. */
export class ListingReportDelivery {
  readonly #ports: ListingReportDeliveryPorts;
  readonly #turns = new Turns();
  #resendRound: Promise<void> | null = null;
  #takenReports: readonly ListingSuccessReport[] = [];

  constructor(ports: ListingReportDeliveryPorts) {
    this.#ports = ports;
  }

  async queueAndSendReport(report: ListingSuccessReport): Promise<ReportResponseHandling> {
    requireListingSuccessReportShape(report);
    return this.#send(await this.#queue(report));
  }

  /** A call during a round joins it. */
  resendQueuedReports(): Promise<void> {
    this.#resendRound ??= this.#resend().finally(() => {
      this.#resendRound = null;
    });
    return this.#resendRound;
  }

  /** Not read while a stored part is out of shape: nobody knows which listing it tells of. */
  readQueuedReports(): Promise<QueuedReportsReading> {
    return this.#turns
      .take<QueuedReportsReading>(async () => {
        const { outbox, unreadableStoredParts } = await this.#read();
        return unreadableStoredParts.length > 0
          ? { isRead: false }
          : { isRead: true, queuedReports: outbox.reports, takenReports: this.#takenReports };
      })
      .catch((failure: unknown) => {
        this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
        return { isRead: false };
      });
  }

  async #queue(report: ListingSuccessReport): Promise<ListingSuccessReport> {
    let reportToSend = report;
    const isWritten = await this.#change((outbox) => {
      const change = addListingSuccessReport(outbox, report);
      reportToSend = change.reportToSend;
      return change;
    });
    if (!isWritten) {
      this.#ports.reportLosses.logUndeliveredReport({
        errorNumber: JobErrorNumber.OUTBOX_NOT_WRITTEN_TO_DEVICE_STORAGE.number,
        report,
        httpStatus: null,
      });
    }
    return reportToSend;
  }

  async #send(report: ListingSuccessReport): Promise<ReportResponseHandling> {
    const { jobFailures, listingReportServer, sendingNotes } = this.#ports;
    const response = await listingReportServer
      .sendListingSuccessReport(report)
      .catch((failure: unknown): ServerReportResponse => {
        jobFailures.reportUnexpectedJobFailure(failure);
        return { kind: ServerReportResponseKind.NOT_REACHED };
      });
    const handling = decideReportResponseHandling(response);
    const isTaken = handling === ReportResponseHandling.REMOVE_AS_ACCEPTED;
    if (isTaken) this.#takenReports = [...this.#takenReports, report].slice(-TAKEN_REPORTS_KEPT);
    await this.#change((outbox) => applyReportResponse(outbox, report.claimId, response));
    const { listingTaskId } = report;
    if (isTaken && listingTaskId !== undefined) await sendingNotes.forgetSending(listingTaskId);
    return handling;
  }

  async #resend(): Promise<void> {
    // An empty change drops what is out of shape.
    let queued: readonly ListingSuccessReport[] = [];
    await this.#change((outbox) => {
      queued = outbox.reports;
      return { outbox, isChanged: false, undeliveredReports: [] };
    });
    for (const report of queued) {
      if ((await this.#send(report)) === ReportResponseHandling.KEEP_AND_STOP_ROUND) return;
    }
  }

  /** Gives whether the outbox on this PC is as changed. */
  #change(change: (outbox: ListingReportOutbox) => ListingReportOutboxChange): Promise<boolean> {
    const { deviceStorage, jobFailures, reportLosses } = this.#ports;
    return this.#turns
      .take(async () => {
        const { outbox, unreadableStoredParts } = await this.#read();
        for (const part of unreadableStoredParts) reportLosses.logUnreadableStoredPart(part);
        const changed = change(outbox);
        for (const report of changed.undeliveredReports) reportLosses.logUndeliveredReport(report);
        if (!changed.isChanged && unreadableStoredParts.length === 0) return true;
        const outcome = await deviceStorage.writeStoredValue(
          LISTING_REPORT_OUTBOX_STORAGE_NAME,
          changed.outbox,
        );
        return outcome === DeviceStorageWriteOutcome.WRITTEN;
      })
      .catch((failure: unknown) => {
        jobFailures.reportUnexpectedJobFailure(failure);
        return false;
      });
  }

  async #read() {
    return readListingReportOutbox(
      await this.#ports.deviceStorage.readStoredValue(LISTING_REPORT_OUTBOX_STORAGE_NAME),
    );
  }
}
