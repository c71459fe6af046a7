import * as z from 'zod/mini';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import { count, fits, readableTimeText } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { AppMetricKind, type CountedAppMetric, endpointShapedAppMetric } from './appMetric.ts';
import { AppMetricsJobErrorNumber } from './appMetricsJobErrorNumber.ts';
import { type AppSessionPart, endpointShapedAppSession } from './appSessionShape.ts';

/** What was counted in one period. */
export type AppMetricsAggregate = {
  readonly aggregatedFrom: string;
  readonly aggregatedUntil: string;
  readonly countedMetrics: readonly CountedAppMetric[];
  readonly appSession?: AppSessionPart;
};

/** What waits on this PC until the server has taken it. */
export type AppMetricsOutbox = {
  /** Oldest first. */
  readonly aggregates: readonly AppMetricsAggregate[];
  /** Not told to the server yet. */
  readonly droppedAggregateCount: number;
};

export const EMPTY_APP_METRICS_OUTBOX: AppMetricsOutbox = {
  aggregates: [],
  droppedAggregateCount: 0,
};
export const APP_METRICS_OUTBOX_LIMIT = 24;
export const APP_METRICS_AGGREGATE_METRIC_LIMIT = 200;
export const APP_METRICS_OUTBOX_STORAGE_NAME = 'appMetricsOutbox.v1';

export enum AppMetricsSendingOutcome {
  SENT = 'SENT',
  /** The server doesn't want it, now or later. */
  DROPPED = 'DROPPED',
  FAILED = 'FAILED',
}

/** Gives the very same outbox when there is nothing to close. */
export function closeAppMetricsAggregate(
  outbox: AppMetricsOutbox,
  metrics: readonly CountedAppMetric[],
  period: { readonly aggregatedFrom: Date; readonly aggregatedUntil: Date },
  appSession?: AppSessionPart,
): AppMetricsOutbox {
  const { aggregates, droppedAggregateCount } = outbox;
  if (metrics.length === 0 && droppedAggregateCount === 0 && isEmptyAppSession(appSession)) {
    return outbox;
  }
  const until = period.aggregatedUntil.getTime();
  // The clock may have been set back meanwhile.
  const from = Math.min(period.aggregatedFrom.getTime(), until);
  const aggregate: AppMetricsAggregate = {
    aggregatedFrom: new Date(from).toISOString(),
    aggregatedUntil: new Date(until).toISOString(),
    countedMetrics: fittedMetrics(metrics, droppedAggregateCount),
    ...(appSession && { appSession }),
  };
  return {
    aggregates: [...aggregates, aggregate].slice(-APP_METRICS_OUTBOX_LIMIT),
    droppedAggregateCount: 0,
  };
}

export function readAppMetricsOutbox(storedValue: unknown): {
  readonly outbox: AppMetricsOutbox;
  readonly notInShapePartCount: number;
} {
  if (storedValue === undefined)
    return { outbox: EMPTY_APP_METRICS_OUTBOX, notInShapePartCount: 0 };
  if (!fits(storedOutbox, storedValue)) {
    return { outbox: EMPTY_APP_METRICS_OUTBOX, notInShapePartCount: 1 };
  }
  const aggregates = storedValue.aggregates.filter((aggregate) => fits(storedAggregate, aggregate));
  return {
    outbox: { aggregates, droppedAggregateCount: storedValue.droppedAggregateCount },
    notInShapePartCount: storedValue.aggregates.length - aggregates.length,
  };
}

export function applyAppMetricsSendingOutcome(
  outbox: AppMetricsOutbox,
  aggregate: AppMetricsAggregate,
  outcome: AppMetricsSendingOutcome,
): AppMetricsOutbox {
  if (outcome === AppMetricsSendingOutcome.FAILED) return outbox;
  const sentIdentity = identityOf(aggregate);
  return {
    aggregates: outbox.aggregates.filter((one) => identityOf(one) !== sentIdentity),
    droppedAggregateCount:
      outbox.droppedAggregateCount + (outcome === AppMetricsSendingOutcome.DROPPED ? 1 : 0),
  };
}

export function intervalJobRunOutcomeOfAppMetricsSending(
  outcomes: readonly AppMetricsSendingOutcome[],
): IntervalJobRunOutcome {
  return outcomes.includes(AppMetricsSendingOutcome.FAILED)
    ? IntervalJobRunOutcome.FAILED
    : IntervalJobRunOutcome.SUCCEEDED;
}

/** Metrics that the server wouldn't take are left out, and one more metric tells how many. */
function fittedMetrics(
  metrics: readonly CountedAppMetric[],
  droppedAggregateCount: number,
): readonly CountedAppMetric[] {
  const droppedEntries =
    droppedAggregateCount === 0
      ? []
      : [lossOf(AppMetricKind.AGGREGATES_DROPPED_BY_SERVER, null, droppedAggregateCount)];
  const sendable = metrics.filter((metric) => fits(endpointShapedAppMetric, metric));
  const limit = APP_METRICS_AGGREGATE_METRIC_LIMIT - droppedEntries.length;
  if (sendable.length === metrics.length && metrics.length <= limit) {
    return [...metrics, ...droppedEntries];
  }
  const kept = sendable.slice(0, limit - 1);
  const leftOut = lossOf(
    AppMetricKind.METRICS_LEFT_OUT_BEFORE_SENDING,
    AppMetricsJobErrorNumber.APP_METRICS_LEFT_OUT_BEFORE_SENDING.number,
    metrics.length - kept.length,
  );
  return [...kept, leftOut, ...droppedEntries];
}

function lossOf(
  metricKind: AppMetricKind,
  errorNumber: string | null,
  occurrenceCount: number,
): CountedAppMetric {
  return { metricKind, platformCode: null, outcomeKind: null, errorNumber, occurrenceCount };
}

function isEmptyAppSession(appSession: AppSessionPart | undefined): boolean {
  return (
    appSession === undefined ||
    (appSession.heartbeat === null &&
      appSession.ending === null &&
      appSession.appEvents.length === 0)
  );
}

function identityOf({ aggregatedFrom, aggregatedUntil, appSession }: AppMetricsAggregate): string {
  return JSON.stringify([
    aggregatedFrom,
    aggregatedUntil,
    appSession?.start.sessionId,
    appSession?.heartbeat?.sequenceNumber,
    appSession?.ending?.endKind,
  ]);
}

const storedOutbox = z.object({ aggregates: listOf(z.unknown()), droppedAggregateCount: count });

const storedAggregate = z
  .object({
    aggregatedFrom: readableTimeText,
    aggregatedUntil: readableTimeText,
    countedMetrics: z
      .array(endpointShapedAppMetric)
      .check(z.maxLength(APP_METRICS_AGGREGATE_METRIC_LIMIT)),
    appSession: z.optional(endpointShapedAppSession),
  })
  .check(
    z.refine(
      ({ aggregatedFrom, aggregatedUntil }) =>
        Date.parse(aggregatedFrom) <= Date.parse(aggregatedUntil),
    ),
  );
