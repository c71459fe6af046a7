import * as z from 'zod/mini';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { textMatching, wholeNumberBetween } from '#shared/relayedValues.ts';
import { AppMetricsJobErrorNumber } from './appMetricsJobErrorNumber.ts';

/** What is worth knowing of how Selvio fares on the sellers' PCs. */
export enum AppMetricKind {
  UNEXPECTED_JOB_FAILURE = 'UNEXPECTED_JOB_FAILURE',
  TASK_CLAIM_REFUSED = 'TASK_CLAIM_REFUSED',
  CATEGORY_INFERENCE_OUTCOME = 'CATEGORY_INFERENCE_OUTCOME',
  CATEGORY_INFERENCE_REGISTRATION_REFUSED = 'CATEGORY_INFERENCE_REGISTRATION_REFUSED',
  AGGREGATES_DROPPED_BY_SERVER = 'AGGREGATES_DROPPED_BY_SERVER',
  STORED_OUTBOX_PART_NOT_IN_SHAPE = 'STORED_OUTBOX_PART_NOT_IN_SHAPE',
  METRICS_LEFT_OUT_BEFORE_SENDING = 'METRICS_LEFT_OUT_BEFORE_SENDING',
  STORED_APP_SESSION_NOT_IN_SHAPE = 'STORED_APP_SESSION_NOT_IN_SHAPE',
  APP_EVENTS_LEFT_OUT_BEFORE_SENDING = 'APP_EVENTS_LEFT_OUT_BEFORE_SENDING',
  MAIN_WINDOW_FAILURE = 'MAIN_WINDOW_FAILURE',
  JOB_POPULATION_READING = 'JOB_POPULATION_READING',
  EXECUTOR_REQUEST_FAILURE = 'EXECUTOR_REQUEST_FAILURE',
  LOGIN_NOT_CONFIRMED = 'LOGIN_NOT_CONFIRMED',
  LOGIN_PAGE_SNAPSHOT = 'LOGIN_PAGE_SNAPSHOT',
  LISTED_DRAFTS_NOT_ASSURED_WHOLE = 'LISTED_DRAFTS_NOT_ASSURED_WHOLE',
}

/** The four fields together say what is counted. */
export type AppMetric = {
  readonly metricKind: AppMetricKind;
  readonly platformCode: string | null;
  readonly outcomeKind: string | null;
  readonly errorNumber: string | null;
};

export type CountedAppMetric = AppMetric & { readonly occurrenceCount: number };

export const OUTCOME_KIND_MAX_LENGTH = 32;
const ERROR_NUMBER_MAX_LENGTH = 32;
const OCCURRENCE_COUNT_MAX = 1_000_000;

export const platformCodeText = textMatching(/^[A-Z][A-Z0-9_]{0,15}$/);

export const endpointShapedErrorNumber = textMatching(/^E-[A-Z]+-[0-9]{3}$/).check(
  z.maxLength(ERROR_NUMBER_MAX_LENGTH),
);

/** What the server takes. */
export const endpointShapedAppMetric = z.object({
  metricKind: z.enum(AppMetricKind),
  platformCode: z.nullable(platformCodeText),
  outcomeKind: z.nullable(textMatching(/^[A-Za-z][A-Za-z0-9_]{0,31}$/)),
  errorNumber: z.nullable(endpointShapedErrorNumber),
  occurrenceCount: wholeNumberBetween(1, OCCURRENCE_COUNT_MAX),
});

/** Keeps the order in which the metrics were first counted. */
export function countAppMetric(
  counted: readonly CountedAppMetric[],
  metric: AppMetric,
  times = 1,
): readonly CountedAppMetric[] {
  const { errorNumber, metricKind, outcomeKind, platformCode } = metric;
  if (!Object.values(AppMetricKind).includes(metricKind)) {
    throw new CallerMistakeError(AppMetricsJobErrorNumber.APP_METRIC_KIND_UNKNOWN, { metricKind });
  }
  if (!Number.isInteger(times) || times < 1) {
    throw new CallerMistakeError(
      AppMetricsJobErrorNumber.APP_METRIC_OCCURRENCE_COUNT_NOT_POSITIVE,
      { occurrenceCount: times, metricKind },
    );
  }
  const index = counted.findIndex(
    (one) =>
      one.metricKind === metricKind &&
      one.platformCode === platformCode &&
      one.outcomeKind === outcomeKind &&
      one.errorNumber === errorNumber,
  );
  const earlier = counted[index];
  return earlier === undefined
    ? [...counted, { metricKind, platformCode, outcomeKind, errorNumber, occurrenceCount: times }]
    : counted.with(index, { ...earlier, occurrenceCount: earlier.occurrenceCount + times });
}

export function mergeCountedAppMetrics(
  first: readonly CountedAppMetric[],
  second: readonly CountedAppMetric[],
): readonly CountedAppMetric[] {
  return second.reduce(
    (merged, metric) => countAppMetric(merged, metric, metric.occurrenceCount),
    first,
  );
}

export function jobFailureCountOf(counted: readonly CountedAppMetric[]): number {
  return counted
    .filter(({ metricKind }) => metricKind === AppMetricKind.UNEXPECTED_JOB_FAILURE)
    .reduce((sum, { occurrenceCount }) => sum + occurrenceCount, 0);
}

export function errorNumberOfFailure(failure: unknown): string | null {
  if (typeof failure !== 'object' || failure === null || !('errorNumber' in failure)) return null;
  return typeof failure.errorNumber === 'string' ? failure.errorNumber : null;
}
