import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { Turns } from '#shared/turns.ts';
import {
  type AppMetric,
  type CountedAppMetric,
  countAppMetric,
  jobFailureCountOf,
  mergeCountedAppMetrics,
} from './appMetric.ts';
import {
  appMetricOfAppEventsLeftOut,
  appMetricOfStoredAppSessionNotInShape,
  appMetricOfStoredOutboxPartNotInShape,
} from './appMetricBuilders.ts';
import {
  APP_METRICS_OUTBOX_STORAGE_NAME,
  type AppMetricsAggregate,
  type AppMetricsOutbox,
  AppMetricsSendingOutcome,
  applyAppMetricsSendingOutcome,
  closeAppMetricsAggregate,
  intervalJobRunOutcomeOfAppMetricsSending,
  readAppMetricsOutbox,
} from './appMetricsOutbox.ts';
import type { AppSessionTracking } from './appSessionTracking.ts';

export type AppMetricsSendingPorts = Pick<JobPorts, 'clock'> & {
  readonly deviceStorage: Pick<DeviceStorage, 'readStoredValue' | 'writeStoredValue'>;
  readonly appMetricsServer: {
    readonly sendAppMetricsAggregate: (
      aggregate: AppMetricsAggregate,
    ) => Promise<AppMetricsSendingOutcome>;
  };
  /** Logs failures without counting them: a failure of the counting would bring the next one. */
  readonly jobFailures: JobPorts['jobFailures'];
  /** Only the executor's window has one. */
  readonly appSessionTracking?: Pick<
    AppSessionTracking,
    | 'readPreviousAppSession'
    | 'markAppSessionInProgress'
    | 'takeAppSessionForAggregate'
    | 'confirmTakenAppSession'
    | 'returnUntakenAppSession'
  >;
  readonly outboxStorageName?: string;
};

/** Counts in memory, keeps in the device's storage, sends now and then. No operation ever fails. */
export class AppMetricsSending {
  readonly #ports: AppMetricsSendingPorts;
  readonly #storageName: string;
  #counted: readonly CountedAppMetric[] = [];
  #aggregatedFrom: Date;
  /** Each turn reads the outbox, changes it and writes it: two at once would lose an aggregate. */
  readonly #outboxTurns = new Turns();
  #sendingRound: Promise<IntervalJobRunOutcome> | null = null;
  #appSessionBeginning: Promise<void> | null = null;

  constructor(ports: AppMetricsSendingPorts) {
    this.#ports = ports;
    this.#storageName = ports.outboxStorageName ?? APP_METRICS_OUTBOX_STORAGE_NAME;
    this.#aggregatedFrom = ports.clock.now();
  }

  countAppMetric(metric: AppMetric): void {
    try {
      this.#counted = countAppMetric(this.#counted, metric);
    } catch (failure) {
      this.#report(failure);
    }
  }

  sendCountedAppMetrics(): Promise<IntervalJobRunOutcome> {
    this.#sendingRound ??= this.#send().finally(() => {
      this.#sendingRound = null;
    });
    return this.#sendingRound;
  }

  /** Called when the window ends: what was counted is stored, and the next start sends it. */
  async keepCountedAppMetrics(): Promise<void> {
    try {
      await this.#outboxTurns.take(() => this.#close(true));
    } catch (failure) {
      this.#report(failure);
    }
  }

  beginAppSession(): Promise<void> {
    this.#appSessionBeginning ??= this.#beginAppSession();
    return this.#appSessionBeginning;
  }

  async #beginAppSession(): Promise<void> {
    const { appSessionTracking } = this.#ports;
    if (!appSessionTracking) return;
    try {
      await this.#outboxTurns.take(async () => {
        const previous = await appSessionTracking.readPreviousAppSession();
        if (previous.isNotInShape) this.countAppMetric(appMetricOfStoredAppSessionNotInShape());
        const crashed = previous.crashedAppSession;
        if (!crashed) return;
        const at = new Date(crashed.ending?.endedAt ?? crashed.start.startedAt);
        const period = { aggregatedFrom: at, aggregatedUntil: at };
        await this.#write(closeAppMetricsAggregate(await this.#read(), [], period, crashed));
      });
      await appSessionTracking.markAppSessionInProgress();
    } catch (failure) {
      this.#report(failure);
    }
  }

  async #send(): Promise<IntervalJobRunOutcome> {
    try {
      const { aggregates } = await this.#outboxTurns.take(() => this.#close(false));
      const outcomes: AppMetricsSendingOutcome[] = [];
      for (const aggregate of aggregates) {
        const outcome = await this.#ports.appMetricsServer.sendAppMetricsAggregate(aggregate);
        outcomes.push(outcome);
        if (outcome === AppMetricsSendingOutcome.FAILED) break;
        await this.#outboxTurns.take(async () =>
          this.#write(applyAppMetricsSendingOutcome(await this.#read(), aggregate, outcome)),
        );
      }
      return intervalJobRunOutcomeOfAppMetricsSending(outcomes);
    } catch (failure) {
      this.#report(failure);
      return IntervalJobRunOutcome.FAILED;
    }
  }

  /** Moves what was counted into the outbox; when that can't be written, it stays counted. */
  async #close(isEnding: boolean): Promise<AppMetricsOutbox> {
    const outbox = await this.#read();
    const aggregatedUntil = this.#ports.clock.now();
    const tracking = this.#appSessionBeginning ? this.#ports.appSessionTracking : undefined;
    const taken = tracking?.takeAppSessionForAggregate(jobFailureCountOf(this.#counted), isEnding);
    const closedMetrics = taken?.leftOutAppEventCount
      ? countAppMetric(this.#counted, appMetricOfAppEventsLeftOut(), taken.leftOutAppEventCount)
      : this.#counted;
    const period = { aggregatedFrom: this.#aggregatedFrom, aggregatedUntil };
    const closed = closeAppMetricsAggregate(outbox, closedMetrics, period, taken?.appSession);
    if (closed === outbox) {
      if (taken) tracking?.returnUntakenAppSession(taken);
      return outbox;
    }
    this.#counted = [];
    let isWritten = false;
    try {
      isWritten = await this.#write(closed);
    } finally {
      if (isWritten) {
        this.#aggregatedFrom = aggregatedUntil;
        if (taken) tracking?.confirmTakenAppSession(taken);
      } else {
        this.#counted = mergeCountedAppMetrics(closedMetrics, this.#counted);
        if (taken) tracking?.returnUntakenAppSession(taken);
      }
    }
    return isWritten ? closed : outbox;
  }

  async #read(): Promise<AppMetricsOutbox> {
    const { notInShapePartCount, outbox } = readAppMetricsOutbox(
      await this.#ports.deviceStorage.readStoredValue(this.#storageName),
    );
    if (notInShapePartCount > 0) {
      const metric = appMetricOfStoredOutboxPartNotInShape();
      this.#counted = countAppMetric(this.#counted, metric, notInShapePartCount);
    }
    return outbox;
  }

  async #write(outbox: AppMetricsOutbox): Promise<boolean> {
    const outcome = await this.#ports.deviceStorage.writeStoredValue(this.#storageName, outbox);
    return outcome === DeviceStorageWriteOutcome.WRITTEN;
  }

  #report(failure: unknown): void {
    this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
  }
}
