import type { BundleAcceptPort } from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  keepClaimedTask,
  type LeaseKeepingPorts,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { takeClaim } from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import type {
  PerhapsDoneTaskReading,
  PerhapsDoneTasks,
} from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { OperatingDeviceTakeover } from '../claimedTasks/operatingDeviceTakeover.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  isLeaseLongEnoughToWait,
  type TaskClaimAnswer,
  type TaskReportAnswer,
} from '../shared/claimedTaskPolicy.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import { type AcceptedBundleSearchPorts, findAcceptedBundle } from './acceptedBundleSearch.ts';
import { BundleAcceptJobErrorNumber } from './bundleAcceptErrorNumber.ts';
import {
  BundleAcceptReleaseReason,
  type BundleAcceptReport,
  BundleAcceptResultKind,
  type ClaimedBundleAccept,
  decideBundleAcceptReport,
  isUnansweredAcceptGivenUp,
  reportWhenAcceptNotNoted,
  reportWhenBundleAcceptPortAbsent,
  reportWhenLoggedOutBeforeAccepting,
} from './bundleAcceptPolicy.ts';

export type BundleAcceptTaskServer = LeaseKeepingPorts['taskServer'] & {
  /** Gives one task at most. */
  readonly claimBundleAcceptTask: (
    platformAccountId: string,
  ) => Promise<TaskClaimAnswer<ClaimedBundleAccept>>;
  readonly reportBundleAcceptResult: (
    claimedTask: ClaimedTask,
    report: BundleAcceptReport,
  ) => Promise<TaskReportAnswer>;
};

type BundleAcceptSendingPorts = Pick<
  JobPorts,
  'accounts' | 'claimRefusals' | 'jobFailures' | 'loginEvidence' | 'newWork' | 'platformAdapters'
> &
  AcceptedBundleSearchPorts & {
    readonly clock: JobClock;
    readonly bundleAcceptTaskServer: BundleAcceptTaskServer;
    readonly operatingDeviceTakeover: Pick<OperatingDeviceTakeover, 'readTakeoverTime'>;
    readonly perhapsDoneTasks: PerhapsDoneTasks;
  };

type AcceptToSend = ClaimedBundleAccept & {
  readonly platformCode: string;
  readonly bundleAccept: BundleAcceptPort;
};

/** Accepts a buyer's request to buy several listings as one. */
export class BundleAcceptSending {
  readonly #ports: BundleAcceptSendingPorts;

  constructor(ports: BundleAcceptSendingPorts) {
    this.#ports = ports;
  }

  async sendBundleAcceptOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<void> {
    const { bundleAcceptTaskServer, jobFailures } = this.#ports;
    const claim = takeClaim(
      this.#ports,
      { platformAccountId, jobKind: JobKind.BUNDLE_ACCEPT },
      await bundleAcceptTaskServer.claimBundleAcceptTask(platformAccountId),
    );
    const claimed = claim?.claimedTasks[0];
    if (!claimed) return;
    try {
      await this.#carryOut(claimed);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  async #carryOut({ bundleAcceptToSend, claimedTask }: ClaimedBundleAccept): Promise<void> {
    const {
      accounts,
      bundleAcceptTaskServer,
      clock,
      jobFailures,
      operatingDeviceTakeover,
      perhapsDoneTasks,
    } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      claimedTask.platformAccountId,
      'BundleAcceptSending',
    );
    const { bundleAccept } = adapter;
    if (!bundleAccept) {
      jobFailures.reportUnexpectedJobFailure(
        new CallerMistakeError(BundleAcceptJobErrorNumber.BUNDLE_ACCEPT_PORT_ABSENT, {
          platformCode,
          bundleRequestId: claimedTask.taskId,
        }),
      );
      const report = reportWhenBundleAcceptPortAbsent();
      await bundleAcceptTaskServer.reportBundleAcceptResult(claimedTask, report);
      return;
    }

    const note = await perhapsDoneTasks.readPerhapsDoneTask(claimedTask);
    // What another main PC has sent is noted on that PC alone.
    const tookOverAt = await operatingDeviceTakeover.readTakeoverTime(clock);
    const kept = await keepClaimedTask(
      { accounts, clock, taskServer: bundleAcceptTaskServer },
      claimedTask,
    );
    const isGivenBack = kept.action === ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT;
    if (kept.action !== ClaimedTaskAction.KEEP && !isGivenBack) return;
    const accept = {
      claimedTask: kept.claimedTask,
      bundleAcceptToSend,
      platformCode,
      bundleAccept,
    };
    const report = isGivenBack
      ? reportWhenLoggedOutBeforeAccepting()
      : await this.#sendAccept(accept);
    const isPerhapsAccepted =
      report.kind === BundleAcceptResultKind.UNCERTAIN ||
      !note.isRead ||
      note.perhapsDoneTask !== null ||
      tookOverAt !== null;
    const reportNow =
      isPerhapsAccepted && report.kind !== BundleAcceptResultKind.ACCEPTED
        ? await this.#reportAfterUnansweredAccept(accept, report, note)
        : report;
    if (reportNow) await this.#settle(kept.claimedTask, reportNow);
  }

