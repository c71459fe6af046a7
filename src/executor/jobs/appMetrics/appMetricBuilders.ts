import { fits } from '#shared/relayedValues.ts';
import {
  type AppMetric,
  AppMetricKind,
  errorNumberOfFailure,
  OUTCOME_KIND_MAX_LENGTH,
  platformCodeText,
} from './appMetric.ts';
import { AppMetricsJobErrorNumber } from './appMetricsJobErrorNumber.ts';

/** What the category inference came to for one product on one marketplace. */
export type CategoryInferenceMeasurement = {
  readonly platformCode: string;
  readonly outcomeKind: string;
  readonly notRecordedReason: string | null;
  readonly errorNumber: string | null;
};

export type CategoryInferenceRegistrationRefusal = {
  readonly platformCode: string;
  readonly errorNumber: string;
};

/** What the main window tells of a failure of its own. */
export type MainWindowFailureReport = {
  readonly reportedPlatformCode?: string | null;
  readonly operationName: string;
  readonly failureTexts: readonly string[];
};

export function appMetricOfUnexpectedJobFailure(failure: unknown): AppMetric {
  const typeName = failure instanceof Error ? failure.name : typeof failure;
  return metricOf(AppMetricKind.UNEXPECTED_JOB_FAILURE, {
    outcomeKind: typeName.slice(0, OUTCOME_KIND_MAX_LENGTH),
    errorNumber: errorNumberOfFailure(failure),
  });
}

export function appMetricOfTaskClaimRefusal(jobKind: string, errorNumber: string): AppMetric {
  return metricOf(AppMetricKind.TASK_CLAIM_REFUSED, { outcomeKind: jobKind, errorNumber });
}

export function appMetricOfCategoryInferenceOutcome(
  measurement: CategoryInferenceMeasurement,
): AppMetric {
  const { errorNumber, notRecordedReason, outcomeKind, platformCode } = measurement;
  return metricOf(AppMetricKind.CATEGORY_INFERENCE_OUTCOME, {
    platformCode,
    outcomeKind: notRecordedReason ?? outcomeKind,
    errorNumber,
  });
}

export function appMetricOfCategoryInferenceRegistrationRefusal({
  errorNumber,
  platformCode,
}: CategoryInferenceRegistrationRefusal): AppMetric {
  return metricOf(AppMetricKind.CATEGORY_INFERENCE_REGISTRATION_REFUSED, {
    platformCode,
    errorNumber,
  });
}

export function appMetricOfStoredOutboxPartNotInShape(): AppMetric {
  return metricOf(AppMetricKind.STORED_OUTBOX_PART_NOT_IN_SHAPE, {
    errorNumber: AppMetricsJobErrorNumber.STORED_APP_METRICS_OUTBOX_PART_NOT_IN_SHAPE.number,
  });
}

export function appMetricOfStoredAppSessionNotInShape(): AppMetric {
  return metricOf(AppMetricKind.STORED_APP_SESSION_NOT_IN_SHAPE, {
    errorNumber: AppMetricsJobErrorNumber.STORED_APP_SESSION_IN_PROGRESS_NOT_IN_SHAPE.number,
  });
}

export function appMetricOfAppEventsLeftOut(): AppMetric {
  return metricOf(AppMetricKind.APP_EVENTS_LEFT_OUT_BEFORE_SENDING, {
    errorNumber: AppMetricsJobErrorNumber.APP_EVENTS_LEFT_OUT_BEFORE_SENDING.number,
  });
}

/** Without an error number, the server's answer was read. */
export function appMetricOfJobPopulationReading(
  populationName: string,
  errorNumber: string | null,
): AppMetric {
  return metricOf(AppMetricKind.JOB_POPULATION_READING, {
    outcomeKind: populationName,
    errorNumber,
  });
}

export function appMetricOfLoginNotConfirmed(
  platformCode: string,
  reason: { readonly outcomeKind: string; readonly errorNumber: string | null },
): AppMetric {
  const { errorNumber, outcomeKind } = reason;
  return metricOf(AppMetricKind.LOGIN_NOT_CONFIRMED, { platformCode, outcomeKind, errorNumber });
}

export function appMetricOfLoginPageSnapshot(
  platformCode: string,
  snapshotKind: string,
): AppMetric {
  return metricOf(AppMetricKind.LOGIN_PAGE_SNAPSHOT, { platformCode, outcomeKind: snapshotKind });
}

/** Null when the list was surely whole. */
export function appMetricOfDraftListRead(
  platformCode: string,
  draftList: { readonly isWholeList: boolean; readonly draftsSeen: readonly unknown[] },
): AppMetric | null {
  if (draftList.isWholeList) return null;
  return metricOf(AppMetricKind.LISTED_DRAFTS_NOT_ASSURED_WHOLE, {
    platformCode,
    outcomeKind: `LISTED_DRAFTS_${draftList.draftsSeen.length}`,
  });
}

export function mainWindowFailureMetricOf(report: MainWindowFailureReport): AppMetric {
  const { failureTexts, operationName, reportedPlatformCode } = report;
  // The main window's own key for the flea market.
  const platformCode = reportedPlatformCode === 'YAHOO' ? 'YAHOO_FURIMA' : reportedPlatformCode;
  const outcomeKind = operationName
    .replace(/[^A-Za-z0-9_]/g, '_')
    .replace(/^[^A-Za-z]+/, '')
    .slice(0, OUTCOME_KIND_MAX_LENGTH);
  const errorNumbers = failureTexts.flatMap((text) => text.match(/\bE-[A-Z]+-[0-9]{3}\b/) ?? []);
  return metricOf(AppMetricKind.MAIN_WINDOW_FAILURE, {
    platformCode: fits(platformCodeText, platformCode) ? platformCode : null,
    outcomeKind: outcomeKind || null,
    errorNumber: errorNumbers[0] ?? null,
  });
}

function metricOf(
  metricKind: AppMetricKind,
  filled: Partial<Omit<AppMetric, 'metricKind'>>,
): AppMetric {
  return { metricKind, platformCode: null, outcomeKind: null, errorNumber: null, ...filled };
}
