import type {
  BundleRequest,
  InboxListKind,
  InboxListPageReadingPort,
  InboxReadingPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError, SelvioError } from '#shared/errors/numberedError.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import {
  type AnnouncedBundleRequest,
  bundleRequestsToRead,
  decideInboxReadReport,
  InboxListPageStepKind,
  type InboxListReading,
  type InboxReadOutcome,
  InboxReadOutcomeKind,
  type InboxReadPosition,
  type InboxReadReportAnswer,
  InboxReadReportAnswerKind,
  inboxListsToRead,
  inboxReadOutcomeOf,
  isBundleRequestReadAgain,
  nextInboxListPageStep,
  PAGE_POSITION_REPEATED_OUTCOME,
  startInboxListReading,
} from './inboxListReadingPolicy.ts';

export type InboxReadServer = {
  readonly readInboxReadPositions: (
    platformAccountId: string,
  ) => Promise<
    | { readonly isRead: true; readonly readPositions: readonly InboxReadPosition[] }
    | { readonly isRead: false }
  >;
  readonly reportInboxRead: (inboxRead: {
    readonly platformAccountId: string;
    readonly bundleRequests: readonly BundleRequest[];
    readonly readPositions: readonly InboxReadPosition[];
  }) => Promise<InboxReadReportAnswer>;
};

type InboxReadingPorts = Pick<
  JobPorts,
  'accounts' | 'jobFailures' | 'loginEvidence' | 'platformAdapters'
> & {
  readonly clock: Pick<JobClock, 'serverNow'>;
  readonly inboxReadServer: InboxReadServer;
  readonly inboxListDeclarations: {
    readonly inboxListKindsToReadOf: (platformCode: string) => readonly InboxListKind[];
  };
};

type Reading<Value> =
  | { readonly isRead: true; readonly read: Value }
  | { readonly isRead: false; readonly outcome: InboxReadOutcome };

/**
 * Finds buyers' bundle requests. A run that fails moves no position, so none is passed over but those that
 * can't be read any more.
 */
export class InboxBundleRequestReading {
  readonly #ports: InboxReadingPorts;
  /** Requests that are not read again. One from the second of a read position is listed each time. */
  readonly #settledRequestIds = new Set<string>();

  constructor(ports: InboxReadingPorts) {
    this.#ports = ports;
  }

