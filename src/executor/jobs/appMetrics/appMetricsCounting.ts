import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { AppMetric } from './appMetric.ts';
import {
  appMetricOfCategoryInferenceOutcome,
  appMetricOfCategoryInferenceRegistrationRefusal,
  appMetricOfTaskClaimRefusal,
  appMetricOfUnexpectedJobFailure,
  type CategoryInferenceMeasurement,
  type CategoryInferenceRegistrationRefusal,
} from './appMetricBuilders.ts';

export type CountedJobPorts = Pick<JobPorts, 'jobFailures' | 'claimRefusals'> & {
  readonly appMetricsSending: { readonly countAppMetric: (metric: AppMetric) => void };
  readonly categoryInferenceMeasurements: {
    // Written as methods, so that TypeScript also takes ports that log more fields than are counted here.
    measureCategoryInferenceOutcome(measurement: CategoryInferenceMeasurement): void;
    measureCategoryInferenceRegistrationRefused(
      refusal: CategoryInferenceRegistrationRefusal,
    ): void;
  };
};

/** What the jobs report through these ports is counted too. */
export function withAppMetricsCounting<Ports extends CountedJobPorts>(ports: Ports): Ports {
  const { appMetricsSending, categoryInferenceMeasurements, claimRefusals, jobFailures } = ports;
  const counting: Omit<CountedJobPorts, 'appMetricsSending'> = {
    jobFailures: {
      reportUnexpectedJobFailure(failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
        appMetricsSending.countAppMetric(appMetricOfUnexpectedJobFailure(failure));
      },
    },
    claimRefusals: {
      reportTaskClaimRefused(platformAccountId, jobKind, errorNumber) {
        claimRefusals.reportTaskClaimRefused(platformAccountId, jobKind, errorNumber);
        appMetricsSending.countAppMetric(appMetricOfTaskClaimRefusal(jobKind, errorNumber));
      },
    },
    categoryInferenceMeasurements: {
      measureCategoryInferenceOutcome(measurement) {
        categoryInferenceMeasurements.measureCategoryInferenceOutcome(measurement);
        appMetricsSending.countAppMetric(appMetricOfCategoryInferenceOutcome(measurement));
      },
      measureCategoryInferenceRegistrationRefused(refusal) {
        categoryInferenceMeasurements.measureCategoryInferenceRegistrationRefused(refusal);
        appMetricsSending.countAppMetric(appMetricOfCategoryInferenceRegistrationRefusal(refusal));
      },
    },
  };
  return { ...ports, ...counting };
}
