import {
  ClaimedTaskEnding,
  claimLimitedRunEndingOf,
  TaskClaimAnswerKind,
  TaskSendingRunEnding,
} from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { LoginEvidenceProcessing } from '#executor/jobs/login/loginStatePolicy.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type ClaimedSaleIntake,
  decideSaleIntakeConfirmationReport,
  type SaleIntakeConfirmationReport,
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from './saleIntakeConfirmationPolicy.ts';

export type SaleIntakeServer = {
  readonly saleIntakeClaim: {
    readonly claimSaleIntakes: (platformAccountId: string) => Promise<
      | {
          readonly kind: TaskClaimAnswerKind.CLAIMED;
          readonly claimed: readonly ClaimedSaleIntake[];
        }
      | { readonly kind: TaskClaimAnswerKind.REFUSED; readonly errorNumber: string }
      | { readonly kind: TaskClaimAnswerKind.NOT_DELIVERED }
    >;
  };
  readonly confirmationReports: {
    /** Fails when the report didn't reach the server. */
    readonly sendConfirmationReport: (
      intake: ClaimedSaleIntake,
      report: SaleIntakeConfirmationReport,
    ) => Promise<SalesWriteOutcomeKind>;
  };
};

type SaleIntakeConfirmationPorts = SaleIntakeServer &
  Pick<
    JobPorts,
    | 'accounts'
    | 'claimRefusals'
    | 'confirmationBringingForward'
    | 'jobFailures'
    | 'loginEvidence'
    | 'platformAdapters'
  >;

const CLAIM_LIMIT = 10;

/** Looks again at the marketplace before the server takes a product for sold. */
export class SaleIntakeConfirmationRun {
  readonly #ports: SaleIntakeConfirmationPorts;

  constructor(ports: SaleIntakeConfirmationPorts) {
    this.#ports = ports;
  }

  async confirmSaleIntakesOf({
    jobKind,
    platformAccountId,
  }: {
    readonly platformAccountId: string;
    readonly jobKind: JobKind;
  }): Promise<TaskSendingRunEnding> {
    const { claimRefusals, jobFailures, saleIntakeClaim } = this.#ports;
    const claim = await saleIntakeClaim.claimSaleIntakes(platformAccountId);
    if (claim.kind === TaskClaimAnswerKind.REFUSED) {
      claimRefusals.reportTaskClaimRefused(platformAccountId, jobKind, claim.errorNumber);
    }
    if (claim.kind !== TaskClaimAnswerKind.CLAIMED) {
      return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
    }
    const endings: ClaimedTaskEnding[] = [];
    for (const intake of claim.claimed) {
      try {
        endings.push(await this.#confirm(intake));
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
        endings.push(ClaimedTaskEnding.NOT_DONE);
      }
    }
    return claimLimitedRunEndingOf(endings, CLAIM_LIMIT);
  }

  async #confirm(intake: ClaimedSaleIntake): Promise<ClaimedTaskEnding> {
    const { confirmationBringingForward, confirmationReports, loginEvidence } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      intake.platformAccountId,
      'SaleIntakeConfirmationRun',
    );
    if (!adapter.saleConfirmationLookup) {
      throw new CallerMistakeError(JobErrorNumber.SALE_INTAKE_OF_PLATFORM_WITHOUT_LOOKUP, {
        saleIntakeId: intake.saleIntakeId,
        platformCode,
      });
    }
    const lookup = await adapter.saleConfirmationLookup.lookUpSale(intake);
    if (!lookup.isRead) {
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(loginEvidence, platformCode, lookup.triage, processing);
    }
    const report = decideSaleIntakeConfirmationReport(intake, lookup);
    const outcome = await confirmationReports.sendConfirmationReport(intake, report);
    if (outcome !== SalesWriteOutcomeKind.WRITTEN) return ClaimedTaskEnding.NOT_DONE;
    switch (report.kind) {
      case SaleIntakeConfirmationReportKind.SOLD:
        // The other marketplaces still sell it.
        confirmationBringingForward.requestConfirmationNow();
        return ClaimedTaskEnding.DONE;
      case SaleIntakeConfirmationReportKind.NOT_SOLD:
        return ClaimedTaskEnding.DONE;
      default:
        return ClaimedTaskEnding.NOT_DONE;
    }
  }
}