  async readInboxOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<InboxReadOutcome> {
    const { inboxListDeclarations, inboxReadServer } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'InboxBundleRequestReading',
    );
    const { inboxReading } = adapter;
    const declaredKinds = inboxListDeclarations.inboxListKindsToReadOf(platformCode);
    const readableKinds = declaredKinds.filter((kind) => inboxReading?.listPageReadings[kind]);
    if (!inboxReading || readableKinds.length === 0) {
      return inboxReadOutcomeOf(InboxReadOutcomeKind.NO_LIST_TO_READ);
    }
    const positions = await inboxReadServer.readInboxReadPositions(platformAccountId);
    if (!positions.isRead) {
      return {
        kind: InboxReadOutcomeKind.READ_POSITIONS_NOT_DELIVERED,
        errorNumber: InboxErrorNumber.INBOX_READ_POSITIONS_NOT_DELIVERED.number,
      };
    }
    const listReadings: InboxListReading[] = [];
    for (const listToRead of inboxListsToRead(
      declaredKinds,
      readableKinds,
      positions.readPositions,
    )) {
      const pageReading = inboxReading.listPageReadings[listToRead.listKind];
      if (!pageReading) continue;
      const start = startInboxListReading(listToRead);
      const list = await this.#readList(platformCode, pageReading, start);
      if (!list.isRead) return list.outcome;
      listReadings.push(list.read);
    }
    const requests = await this.#readBundleRequests(
      platformCode,
      inboxReading,
      bundleRequestsToRead(listReadings).filter(
        ({ externalBundleRequestId }) => !this.#settledRequestIds.has(externalBundleRequestId),
      ),
    );
    return requests.isRead
      ? this.#report(platformAccountId, listReadings, requests.read)
      : requests.outcome;
  }

  async #readList(
    platformCode: string,
    pageReading: InboxListPageReadingPort,
    start: InboxListReading,
  ): Promise<Reading<InboxListReading>> {
    let listReading = start;
    let pagePosition: string | null = null;
    for (;;) {
      const page = await pageReading.readInboxListPage(pagePosition);
      if (!page.isSucceeded) {
        return this.#notRead(InboxReadOutcomeKind.LIST_PAGE_NOT_READ, platformCode, page.triage);
      }
      const step = nextInboxListPageStep(listReading, page.succeededValue);
      switch (step.kind) {
        case InboxListPageStepKind.READ_TO_POSITION:
          return { isRead: true, read: step.listReading };
        case InboxListPageStepKind.PAGE_POSITION_REPEATED:
          return { isRead: false, outcome: PAGE_POSITION_REPEATED_OUTCOME };
        case InboxListPageStepKind.READ_NEXT_PAGE:
          listReading = step.listReading;
          pagePosition = step.nextPagePosition;
      }
    }
  }

  async #readBundleRequests(
    platformCode: string,
    { bundleRequestReading }: InboxReadingPort,
    announcedRequests: readonly AnnouncedBundleRequest[],
  ): Promise<Reading<readonly BundleRequest[]>> {
    const { clock, jobFailures } = this.#ports;
    const bundleRequests: BundleRequest[] = [];
    for (const { arrivedAt, externalBundleRequestId } of announcedRequests) {
      if (!bundleRequestReading) {
        throw new CallerMistakeError(InboxErrorNumber.BUNDLE_REQUEST_READING_ABSENT, {
          platformCode,
          externalBundleRequestId,
        });
      }
      const outcome = await bundleRequestReading.readBundleRequest(externalBundleRequestId);
      if (outcome.isSucceeded) {
        bundleRequests.push(outcome.succeededValue);
        continue;
      }
      const { triage } = outcome;
      if (isBundleRequestReadAgain(triage, arrivedAt, clock.serverNow())) {
        const kind = InboxReadOutcomeKind.BUNDLE_REQUEST_NOT_READ;
        return this.#notRead(kind, platformCode, triage);
      }
      this.#settledRequestIds.add(externalBundleRequestId);
      jobFailures.reportUnexpectedJobFailure(
        new SelvioError(InboxErrorNumber.BUNDLE_REQUEST_LEFT_OUT, {
          platformCode,
          externalBundleRequestId,
          causeErrorNumber: triage.errorNumber,
        }),
      );
    }
    return { isRead: true, read: bundleRequests };
  }

  #notRead(
    kind: InboxReadOutcomeKind.LIST_PAGE_NOT_READ | InboxReadOutcomeKind.BUNDLE_REQUEST_NOT_READ,
    platformCode: string,
    triage: PlatformTriage,
  ): Extract<Reading<never>, { readonly isRead: false }> {
    const { loginEvidence } = this.#ports;
    const { READING } = LoginEvidenceProcessing;
    reportAuthenticationEvidence(loginEvidence, platformCode, triage, READING);
    return { isRead: false, outcome: { kind, errorNumber: triage.errorNumber } };
  }

  async #report(
    platformAccountId: string,
    listReadings: readonly InboxListReading[],
    bundleRequests: readonly BundleRequest[],
  ): Promise<InboxReadOutcome> {
    const { clock, inboxReadServer } = this.#ports;
    const decision = decideInboxReadReport(listReadings, bundleRequests.length, clock.serverNow());
    if (!decision.shouldReport) return inboxReadOutcomeOf(InboxReadOutcomeKind.NOTHING_NEW);
    const { readPositions } = decision;
    const answer = await inboxReadServer.reportInboxRead({
      platformAccountId,
      bundleRequests,
      readPositions,
    });
    switch (answer.kind) {
      case InboxReadReportAnswerKind.ACCEPTED:
        for (const { externalBundleRequestId } of bundleRequests) {
          this.#settledRequestIds.add(externalBundleRequestId);
        }
        return inboxReadOutcomeOf(InboxReadOutcomeKind.REPORTED);
      case InboxReadReportAnswerKind.REFUSED:
        return { kind: InboxReadOutcomeKind.REPORT_REFUSED, errorNumber: answer.errorNumber };
      case InboxReadReportAnswerKind.NOT_DELIVERED:
        return {
          kind: InboxReadOutcomeKind.REPORT_NOT_DELIVERED,
          errorNumber: InboxErrorNumber.INBOX_READ_REPORT_NOT_DELIVERED.number,
        };
    }
  }
}