  /** A refusal, too, may only mean that the earlier accept went through. Null while that stays open. */
  async #reportAfterUnansweredAccept(
    { bundleAcceptToSend, claimedTask, platformCode }: AcceptToSend,
    report: BundleAcceptReport,
    note: PerhapsDoneTaskReading,
  ): Promise<BundleAcceptReport | null> {
    const isLoggedOut =
      report.kind === BundleAcceptResultKind.RELEASED &&
      report.reason === BundleAcceptReleaseReason.LOGGED_OUT;
    if (isLoggedOut) return null;
    const { clock } = this.#ports;
    const { platformAccountId } = claimedTask;
    const firstSentAt =
      (note.isRead && note.perhapsDoneTask?.claimedAt) || claimedTask.leaseRequestSentAt;
    const now = clock.nowAfter(firstSentAt);
    const passed = Math.max(now.getTime(), clock.now().getTime()) - firstSentAt.getTime();
    const acceptedBundleListing = await findAcceptedBundle(this.#ports, platformCode, {
      agreed: bundleAcceptToSend,
      platformAccountId,
      sentSince: new Date(clock.serverNow().getTime() - passed),
    });
    if (acceptedBundleListing) {
      return { kind: BundleAcceptResultKind.ACCEPTED, acceptedBundleListing };
    }
    return !note.isRead || isUnansweredAcceptGivenUp(firstSentAt, now)
      ? { kind: BundleAcceptResultKind.UNCERTAIN }
      : null;
  }

  /** The marketplace takes an accept once, however often it is sent: its token stays the same. */
  async #sendAccept({
    bundleAccept,
    bundleAcceptToSend,
    claimedTask,
    platformCode,
  }: AcceptToSend): Promise<BundleAcceptReport> {
    const { clock, loginEvidence, perhapsDoneTasks } = this.#ports;
    const noted = await perhapsDoneTasks.keepPerhapsDoneTask(claimedTask, {
      claimedAt: claimedTask.leaseRequestSentAt,
      sentAt: clock.now(),
    });
    if (!noted.isKept) return reportWhenAcceptNotNoted();
    const outcome = await bundleAccept.acceptBundleRequest(
      bundleAcceptToSend,
      // The PC may have slept meanwhile, and the pieces may be sold.
      async () => isLeaseLongEnoughToWait(clock.now(), claimedTask, 0),
    );
    if (outcome.isSucceeded) {
      reportWritingSucceededEvidence(loginEvidence, platformCode);
    } else {
      const { WRITING } = LoginEvidenceProcessing;
      reportAuthenticationEvidence(loginEvidence, platformCode, outcome.triage, WRITING);
    }
    return decideBundleAcceptReport(outcome);
  }

  /**
   * The note of an accept that surely failed is removed before the report. If the report gets lost, the next
   * claim then knows that nothing was accepted.
   */
  async #settle(claimedTask: ClaimedTask, report: BundleAcceptReport): Promise<void> {
    const { bundleAcceptTaskServer, newWork, perhapsDoneTasks } = this.#ports;
    const isSurelyNotAccepted =
      report.kind === BundleAcceptResultKind.RELEASED ||
      report.kind === BundleAcceptResultKind.FAILED;
    if (isSurelyNotAccepted) await perhapsDoneTasks.removePerhapsDoneTask(claimedTask);
    const answer = await bundleAcceptTaskServer.reportBundleAcceptResult(claimedTask, report);
    if (report.kind === BundleAcceptResultKind.ACCEPTED && answer.isDelivered) {
      // The other marketplaces still sell the bundle's pieces one by one.
      newWork.receiveNewWork();
      await perhapsDoneTasks.removePerhapsDoneTask(claimedTask);
    }
  }
}
