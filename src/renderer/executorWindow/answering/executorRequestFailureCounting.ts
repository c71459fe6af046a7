import {
  type AppMetric,
  AppMetricKind,
  endpointShapedErrorNumber,
  OUTCOME_KIND_MAX_LENGTH,
} from '#executor/jobs/appMetrics/appMetric.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { fits } from '#shared/relayedValues.ts';

type AppMetricCounting = { readonly countAppMetric: (metric: AppMetric) => void };

/** Counts nothing as long as there is no executor. */
export function executorRequestFailureCountingOf(
  readAppMetricsSending: () => AppMetricCounting | null,
) {
  return {
    countExecutorRequestFailure: (requestKind: ExecutorRequestKind, errorNumber: string | null) =>
      readAppMetricsSending()?.countAppMetric(
        executorRequestFailureMetricOf(requestKind, errorNumber),
      ),
  };
}

export function executorRequestFailureMetricOf(
  requestKind: ExecutorRequestKind,
  errorNumber: string | null,
): AppMetric {
  return {
    metricKind: AppMetricKind.EXECUTOR_REQUEST_FAILURE,
    platformCode: null,
    outcomeKind: requestKind.slice(0, OUTCOME_KIND_MAX_LENGTH),
    errorNumber: fits(endpointShapedErrorNumber, errorNumber)
      ? errorNumber
      : AssemblyErrorNumber.EXECUTOR_REQUEST_FAILED_UNEXPECTEDLY.number,
  };
}
