import {
  type SalesListPageReading,
  salesListPageReadingOf,
} from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import {
  type JobAttempt,
  jobAttemptOfSalesListPageReading,
} from '#executor/jobs/failureStreaks/jobFailureStreaks.ts';
import { LoginEvidenceProcessing } from '#executor/jobs/login/loginStatePolicy.ts';
import type { SalesListOfAccount } from '#executor/jobs/marketplaceLists/salesListReadingPlan.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';

export type SalesListPageReaderPorts = Pick<
  JobPorts,
  'accounts' | 'loginEvidence' | 'platformAdapters'
> & {
  readonly persistentJobFailures: { readonly countJobAttempt: (attempt: JobAttempt) => void };
};

/** Reads what a marketplace says has sold, one page at a time. */
export class SalesListPageReader {
  readonly #ports: SalesListPageReaderPorts;

  constructor(ports: SalesListPageReaderPorts) {
    this.#ports = ports;
  }

  readonly readSalesListPage = async (
    salesList: SalesListOfAccount,
    pagePosition: string | null,
  ): Promise<SalesListPageReading> => {
    const { loginEvidence, persistentJobFailures } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      salesList.platformAccountId,
      'SalesListPageReader',
    );
    const outcome = await adapter.salesListPageReading.readSalesListPage(salesList, pagePosition);
    if (!outcome.isSucceeded) {
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(loginEvidence, platformCode, outcome.triage, processing);
    }
    const reading = salesListPageReadingOf(outcome);
    const attempt = jobAttemptOfSalesListPageReading(salesList, reading);
    if (attempt) persistentJobFailures.countJobAttempt(attempt);
    return reading;
  };
}
